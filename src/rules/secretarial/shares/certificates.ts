import { today } from "@/rules/secretarial/common/dates";
import { memoizeByContext, memoizeByContextAndDay } from "@/rules/secretarial/common/memoizeByContext";
import type { RegisterCheck, RegisterEntry, RulesContext } from "@/rules/secretarial/common/model";
import {
  compareNaturally,
  norm,
  num,
  removeFloatError,
  sortByText,
  splitList,
  str,
} from "@/rules/secretarial/common/textAndNumbers";
import { certResults, type ResultingCertificate } from "./certificateNumbers";
import { rng } from "./distinctiveNumbers";
import { allotmentDate, tName, transferDate } from "./holders";
import { JH_ALLOT, jointNames } from "./jointHolders";

interface CertificateTransfer {
  r: RegisterEntry;
  /** How many securities. */
  q: number;
  /** The day. */
  d: string;
  to: string;
  /** The transferee got a new certificate, or the old one in his name; without a mode nobody said. */
  mode?: "new" | "endorse";
}

interface Owner {
  holder: string;
  /** Who holds with him. */
  joint: readonly string[];
  folio: string;
}

export interface CertificateEntry extends Owner {
  no: string;
  date: string;
  sec: string;
  cls: string;
  qty: number;
  distFrom: number;
  distTo: number;
  dist: string;
  /** What made it. */
  origin: string;
  reg: "allot" | "certev" | "transfer";
  recId: string;
  remarks: string;
  /** The allotment says that it wasn't issued. */
  notIssued: boolean;
  /** Whom it was made out to, before any endorsement. */
  issuedTo: Owner;
  /** The numbers that an event's certificate replaces. */
  from: readonly string[];
  /** Its place among the certificates of its event. */
  ordinal: number;
  of: number;

  parents: CertificateEntry[];
  children: CertificateEntry[];
  /** The transfers with which it was lodged, by date. */
  transfers: CertificateTransfer[];
  /** Of `from`, the numbers that no certificate has. */
  missing: string[];
  endorsed: readonly CertificateTransfer[];
  /** How many securities were surrendered with it. */
  out: number;
  status: "Valid" | "Cancelled" | "Surrendered on transfer" | "Partly transferred" | "Not issued";
  /** How many securities it still stands for. */
  live: number;

  /** How it hangs together with others, in words. */
  rel: string;
  warn?: string;
  /** The family of certificates that came from each other. */
  fam: number | null;
  letter?: string;
  hue?: number;
}

/** "A → B" */
export const describeTransfer = (transfer: RegisterEntry): string =>
  [str(transfer.transferor), tName(transfer)].filter(Boolean).join(" → ");

interface Issue extends Pick<CertificateEntry, "no" | "date" | "reg" | "origin" | "issuedTo"> {
  entry: RegisterEntry;
  /** How many, and their numbers. */
  securities: RegisterEntry | ResultingCertificate;
  sec?: string;
  cls?: string;
  remarks?: string;
  notIssued?: boolean;
  from?: readonly string[];
  ordinal?: number;
  of?: number;
}

/** A certificate as it was issued, still unconnected. Written out, since there are thousands. */
const issue = (made: Issue): CertificateEntry => ({
  no: made.no,
  date: made.date,
  holder: made.issuedTo.holder,
  joint: made.issuedTo.joint,
  folio: made.issuedTo.folio,
  issuedTo: made.issuedTo,
  sec: made.sec ?? str(made.entry.secType),
  cls: made.cls ?? str(made.entry.secClass),
  qty: num(made.securities.qty),
  distFrom: num(made.securities.distFrom),
  distTo: num(made.securities.distTo),
  dist: rng(made.securities.distFrom, made.securities.distTo),
  origin: made.origin,
  reg: made.reg,
  recId: made.entry.id ?? "",
  remarks: made.remarks ?? "",
  notIssued: made.notIssued ?? false,
  from: made.from ?? [],
  ordinal: made.ordinal ?? 1,
  of: made.of ?? 1,
  parents: [],
  children: [],
  transfers: [],
  missing: [],
  endorsed: [],
  out: 0,
  status: "Valid",
  live: 0,
  rel: "",
  warn: undefined,
  fam: null,
  letter: undefined,
  hue: undefined,
});

