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

/** A transfer for which a certificate was lodged: handed in to the company, together with the transfer deed. */
interface CertificateTransfer {
  /** The transfer's entry. */
  r: RegisterEntry;
  /** The number of securities. */
  q: number;
  /** The date. */
  d: string;
  to: string;
  /**
   * Whether the transferee got a new certificate, or the old one with their name written on it. Undefined if the entry
   * doesn't say.
   */
  mode?: "new" | "endorse";
}

interface CertificateHolder {
  holder: string;
  /** The names of the joint holders. */
  joint: readonly string[];
  folio: string;
}

export interface CertificateEntry extends CertificateHolder {
  /** The certificate's number, which can contain letters. */
  no: string;
  date: string;
  /** The type of securities, such as "Equity Shares". */
  sec: string;
  /** The class of securities, such as "Class A". */
  cls: string;
  qty: number;
  distFrom: number;
  distTo: number;
  /** The distinctive numbers as text: "1–100". */
  dist: string;
  /** How the certificate came about, such as "Allotment (Rights)" or "Split". */
  origin: string;
  /** The register with the entry that created the certificate, and the entry's id. */
  reg: "allot" | "certev" | "transfer";
  recId: string;
  remarks: string;
  /** Whether the allotment's entry says that no certificate was issued. */
  notIssued: boolean;
  /** The first holder. The properties `holder`, `joint` and `folio` describe the current holder, after endorsements. */
  issuedTo: CertificateHolder;
  /** For a certificate from a certificate event: the numbers of the certificates that it replaces. */
  from: readonly string[];
  /** The position among the certificates from the same event, from 1, and their number: 2 of 3. */
  ordinal: number;
  of: number;

  /** The certificates that this one replaces. */
  parents: CertificateEntry[];
  /** The certificates that replace this one. */
  children: CertificateEntry[];
  /** The transfers for which the certificate was lodged, by date. */
  transfers: CertificateTransfer[];
  /** The numbers in `from` that no certificate has. */
  missing: string[];
  /** The transfers that were noted on the certificate, instead of issuing a new one. */
  endorsed: readonly CertificateTransfer[];
  /** The number of securities that were transferred without an endorsement. */
  out: number;
  status: "Valid" | "Cancelled" | "Surrendered on transfer" | "Partly transferred" | "Not issued";
  /** The number of securities for which the certificate is still valid. */
  live: number;

  /** The relation to other certificates, such as "Split from 5 (1 of 3)". */
  rel: string;
  warn?: string;
  /** The number of the certificate's family: certificates that replaced each other. Null if there are no others. */
  fam: number | null;
  letter?: string;
  hue?: number;
}

/** "Asha Rao → Vikram Shah" */
export const describeTransfer = (transfer: RegisterEntry): string =>
  [str(transfer.transferor), tName(transfer)].filter(Boolean).join(" → ");

interface CertificateValues extends Pick<CertificateEntry, "no" | "date" | "reg" | "origin" | "issuedTo"> {
  entry: RegisterEntry;
  /** Contains the number of securities and their distinctive numbers. */
  securities: RegisterEntry | ResultingCertificate;
  sec?: string;
  cls?: string;
  remarks?: string;
  notIssued?: boolean;
  from?: readonly string[];
  ordinal?: number;
  of?: number;
}

/**
 * Creates a certificate without links to others. Each property is listed, because copying `values` as a whole would be
 * slow with thousands of certificates.
 */
