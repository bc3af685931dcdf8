import { fmtD, today } from "@/rules/secretarial/common/dates";
import type { RulesContext } from "@/rules/secretarial/common/model";
import { compareNaturally, inr, norm, str } from "@/rules/secretarial/common/textAndNumbers";
import {
  certificateHistory,
  type ReportEvent,
  type ReportLine,
  splitByCertificates,
} from "./certificateHistory";
import { buildCertificates, type CertificateEntry, certificatesOn } from "./certificates";

/** A certificate that is valid after an event. */
export interface CertReportRow {
  /** Identifies the certificate, because two can have the same number. */
  key: string;
  no: string;
  holder: string;
  folio: string;
  sec: string;
  shares: number;
  dist: string;
  date: string;
  remark: string;
  /** Whether the event issued the certificate. */
  isNew: boolean;
  /** Whether the event transferred the certificate by endorsement: the new holder's name was noted on it. */
  isEnd: boolean;
}

export type CertReportSection =
  | { type: "list"; title: string; rows: readonly CertReportRow[]; empty: string }
  | { type: "event"; title: string; lines: readonly ReportLine[] };

export interface CertReport {
  company: string;
  cin: string;
  generated: string;
  sections: readonly CertReportSection[];
}

export const CERT_REPORT_COLS = [
  "Certificate no.",
  "Holder",
  "Folio",
  "Type / class",
  "Shares",
  "Distinctive nos.",
  "Date of issue",
  "Remarks",
];
export const certReportCells = ({ no, holder, folio, sec, shares, dist, date, remark }: CertReportRow) => [
  no,
  holder,
  folio,
  sec,
  inr(shares),
  dist,
  fmtD(date),
  remark,
];

/** Returns "Equity Shares – Class A", or only the class if its name already contains the type. */
export function secLabel(type: string, secClass: string): string {
  if (!secClass) return type;
  return !type || norm(secClass).includes(norm(type)) ? secClass : `${type} – ${secClass}`;
}

const certificateKey = ({ reg, recId, no }: CertificateEntry) => `${reg}:${recId}:${no}`;

function createRow(certificate: CertificateEntry, newEventIds: ReadonlySet<string>): CertReportRow {
  const { no, holder, joint, folio, sec, cls, live, dist, date, recId, status, out, qty, endorsed } =
    certificate;
  const isNew = newEventIds.has(recId);
  const last = endorsed.at(-1);
  const remark =
    status === "Partly transferred"
      ? `Balance after transfer of ${inr(out)} shares from the original certificate of ${inr(qty)}`
      : isNew
        ? "Issued in this event"
        : last
          ? `Endorsed in favour of ${last.to} on ${fmtD(last.d)}`
          : "";
  return {
    key: certificateKey(certificate),
    no,
    holder: joint.length ? `${holder} (jointly with ${joint.join(", ")})` : holder,
    folio,
    sec: secLabel(sec, cls),
    shares: live,
    dist,
    date,
    remark,
    isNew,
    isEnd: endorsed.some(({ r }) => newEventIds.has(r.id ?? "")),
  };
}

/** Groups the events with the same date. Each event without a date is a group of its own. */
function groupByDate(events: readonly ReportEvent[]): ReportEvent[][] {
  const groups: ReportEvent[][] = [];
  for (const event of events) {
    const group = groups.at(-1);
    if (event.date && group?.[0].date === event.date) group.push(event);
    else groups.push([event]);
  }
  return groups;
}

/** Describes a group of events, and how the certificates changed. */
function createEventLines(
  events: readonly ReportEvent[],
  before: readonly CertReportRow[],
  after: readonly CertReportRow[],
): ReportLine[] {
  const isOne = events.length === 1;
  const keysAfter = new Set(after.map(({ key }) => key));
  const sharesBefore = new Map(before.map(({ key, shares }) => [key, shares]));
  const cancelled = before.filter(({ key }) => !keysAfter.has(key)).map(({ no }) => no);
  const issued = after.filter(({ isNew }) => isNew).map(({ no }) => no);
  const endorsed = after
    .filter(({ isEnd }) => isEnd)
    .map(({ no, holder }) => `${no} (now in the name of ${holder})`);
  const balances = after.flatMap(({ key, no, shares }) => {
    const previousShares = sharesBefore.get(key);
    return previousShares === undefined || previousShares === shares
      ? []
      : [`Certificate ${no}: ${inr(previousShares)} → ${inr(shares)} shares`];
  });
  const details = events.flatMap(({ label, details }) =>
    details.map(([name, text]): ReportLine => [isOne ? name : `${name} (${label})`, text]),
  );
  const [{ date }] = events;
  return [
    ["Date", date ? fmtD(date) : "Not recorded"],
    ...events.map(
      ({ label, text }, index): ReportLine => [isOne ? "Event" : `Transaction ${index + 1} – ${label}`, text],
    ),
    ["Certificates cancelled / surrendered", cancelled.join(", ") || "None"],
    ["New certificates issued", issued.join(", ") || "None"],
    ...(endorsed.length ? [["Certificates endorsed", endorsed.join("; ")] satisfies ReportLine] : []),
    ...(balances.length
      ? [["Balance of existing certificate", balances.join("; ")] satisfies ReportLine]
      : []),
    ...new Map(details.map((line) => [line.join("\n"), line])).values(),
  ];
}