function fromAllotment(entry: RegisterEntry, date: string): CertificateEntry {
  const type = str(entry.allotType);
  const joint = jointNames(JH_ALLOT, entry);
  return issue({
    no: str(entry.certNo),
    date,
    reg: "allot",
    origin: type ? `Allotment (${type})` : "Allotment",
    issuedTo: { holder: str(entry.allottee), joint, folio: str(entry.folio) },
    entry,
    securities: entry,
    notIssued: entry.certIssued === "No",
  });
}

const fromEvent = (entry: RegisterEntry, date: string): CertificateEntry[] =>
  certResults(entry)
    .map((result, index, { length }) =>
      issue({
        no: result.no,
        date,
        reg: "certev",
        origin: str(entry.eventType) || "Certificate event",
        issuedTo: { holder: str(entry.holder), joint: [], folio: str(entry.folio) },
        entry,
        securities: result,
        remarks: str(entry.reason),
        from: splitList(entry.fromCert),
        ordinal: index + 1,
        of: length,
      }),
    )
    .filter(({ no }) => no);

const transfersByDate = memoizeByContext((ctx) => sortByText(ctx.all("transfer"), transferDate));

/** Where a certificate stands after all its transfers. */
export function stateAfterTransfers({ qty, issuedTo, notIssued, children, transfers }: CertificateEntry) {
  const endorsed: CertificateTransfer[] = [];
  let out = 0;
  let { holder, joint, folio } = issuedTo;
  for (const transfer of transfers) {
    if (transfer.mode === "endorse") {
      endorsed.push(transfer);
      holder = transfer.to;
      joint = [];
      folio = str(transfer.r.folioTo);
    } else {
      out = removeFloatError(out + transfer.q);
    }
  }
  let status: CertificateEntry["status"] = notIssued ? "Not issued" : "Valid";
  let live = Math.max(qty, 0);
  if (children.length) {
    status = "Cancelled";
    live = 0;
  } else if (qty > 0 && out >= qty) {
    status = "Surrendered on transfer";
    live = 0;
  } else if (out > 0) {
    status = "Partly transferred";
    live = Math.max(removeFloatError(qty - out), 0);
  }
  return { holder, joint, folio, endorsed, out, status, live };
}

export interface Certificates {
  /** In the order in which the book gives them: from allotments, events, transfers. */
  list: readonly CertificateEntry[];
  byNo: ReadonlyMap<string, readonly CertificateEntry[]>;
  /** What is amiss with the transfers, with the entry to open. */
  notes: readonly CertificateNote[];
}
export type CertificateNote = RegisterCheck & { id: string };

/** Which certificates an entry means by a number: a duplicate may have that of the one it replaces. */
export function resolveCertificates(
  sameNo: readonly CertificateEntry[] = [],
  entry: RegisterEntry,
  day: string,
): readonly CertificateEntry[] {
  const isSame = (no: string) => norm(no) === norm(sameNo[0].no);
  const isDuplicate = ({ from, parents }: CertificateEntry) =>
    from.some(isSame) || parents.some(({ no }) => isSame(no));
  // What the transferee got on that day isn't what was transferred to him.
  const isBefore = ({ date, issuedTo }: CertificateEntry) =>
    !day || date < day || (date === day && norm(issuedTo.holder) !== norm(tName(entry)));
  const duplicates = sortByText(sameNo.filter(isDuplicate), ({ date }) => date);
  const own = duplicates.findIndex(({ recId }) => recId === entry.id);
  const latest = own < 0 ? duplicates.findLast(isBefore) : duplicates[own - 1];
  return latest ? [latest] : sameNo.filter((one) => one.recId !== entry.id && !isDuplicate(one));
}

