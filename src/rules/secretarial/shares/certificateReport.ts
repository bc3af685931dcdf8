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

/** A certificate that is current after an event. */
export interface CertReportRow {
  /** Tells it from others of the same number. */
  key: string;
  no: string;
  holder: string;
  folio: string;
  sec: string;
  shares: number;
  dist: string;
  date: string;
  remark: string;
  /** The event issued it, or endorsed it. */
  isNew: boolean;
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

/** "Equity Shares – Class A", also where the class says the type itself. */
export function secLabel(type: string, secClass: string): string {
  if (!secClass) return type;
  return !type || norm(secClass).includes(norm(type)) ? secClass : `${type} – ${secClass}`;
}

const keyOf = ({ reg, recId, no }: CertificateEntry) => `${reg}:${recId}:${no}`;

function rowOf(certificate: CertificateEntry, latest: ReadonlySet<string>): CertReportRow {
  const { no, holder, joint, folio, sec, cls, live, dist, date, recId, status, out, qty, endorsed } =
    certificate;
  const isNew = latest.has(recId);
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
    key: keyOf(certificate),
    no,
    holder: joint.length ? `${holder} (jointly with ${joint.join(", ")})` : holder,
    folio,
    sec: secLabel(sec, cls),
    shares: live,
    dist,
    date,
    remark,
    isNew,
    isEnd: endorsed.some(({ r }) => latest.has(r.id ?? "")),
  };
}

/** Events of one date are told together; what has no date stands by itself. */
function grouped(events: readonly ReportEvent[]): ReportEvent[][] {
  const groups: ReportEvent[][] = [];
  for (const event of events) {
    const group = groups.at(-1);
    if (event.date && group?.[0].date === event.date) group.push(event);
    else groups.push([event]);
  }
  return groups;
}

/** What a group of events was, and what it did to the certificates. */
function linesOf(
  events: readonly ReportEvent[],
  before: readonly CertReportRow[],
  after: readonly CertReportRow[],
): ReportLine[] {
  const isOne = events.length === 1;
  const now = new Set(after.map(({ key }) => key));
  const sharesBefore = new Map(before.map(({ key, shares }) => [key, shares]));
  const cancelled = before.filter(({ key }) => !now.has(key)).map(({ no }) => no);
  const issued = after.filter(({ isNew }) => isNew).map(({ no }) => no);
  const endorsed = after
    .filter(({ isEnd }) => isEnd)
    .map(({ no, holder }) => `${no} (now in the name of ${holder})`);
  const balances = after.flatMap(({ key, no, shares }) => {
    const had = sharesBefore.get(key);
    return had === undefined || had === shares
      ? []
      : [`Certificate ${no}: ${inr(had)} → ${inr(shares)} shares`];
  });
  const more = events.flatMap(({ label, more }) =>
    more.map(([name, text]): ReportLine => [isOne ? name : `${name} (${label})`, text]),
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
    ...new Map(more.map((line) => [line.join("\n"), line])).values(),
  ];
}

interface Current {
  row: CertReportRow;
  /** Its place in the register. */
  place: number;
  book: RulesContext | undefined;
}

/** Keeps the list of current certificates, event after event, and makes anew only what can have changed. */
function currentCertificates(ctx: RulesContext, everything: readonly ReportEvent[]) {
  const bookOf = splitByCertificates(ctx, everything);
  const register = certificatesOn(ctx).list.toSorted((a, b) => compareNaturally(a.no, b.no));
  const placeOf = new Map(register.map((certificate, place) => [keyOf(certificate), place]));
  const told = new Set<string>();
  let latest: readonly ReportEvent[] = [];
  let current: Current[] = [];

  return (events: readonly ReportEvent[], news = events) => {
    // What the events before made is no news any longer.
    const books = new Set([...latest, ...events].map(({ id }) => bookOf(id)));
    latest = events;
    for (const { id } of events) told.add(id);
    const ids = new Set(news.map(({ id }) => id));
    const [before, kept] = [true, false].map((isIn) =>
      current.filter(({ book }) => books.has(book) === isIn),
    );
    const after = [...books].flatMap((book): Current[] =>
      (book ? buildCertificates(book, ({ id = "" }) => told.has(id)).list : [])
        .filter(({ live, status }) => live > 0 && status !== "Not issued")
        .map((certificate) => ({
          row: rowOf(certificate, ids),
          place: placeOf.get(keyOf(certificate)) ?? 0,
          book,
        })),
    );
    const rowsOf = (some: Current[]) => some.sort((a, b) => a.place - b.place).map(({ row }) => row);
    current = [...kept, ...after];
    return { rows: rowsOf(current), before: rowsOf(before), after: rowsOf(after) };
  };
}

/**
 * The story of a company's share certificates: after each event, which of them are current. Each event is a step of its
 * own, as each entry is for `findAll`.
 */
export function* certReport(ctx: RulesContext): Generator<undefined, CertReport> {
  const { incorporation, events } = certificateHistory(ctx);
  const tell = currentCertificates(ctx, [...incorporation, ...events]);
  const { name, cin, incDate } = ctx.company;
  const sections: CertReportSection[] = [
    {
      type: "list",
      title: `1. Share certificates issued at the time of incorporation${str(incDate) && ` (${fmtD(incDate)})`}`,
      rows: tell(incorporation, []).rows,
      empty: "No share certificates were recorded as issued at the time of incorporation.",
    },
  ];
  for (const [index, group] of grouped(events).entries()) {
    yield;
    const number = index + 1;
    const { rows, before, after } = tell(group);
    const labels = [...new Set(group.map(({ label }) => label))].join(" + ");
    const date = group[0].date && ` (${fmtD(group[0].date)})`;
    sections.push(
      {
        type: "event",
        title: `${2 * number}. Event ${number} – ${labels}${date}`,
        lines: linesOf(group, before, after),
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
