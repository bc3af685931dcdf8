import { groupBy } from "@/rules/groupBy";
import { fmtD } from "@/rules/secretarial/common/dates";
import type { RegisterEntry, RulesContext } from "@/rules/secretarial/common/model";
import {
  compareNaturally,
  inr,
  norm,
  sortByText,
  splitList,
  str,
} from "@/rules/secretarial/common/textAndNumbers";
import { certResults } from "./certificateNumbers";
import { allotmentDate, tName, transferDate } from "./holders";
import { JH_ALLOT, jointNames } from "./jointHolders";
import { SUBSCRIBER_ALLOTMENT } from "./subscribers";

export type ReportLine = [label: string, text: string];

/** Something that changed a company's share certificates after its incorporation. */
export interface ReportEvent {
  id: string;
  date: string;
  label: string;
  text: string;
  more: ReportLine[];
  /** The numbers of the certificates that it takes, and of those that it makes. */
  needs: string[];
  makes: string[];
  /** For the order of what has one date. */
  certNo: string;
}

const or = (value: unknown, instead = "—") => str(value) || instead;
/** Distinctive numbers with words around them, or nothing. */
const numbered = ({ distFrom, distTo }: RegisterEntry, before: string, after = "") =>
  str(distFrom) && `${before}${str(distFrom)}–${or(distTo, "?")}${after}`;
const securitiesIn = ({ qty, secClass, secType }: RegisterEntry) =>
  `${inr(qty)} ${str(secClass) || or(secType, "securities")}`;
const dated = (label: string, date: unknown): ReportLine[] => (str(date) ? [[label, fmtD(date)]] : []);

function ofAllotment(entry: RegisterEntry, date: string): ReportEvent {
  const certNo = str(entry.certNo);
  const joint = jointNames(JH_ALLOT, entry);
  const holders = `${or(entry.allottee)}${joint.length ? ` (jointly with ${joint.join(", ")})` : ""}`;
  const certificate = certNo ? `Certificate no. ${certNo}` : "No certificate number recorded";
  const range = numbered(entry, ", distinctive nos. ");
  const notIssued = entry.certIssued === "No" ? " Certificate not issued." : "";
  return {
    id: entry.id ?? "",
    date,
    label: str(entry.allotType) ? `Allotment (${str(entry.allotType)})` : "Allotment",
    text: `${securitiesIn(entry)} allotted to ${holders}, folio ${or(entry.folio)}. ${certificate}${range}.${notIssued}`,
    more: [],
    needs: [],
    makes: [certNo],
    certNo,
  };
}

function ofTransfer(entry: RegisterEntry): ReportEvent {
  const certNo = str(entry.certNo);
  const newCertNo = str(entry.newCertNo);
  const range = numbered(entry, " (distinctive nos. ", ")");
  const certificate = !certNo
    ? "No certificate number is recorded, so the certificate list is unchanged."
    : entry.newCertIssued === "Yes"
      ? `Certificate no. ${certNo} surrendered and cancelled; new certificate no. ${or(newCertNo)} issued to the transferee${range}.`
      : entry.newCertIssued === "No"
        ? `Certificate no. ${certNo} endorsed in the name of the transferee; no new certificate issued${range}.`
        : `Certificate no. ${certNo} surrendered${numbered(entry, "; distinctive nos. ")}.`;
  return {
    id: entry.id ?? "",
    date: transferDate(entry),
    label: "Transfer of shares",
    text: `${securitiesIn(entry)} transferred from ${or(entry.transferor)} (folio ${or(entry.folioFrom)}) to ${or(tName(entry))} (folio ${or(entry.folioTo)}). ${certificate}`,
    more: [
      ...dated("Board approval of transfer", entry.approvalDate),
      ...dated("Date of transfer deed", entry.deedDate),
    ],
    needs: [certNo],
    makes: entry.newCertIssued === "Yes" ? [newCertNo] : [],
    certNo,
  };
}