/** The certificates that the entries in scope make, with their originals and successors. */
export function buildCertificates(
  ctx: RulesContext,
  isInScope: (entry: RegisterEntry, date: string) => boolean,
): Certificates {
  const list: CertificateEntry[] = [];
  const byNo = new Map<string, CertificateEntry[]>();
  const notes: CertificateNote[] = [];
  const add = (certificate: CertificateEntry) => {
    list.push(certificate);
    const key = norm(certificate.no);
    const sameNo = byNo.get(key);
    if (sameNo) sameNo.push(certificate);
    else byNo.set(key, [certificate]);
  };
  const replace = (parent: CertificateEntry, child: CertificateEntry) => {
    parent.children.push(child);
    child.parents.push(parent);
  };

  for (const entry of ctx.all("allot")) {
    const date = allotmentDate(entry, ctx);
    if (str(entry.certNo) && isInScope(entry, date)) add(fromAllotment(entry, date));
  }
  for (const entry of ctx.all("certev")) {
    const date = str(entry.date);
    if (isInScope(entry, date)) for (const certificate of fromEvent(entry, date)) add(certificate);
  }
  for (const r of transfersByDate(ctx)) {
    const d = transferDate(r);
    if (!isInScope(r, d)) continue;
    const id = r.id ?? "";
    const no = str(r.certNo);
    const [lodged] = resolveCertificates(byNo.get(norm(no)), r, d);
    if (!no) {
      notes.push({
        lv: "info",
        m: `Transfer ${describeTransfer(r)} has no certificate number recorded.`,
        id,
      });
    } else if (!lodged) {
      notes.push({
        lv: "warn",
        m: `Transfer ${describeTransfer(r)} refers to certificate ${no}, which is not in the register (no allotment or certificate entry has that number).`,
        id,
      });
    } else {
      const to = tName(r);
      const mode = r.newCertIssued === "Yes" ? "new" : r.newCertIssued === "No" ? "endorse" : undefined;
      lodged.transfers.push({ r, q: num(r.qty), d, to, mode });
      const newNo = str(r.newCertNo);
      if (mode !== "new" || !newNo) continue;
      const certificate = issue({
        no: newNo,
        date: d,
        reg: "transfer",
        origin: "Issued on transfer",
        issuedTo: { holder: to, joint: [], folio: str(r.folioTo) },
        entry: r,
        securities: r,
        sec: str(r.secType) || lodged.sec,
        cls: str(r.secClass) || lodged.cls,
      });
      add(certificate);
      replace(lodged, certificate);
    }
  }
  for (const certificate of list) {
    for (const no of certificate.from) {
      const originals = resolveCertificates(byNo.get(norm(no)), { id: certificate.recId }, certificate.date);
      if (!originals.length) certificate.missing.push(no);
      for (const original of originals) replace(original, certificate);
    }
  }
  for (const certificate of list) Object.assign(certificate, stateAfterTransfers(certificate));
  return { list, byNo, notes };
}

const latestDate = memoizeByContext((ctx) =>
  [
    ...ctx.all("allot").map((entry) => allotmentDate(entry, ctx)),
    ...ctx.all("certev").map(({ date }) => str(date)),
    ...ctx.all("transfer").map(transferDate),
  ].reduce((latest, date) => (date > latest ? date : latest), ""),
);

/** As on a day, or whenever; what has no date counts always. */
export const certificatesOn: (ctx: RulesContext, asOf?: string) => Certificates = memoizeByContextAndDay(
  (ctx, asOf) =>
    asOf && asOf >= latestDate(ctx)
      ? certificatesOn(ctx)
      : buildCertificates(ctx, (_entry, date) => !asOf || date <= asOf),
);

const liveNumbers = memoizeByContextAndDay((ctx, day): readonly string[] =>
  certificatesOn(ctx, day)
    .list.filter(({ live }) => live > 0)
    .map(({ no }) => no)
    .sort(compareNaturally),
);
/** The numbers of the certificates that stand for something today: each field of a consolidation suggests them. */
export const liveNos = (_entry: RegisterEntry, ctx: RulesContext): readonly string[] =>
  liveNumbers(ctx, today());