const createCertificate = (values: CertificateValues): CertificateEntry => ({
  no: values.no,
  date: values.date,
  holder: values.issuedTo.holder,
  joint: values.issuedTo.joint,
  folio: values.issuedTo.folio,
  issuedTo: values.issuedTo,
  sec: values.sec ?? str(values.entry.secType),
  cls: values.cls ?? str(values.entry.secClass),
  qty: num(values.securities.qty),
  distFrom: num(values.securities.distFrom),
  distTo: num(values.securities.distTo),
  dist: rng(values.securities.distFrom, values.securities.distTo),
  origin: values.origin,
  reg: values.reg,
  recId: values.entry.id ?? "",
  remarks: values.remarks ?? "",
  notIssued: values.notIssued ?? false,
  from: values.from ?? [],
  ordinal: values.ordinal ?? 1,
  of: values.of ?? 1,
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

function certificateOfAllotment(entry: RegisterEntry, date: string): CertificateEntry {
  const type = str(entry.allotType);
  const joint = jointNames(JH_ALLOT, entry);
  return createCertificate({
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

const certificatesOfEvent = (entry: RegisterEntry, date: string): CertificateEntry[] =>
  certResults(entry)
    .map((result, index, { length }) =>
      createCertificate({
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

/** Returns a certificate's holder, status and remaining securities after its `transfers`. */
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
  /** First the certificates from allotments, then those from certificate events, then those from transfers. */
  list: readonly CertificateEntry[];
  /** The certificates by their number in lower case. */
  byNo: ReadonlyMap<string, readonly CertificateEntry[]>;
  /** Problems of transfers. */
  notes: readonly CertificateNote[];
}
/** A finding, with the id of the entry to correct. */
export type CertificateNote = RegisterCheck & { id: string };

/**
 * Finds the certificate that an entry names, among those with the same number. The duplicate of a lost certificate can
 * have the number of the original: then the entry means the latest duplicate that existed on its date. Returns several
 * certificates if a number was used twice by mistake.
 */
export function resolveCertificates(
  sameNumber: readonly CertificateEntry[] = [],
  entry: RegisterEntry,
  entryDate: string,
): readonly CertificateEntry[] {
  const hasSameNumber = (no: string) => norm(no) === norm(sameNumber[0].no);
  const isDuplicate = ({ from, parents }: CertificateEntry) =>
    from.some(hasSameNumber) || parents.some(({ no }) => hasSameNumber(no));
  // A certificate that the transferee got on the date of a transfer is the result of the transfer, not the lodged one.
  const isIssuedBefore = ({ date, issuedTo }: CertificateEntry) =>
    !entryDate || date < entryDate || (date === entryDate && norm(issuedTo.holder) !== norm(tName(entry)));
  const duplicates = sortByText(sameNumber.filter(isDuplicate), ({ date }) => date);
  const ownIndex = duplicates.findIndex(({ recId }) => recId === entry.id);
  const latestDuplicate = ownIndex < 0 ? duplicates.findLast(isIssuedBefore) : duplicates[ownIndex - 1];
  return latestDuplicate
    ? [latestDuplicate]
    : sameNumber.filter((certificate) => certificate.recId !== entry.id && !isDuplicate(certificate));
}

/** Builds all certificates from the entries in scope, and links those that replace each other. */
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
  const linkReplacement = (parent: CertificateEntry, child: CertificateEntry) => {
    parent.children.push(child);
    child.parents.push(parent);
  };

  for (const entry of ctx.all("allot")) {
    const date = allotmentDate(entry, ctx);
    if (str(entry.certNo) && isInScope(entry, date)) add(certificateOfAllotment(entry, date));
  }
  for (const entry of ctx.all("certev")) {
    const date = str(entry.date);
    if (isInScope(entry, date)) for (const certificate of certificatesOfEvent(entry, date)) add(certificate);
  }
  for (const transfer of transfersByDate(ctx)) {
    const date = transferDate(transfer);
    if (!isInScope(transfer, date)) continue;
    const id = transfer.id ?? "";
    const no = str(transfer.certNo);
    const [lodgedCertificate] = resolveCertificates(byNo.get(norm(no)), transfer, date);
    if (!no) {
      notes.push({
        lv: "info",
        m: `Transfer ${describeTransfer(transfer)} has no certificate number recorded.`,
        id,
      });
    } else if (!lodgedCertificate) {
      notes.push({
        lv: "warn",
        m: `Transfer ${describeTransfer(transfer)} refers to certificate ${no}, which is not in the register (no allotment or certificate entry has that number).`,
        id,
      });
    } else {
      const to = tName(transfer);
      const mode =
        transfer.newCertIssued === "Yes" ? "new" : transfer.newCertIssued === "No" ? "endorse" : undefined;
      lodgedCertificate.transfers.push({ r: transfer, q: num(transfer.qty), d: date, to, mode });
      const newNo = str(transfer.newCertNo);
      if (mode !== "new" || !newNo) continue;
      const certificate = createCertificate({
        no: newNo,
        date,
        reg: "transfer",
        origin: "Issued on transfer",
        issuedTo: { holder: to, joint: [], folio: str(transfer.folioTo) },
        entry: transfer,
        securities: transfer,
        sec: str(transfer.secType) || lodgedCertificate.sec,
        cls: str(transfer.secClass) || lodgedCertificate.cls,
      });
      add(certificate);
      linkReplacement(lodgedCertificate, certificate);
    }
  }
  for (const certificate of list) {
    for (const no of certificate.from) {
      const originals = resolveCertificates(byNo.get(norm(no)), { id: certificate.recId }, certificate.date);
      if (!originals.length) certificate.missing.push(no);
      for (const original of originals) linkReplacement(original, certificate);
    }
  }
  for (const certificate of list) Object.assign(certificate, stateAfterTransfers(certificate));
  return { list, byNo, notes };
}

const latestEntryDate = memoizeByContext((ctx) =>
  [
    ...ctx.all("allot").map((entry) => allotmentDate(entry, ctx)),
    ...ctx.all("certev").map(({ date }) => str(date)),
    ...ctx.all("transfer").map(transferDate),
  ].reduce((latest, date) => (date > latest ? date : latest), ""),
);

/** The certificates on a date, or all certificates without one. Entries without a date always count. */
export const certificatesOn: (ctx: RulesContext, asOf?: string) => Certificates = memoizeByContextAndDay(
  (ctx, asOf) =>
    asOf && asOf >= latestEntryDate(ctx)
      ? certificatesOn(ctx)
      : buildCertificates(ctx, (_entry, date) => !asOf || date <= asOf),
);

const listLiveNumbers = memoizeByContextAndDay((ctx, day): readonly string[] =>
  certificatesOn(ctx, day)
    .list.filter(({ live }) => live > 0)
    .map(({ no }) => no)
    .sort(compareNaturally),
);
/** The numbers of the certificates that are valid today. Fields for a certificate's number suggest them. */
export const liveNos = (_entry: RegisterEntry, ctx: RulesContext): readonly string[] =>
  listLiveNumbers(ctx, today());