interface CurrentCertificate {
  row: CertReportRow;
  /** The position in the register of certificates. */
  position: number;
  /** The part of the registers that contains the certificate's entries: see `splitByCertificates`. */
  part: RulesContext | undefined;
}

/**
 * Returns a function that applies the next events and returns the certificates that are valid then. It rebuilds only
 * the certificates that the events can affect: rebuilding all after each event is slow in a company with thousands of
 * them. The rows mark the changes by `newEvents`.
 */
function trackCurrentCertificates(ctx: RulesContext, allEvents: readonly ReportEvent[]) {
  const findPart = splitByCertificates(ctx, allEvents);
  const register = certificatesOn(ctx).list.toSorted((a, b) => compareNaturally(a.no, b.no));
  const positions = new Map(register.map((certificate, position) => [certificateKey(certificate), position]));
  const appliedIds = new Set<string>();
  let previousEvents: readonly ReportEvent[] = [];
  let current: CurrentCertificate[] = [];

  return (events: readonly ReportEvent[], newEvents = events) => {
    // The rows of the previous events are rebuilt too, because they aren't marked as new any more.
    const affectedParts = new Set([...previousEvents, ...events].map(({ id }) => findPart(id)));
    previousEvents = events;
    for (const { id } of events) appliedIds.add(id);
    const newEventIds = new Set(newEvents.map(({ id }) => id));
    const [before, unaffected] = [true, false].map((isAffected) =>
      current.filter(({ part }) => affectedParts.has(part) === isAffected),
    );
    const after = [...affectedParts].flatMap((part): CurrentCertificate[] =>
      (part ? buildCertificates(part, ({ id = "" }) => appliedIds.has(id)).list : [])
        .filter(({ live, status }) => live > 0 && status !== "Not issued")
        .map((certificate) => ({
          row: createRow(certificate, newEventIds),
          position: positions.get(certificateKey(certificate)) ?? 0,
          part,
        })),
    );
    const sortedRows = (certificates: CurrentCertificate[]) =>
      certificates.sort((a, b) => a.position - b.position).map(({ row }) => row);
    current = [...unaffected, ...after];
    return { rows: sortedRows(current), before: sortedRows(before), after: sortedRows(after) };
  };
}

/**
 * Creates the history report of a company's share certificates: each event, with the certificates that are valid after
 * it. The generator pauses before each event, so that the window stays responsive with thousands of events.
 */
export function* certReport(ctx: RulesContext): Generator<undefined, CertReport> {
  const { incorporation, events } = certificateHistory(ctx);
  const applyEvents = trackCurrentCertificates(ctx, [...incorporation, ...events]);
  const { name, cin, incDate } = ctx.company;
  const sections: CertReportSection[] = [
    {
      type: "list",
      title: `1. Share certificates issued at the time of incorporation${str(incDate) && ` (${fmtD(incDate)})`}`,
      rows: applyEvents(incorporation, []).rows,
      empty: "No share certificates were recorded as issued at the time of incorporation.",
    },
  ];
  for (const [index, group] of groupByDate(events).entries()) {
    yield;
    const number = index + 1;
    const { rows, before, after } = applyEvents(group);
    const labels = [...new Set(group.map(({ label }) => label))].join(" + ");
    const date = group[0].date && ` (${fmtD(group[0].date)})`;
    sections.push(
      {
        type: "event",
        title: `${2 * number}. Event ${number} – ${labels}${date}`,
        lines: createEventLines(group, before, after),
      },
      {
        type: "list",
        title: `${2 * number + 1}. Updated share certificates list after Event ${number}`,
        rows,
        empty: "No current share certificates after this event.",
      },
    );
  }
  return { company: str(name) || "Company", cin: str(cin), generated: fmtD(today()), sections };
}