function ofCertificateEvent(entry: RegisterEntry): ReportEvent {
  const label = or(entry.eventType, "Certificate event");
  const results = certResults(entry).filter(({ no }) => no);
  const made = results
    .map(
      ({ no, qty, distFrom, distTo }) => `${no} (${inr(qty)} shares${numbered({ distFrom, distTo }, ", ")})`,
    )
    .join("; ");
  const originals = splitList(entry.fromCert);
  const from = originals.join(", ") || "—";
  const holder = str(entry.holder);
  const text = () => {
    if (label === "Split") {
      return results.length > 1
        ? `Certificate ${from} split into ${results.length} certificates: ${made}.`
        : `Certificate ${from} split; new certificate ${made} issued.`;
    }
    if (label === "Consolidation") return `Certificates ${from} consolidated into certificate ${made}.`;
    if (label === "Issued on transfer") {
      return `New certificate ${made} issued to ${holder || "the transferee"} on transfer of certificate ${from}.`;
    }
    const done = label.startsWith("Renewal") ? "renewed as" : "replaced by";
    return `Certificate ${from} ${done} certificate ${made}${holder && ` (${holder})`}.`;
  };
  return {
    id: entry.id ?? "",
    date: str(entry.date),
    label,
    text: text(),
    more: [
      ...dated("Board approval", entry.boardDate),
      ...(str(entry.reason) ? [["Remarks", str(entry.reason)] satisfies ReportLine] : []),
    ],
    needs: originals,
    makes: results.map(({ no }) => no),
    certNo: str(entry.certNo),
  };
}

/** Tells a split before the transfer of one of its certificates, though both have one date. */
function afterTheirOriginals(events: readonly ReportEvent[]): ReportEvent[] {
  const madeIn = (some: readonly ReportEvent[]) => new Set(some.flatMap(({ makes }) => makes.map(norm)));
  const awaited = madeIn(events);
  const left = [...events];
  const ordered: ReportEvent[] = [];
  while (left.length) {
    const isReady = ({ needs, makes }: ReportEvent) =>
      needs.map(norm).every((no) => !no || !awaited.has(no) || makes.map(norm).includes(no));
    const [next] = left.splice(Math.max(left.findIndex(isReady), 0), 1);
    for (const no of madeIn([next])) awaited.delete(no);
    ordered.push(next);
  }
  return ordered;
}

/** The allotments at the incorporation that have certificates, and all that happened since, in order. */
export function certificateHistory(ctx: RulesContext) {
  const incDate = str(ctx.company.incDate);
  const isFirst = (entry: RegisterEntry) => {
    const date = allotmentDate(entry, ctx);
    return entry.allotType === SUBSCRIBER_ALLOTMENT || (date !== "" && incDate !== "" && date <= incDate);
  };
  const told = (entries: readonly RegisterEntry[]) =>
    entries.map((entry) => ofAllotment(entry, allotmentDate(entry, ctx)));
  const allotments = groupBy(ctx.all("allot"), isFirst);
  const inKind = [
    told(allotments.get(false) ?? []),
    ctx.all("transfer").map(ofTransfer),
    ctx
      .all("certev")
      .filter((entry) => certResults(entry).some(({ no }) => no))
      .map(ofCertificateEvent),
  ].flatMap((events) => events.toSorted((a, b) => compareNaturally(a.certNo, b.certNo)));
  // What has no date comes last.
  const byDate = groupBy(
    sortByText(inKind, ({ date }) => date || "9999-99-99"),
    ({ date }) => date,
  );
  return {
    incorporation: told(allotments.get(true) ?? []).filter(({ certNo }) => certNo),
    events: [...byDate.values()].flatMap(afterTheirOriginals),
  };
}

/**
 * The book in parts that share no certificate number, found by the id of an entry: what happens in one part changes
 * nothing in the others.
 */
export function splitByCertificates(
  ctx: RulesContext,
  events: readonly ReportEvent[],
): (id: string) => RulesContext | undefined {
  const numbersOf = ({ needs, makes }: ReportEvent) => [...needs, ...makes].map(norm).filter(Boolean);
  const uses = events.flatMap((event) => numbersOf(event).map((no) => ({ no, event })));
  const byNo = groupBy(uses, ({ no }) => no);
  const partOf = new Map<string, number>();
  let count = 0;
  for (const first of events) {
    if (partOf.has(first.id)) continue;
    const related = [first];
    for (let next = related.pop(); next; next = related.pop()) {
      if (partOf.has(next.id)) continue;
      partOf.set(next.id, count);
      for (const no of numbersOf(next)) for (const { event } of byNo.get(no) ?? []) related.push(event);
    }
    count += 1;
  }
  const entriesOf = new Map<string, Map<number | undefined, RegisterEntry[]>>(
    (["allot", "certev", "transfer"] as const).map((register) => [
      register,
      groupBy(ctx.all(register), ({ id = "" }) => partOf.get(id)),
    ]),
  );
  const books = Array.from(
    { length: count },
    (_, part): RulesContext => ({ ...ctx, all: (register) => entriesOf.get(register)?.get(part) ?? [] }),
  );
  return (id) => books[partOf.get(id) ?? -1];
}
