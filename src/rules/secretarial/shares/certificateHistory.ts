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

/** An allotment, a transfer or a certificate event, as the history report of the share certificates describes it. */
export interface ReportEvent {
  id: string;
  date: string;
  label: string;
  text: string;
  details: ReportLine[];
  /** The numbers of the certificates that the event uses, and of those that it creates. */
  originalNumbers: string[];
  newNumbers: string[];
  /** The certificate's number, by which events with the same date are sorted. */
  certNo: string;
}

const textOr = (value: unknown, instead = "—") => str(value) || instead;
/** Formats distinctive numbers with the texts `before` and `after`. Returns an empty text if there are none. */
const formatDistinctiveNumbers = ({ distFrom, distTo }: RegisterEntry, before: string, after = "") =>
  str(distFrom) && `${before}${str(distFrom)}–${textOr(distTo, "?")}${after}`;
const describeSecurities = ({ qty, secClass, secType }: RegisterEntry) =>
  `${inr(qty)} ${str(secClass) || textOr(secType, "securities")}`;
const dateLine = (label: string, date: unknown): ReportLine[] => (str(date) ? [[label, fmtD(date)]] : []);

function allotmentEvent(entry: RegisterEntry, date: string): ReportEvent {
  const certNo = str(entry.certNo);
  const joint = jointNames(JH_ALLOT, entry);
  const holders = `${textOr(entry.allottee)}${joint.length ? ` (jointly with ${joint.join(", ")})` : ""}`;
  const certificate = certNo ? `Certificate no. ${certNo}` : "No certificate number recorded";
  const range = formatDistinctiveNumbers(entry, ", distinctive nos. ");
  const notIssued = entry.certIssued === "No" ? " Certificate not issued." : "";
  return {
    id: entry.id ?? "",
    date,
    label: str(entry.allotType) ? `Allotment (${str(entry.allotType)})` : "Allotment",
    text: `${describeSecurities(entry)} allotted to ${holders}, folio ${textOr(entry.folio)}. ${certificate}${range}.${notIssued}`,
    details: [],
    originalNumbers: [],
    newNumbers: [certNo],
    certNo,
  };
}

function transferEvent(entry: RegisterEntry): ReportEvent {
  const certNo = str(entry.certNo);
  const newCertNo = str(entry.newCertNo);
  const range = formatDistinctiveNumbers(entry, " (distinctive nos. ", ")");
  const certificate = !certNo
    ? "No certificate number is recorded, so the certificate list is unchanged."
    : entry.newCertIssued === "Yes"
      ? `Certificate no. ${certNo} surrendered and cancelled; new certificate no. ${textOr(newCertNo)} issued to the transferee${range}.`
      : entry.newCertIssued === "No"
        ? `Certificate no. ${certNo} endorsed in the name of the transferee; no new certificate issued${range}.`
        : `Certificate no. ${certNo} surrendered${formatDistinctiveNumbers(entry, "; distinctive nos. ")}.`;
  return {
    id: entry.id ?? "",
    date: transferDate(entry),
    label: "Transfer of shares",
    text: `${describeSecurities(entry)} transferred from ${textOr(entry.transferor)} (folio ${textOr(entry.folioFrom)}) to ${textOr(tName(entry))} (folio ${textOr(entry.folioTo)}). ${certificate}`,
    details: [
      ...dateLine("Board approval of transfer", entry.approvalDate),
      ...dateLine("Date of transfer deed", entry.deedDate),
    ],
    originalNumbers: [certNo],
    newNumbers: entry.newCertIssued === "Yes" ? [newCertNo] : [],
    certNo,
  };
}

function certificateEvent(entry: RegisterEntry): ReportEvent {
  const label = textOr(entry.eventType, "Certificate event");
  const results = certResults(entry).filter(({ no }) => no);
  const newCertificates = results
    .map(
      ({ no, qty, distFrom, distTo }) =>
        `${no} (${inr(qty)} shares${formatDistinctiveNumbers({ distFrom, distTo }, ", ")})`,
    )
    .join("; ");
  const originals = splitList(entry.fromCert);
  const originalText = originals.join(", ") || "—";
  const holder = str(entry.holder);
  const text = () => {
    if (label === "Split") {
      return results.length > 1
        ? `Certificate ${originalText} split into ${results.length} certificates: ${newCertificates}.`
        : `Certificate ${originalText} split; new certificate ${newCertificates} issued.`;
    }
    if (label === "Consolidation")
      return `Certificates ${originalText} consolidated into certificate ${newCertificates}.`;
    if (label === "Issued on transfer") {
      return `New certificate ${newCertificates} issued to ${holder || "the transferee"} on transfer of certificate ${originalText}.`;
    }
    const done = label.startsWith("Renewal") ? "renewed as" : "replaced by";
    return `Certificate ${originalText} ${done} certificate ${newCertificates}${holder && ` (${holder})`}.`;
  };
  return {
    id: entry.id ?? "",
    date: str(entry.date),
    label,
    text: text(),
    details: [
      ...dateLine("Board approval", entry.boardDate),
      ...(str(entry.reason) ? [["Remarks", str(entry.reason)] satisfies ReportLine] : []),
    ],
    originalNumbers: originals,
    newNumbers: results.map(({ no }) => no),
    certNo: str(entry.certNo),
  };
}

/** Sorts events with the same date, so that an event that creates a certificate comes before those that use it. */
function sortByOriginals(events: readonly ReportEvent[]): ReportEvent[] {
  const numbersCreatedBy = (someEvents: readonly ReportEvent[]) =>
    new Set(someEvents.flatMap(({ newNumbers }) => newNumbers.map(norm)));
  const pendingNumbers = numbersCreatedBy(events);
  const remaining = [...events];
  const ordered: ReportEvent[] = [];
  while (remaining.length) {
    const isReady = ({ originalNumbers, newNumbers }: ReportEvent) =>
      originalNumbers
        .map(norm)
        .every((no) => !no || !pendingNumbers.has(no) || newNumbers.map(norm).includes(no));
    const [next] = remaining.splice(Math.max(remaining.findIndex(isReady), 0), 1);
    for (const no of numbersCreatedBy([next])) pendingNumbers.delete(no);
    ordered.push(next);
  }
  return ordered;
}

/** The allotments with certificates at the incorporation, and all later events, by date. */
export function certificateHistory(ctx: RulesContext) {
  const incDate = str(ctx.company.incDate);
  const isAtIncorporation = (entry: RegisterEntry) => {
    const date = allotmentDate(entry, ctx);
    return entry.allotType === SUBSCRIBER_ALLOTMENT || (date !== "" && incDate !== "" && date <= incDate);
  };
  const toEvents = (entries: readonly RegisterEntry[]) =>
    entries.map((entry) => allotmentEvent(entry, allotmentDate(entry, ctx)));
  const allotments = groupBy(ctx.all("allot"), isAtIncorporation);
  const sortedByNumber = [
    toEvents(allotments.get(false) ?? []),
    ctx.all("transfer").map(transferEvent),
    ctx
      .all("certev")
      .filter((entry) => certResults(entry).some(({ no }) => no))
      .map(certificateEvent),
  ].flatMap((events) => events.toSorted((a, b) => compareNaturally(a.certNo, b.certNo)));
  // Events without a date come last.
  const byDate = groupBy(
    sortByText(sortedByNumber, ({ date }) => date || "9999-99-99"),
    ({ date }) => date,
  );
  return {
    incorporation: toEvents(allotments.get(true) ?? []).filter(({ certNo }) => certNo),
    events: [...byDate.values()].flatMap(sortByOriginals),
  };
}

/**
 * Divides a company's registers into parts that have no certificate number in common. An event in one part can't affect
 * the certificates of another. Returns a function that finds the part with the entry of an event, by its id.
 */
export function splitByCertificates(
  ctx: RulesContext,
  events: readonly ReportEvent[],
): (id: string) => RulesContext | undefined {
  const listNumbers = ({ originalNumbers, newNumbers }: ReportEvent) =>
    [...originalNumbers, ...newNumbers].map(norm).filter(Boolean);
  const uses = events.flatMap((event) => listNumbers(event).map((no) => ({ no, event })));
  const usesByNumber = groupBy(uses, ({ no }) => no);
  const partNumbers = new Map<string, number>();
  let count = 0;
  for (const firstEvent of events) {
    if (partNumbers.has(firstEvent.id)) continue;
    const related = [firstEvent];
    for (let next = related.pop(); next; next = related.pop()) {
      if (partNumbers.has(next.id)) continue;
      partNumbers.set(next.id, count);
      for (const no of listNumbers(next))
        for (const { event } of usesByNumber.get(no) ?? []) related.push(event);
    }
    count += 1;
  }
  const entriesByPart = new Map<string, Map<number | undefined, RegisterEntry[]>>(
    (["allot", "certev", "transfer"] as const).map((register) => [
      register,
      groupBy(ctx.all(register), ({ id = "" }) => partNumbers.get(id)),
    ]),
  );
  const partContexts = Array.from(
    { length: count },
    (_, part): RulesContext => ({ ...ctx, all: (register) => entriesByPart.get(register)?.get(part) ?? [] }),
  );
  return (id) => partContexts[partNumbers.get(id) ?? -1];
}
