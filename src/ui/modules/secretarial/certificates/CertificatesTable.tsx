import { useId, useMemo, useState } from "react";
import { fmtD } from "@/rules/secretarial/common/dates";
import { inr, norm } from "@/rules/secretarial/common/textAndNumbers";
import type { CertificateEntry } from "@/rules/secretarial/shares/certificates";
import { Button } from "@/ui/kit/Button";
import { cn } from "@/ui/kit/cn";
import { Checkbox } from "@/ui/kit/fields/Checkbox";
import { SearchField } from "@/ui/kit/fields/SearchField";
import { Select } from "@/ui/kit/fields/Select";
import { longestTextFinder } from "@/ui/kit/tables/columns";
import { DataTable, type TableColumn } from "@/ui/kit/tables/DataTable";
import { dash } from "@/ui/modules/secretarial/panels/Part";
import { SimpleTable } from "@/ui/modules/secretarial/panels/SimpleTable";
import { Pill } from "@/ui/modules/secretarial/register/Pill";
import { useSearchText } from "@/ui/records/useSearchText";
import { FamilyTag, familyColour } from "./FamilyTag";
import { historyOf } from "./historyOf";

const STATUS_TONE = {
  Valid: "ok",
  "Partly transferred": "warn",
  "Surrendered on transfer": "mute",
  Cancelled: "mute",
  "Not issued": "warn",
} as const;
const ALL = "All";
const STATUSES = [ALL, ...Object.keys(STATUS_TONE)].map((status) => ({ value: status, label: status }));

const isCancelled = ({ status }: CertificateEntry) =>
  status === "Cancelled" || status === "Surrendered on transfer";

interface Row {
  id: string;
  certificate: CertificateEntry;
  place: number;
}

interface Filters {
  search: string;
  status: string;
  isGrouped: boolean;
  hidesCancelled: boolean;
}

function rowsOf(list: readonly CertificateEntry[], { search, status, isGrouped, hidesCancelled }: Filters) {
  const needle = norm(search);
  const isFound = ({ no, holder, folio, joint, origin, dist, rel }: CertificateEntry) =>
    !needle ||
    [no, holder, folio, joint.join(" "), origin, dist, rel].some((text) =>
      text.toLowerCase().includes(needle),
    );
  const rows = list
    .map((certificate, place): Row => {
      const { reg, recId, ordinal } = certificate;
      return { id: `${reg}:${recId}:${ordinal}`, certificate, place };
    })
    .filter(
      ({ certificate }) =>
        (status === ALL ? !(hidesCancelled && isCancelled(certificate)) : certificate.status === status) &&
        isFound(certificate),
    );
  if (!isGrouped) return rows;
  // A family stands where its first member does.
  const firstOf = new Map<number, number>();
  for (const [place, { fam }] of list.entries()) {
    if (fam !== null && !firstOf.has(fam)) firstOf.set(fam, place);
  }
  const placeOf = ({ certificate: { fam }, place }: Row) =>
    fam === null ? place : (firstOf.get(fam) ?? place);
  return rows.sort((one, other) => placeOf(one) - placeOf(other) || one.place - other.place);
}

interface CertificatesTableProps {
  list: readonly CertificateEntry[];
  /** Opens the entry with this id. */
  onOpen: (recordId: string) => void;
}

/** The certificates with their status and links. One of them shows its history. */
export function CertificatesTable({ list, onOpen }: CertificatesTableProps) {
  const [search, setSearch] = useState("");
  const [status, setStatus] = useState(ALL);
  const [isGrouped, setIsGrouped] = useState(true);
  const [hidesCancelled, setHidesCancelled] = useState(false);
  const [openId, setOpenId] = useState<string>();
  const rows = useMemo(
    () => rowsOf(list, { search, status, isGrouped, hidesCancelled }),
    [list, search, status, isGrouped, hidesCancelled],
  );
  const toggle = ({ id }: Row) => setOpenId(id === openId ? undefined : id);

  function emptyText() {
    if (list.length === 0) {
      return "No certificates yet. Certificate numbers come from the Allotments register. Record splits, consolidations and replacements with the button above.";
    }
    return hidesCancelled && list.every(isCancelled)
      ? "All certificates are cancelled or surrendered. Untick ‘Do not show cancelled certificates’ to see them."
      : "No certificates match this filter.";
  }

  return (
    <>
      <div className="flex shrink-0 flex-wrap items-center gap-x-3 gap-y-2">
        <SearchField
          {...useSearchText(search, setSearch)}
          placeholder="Search certificate no., holder or folio"
        />
        <span className="w-50">
          <Select aria-label="Status" options={STATUSES} value={status} onValueChange={setStatus} />
        </span>
        <Tick label="Keep linked certificates together" checked={isGrouped} onChange={setIsGrouped} />
        <Tick
          label="Do not show cancelled certificates"
          checked={hidesCancelled}
          onChange={setHidesCancelled}
        />
      </div>
      {rows.length > 0 ? (
        <DataTable
          filterKey={`${search} ${status} ${isGrouped} ${hidesCancelled}`}
          hidesUnneededPager
          isDense
          rowHeight={40}
          data={rows}
          columns={[
            ...COLUMNS,
            {
              header: "",
              width: 80,
              pinned: "end",
              blocksRowClick: true,
              cell: (row) => (
                <Button
                  size="sm"
                  variant={row.id === openId ? "link" : "ghost"}
                  aria-expanded={row.id === openId}
                  onClick={() => toggle(row)}
                >
                  {row.id === openId ? "Hide" : "History"}
                </Button>
              ),
            },
          ]}
          onRowClick={toggle}
          renderDetails={({ id, certificate }) =>
            id === openId && <History certificate={certificate} onOpen={onOpen} />
          }
        />
      ) : (
        <p className="shrink-0 rounded-card border border-faint bg-card px-4 py-8 text-center text-faint shadow-card">
          {emptyText()}
        </p>
      )}
    </>
  );
}

interface TickProps {
  label: string;
  checked: boolean;
  onChange: (checked: boolean) => void;
}

function Tick({ label, checked, onChange }: TickProps) {
  const id = useId();
  return (
    <span className="flex items-center gap-2 text-secondary">
      <Checkbox id={id} checked={checked} onCheckedChange={onChange} />
      <label htmlFor={id}>{label}</label>
    </span>
  );
}

interface HistoryProps {
  certificate: CertificateEntry;
  onOpen: (recordId: string) => void;
}

const History = ({ certificate, onOpen }: HistoryProps) => (
  <SimpleTable
    isInRow
    label={`History of certificate ${certificate.no}`}
    rows={historyOf(certificate)}
    columns={[
      { header: "Date", mono: true, cell: ({ date }) => fmtD(date) },
      { header: "Event", cell: ({ what }) => (what === "Check" ? <Pill tone="warn">Check</Pill> : what) },
      {
        header: "Details",
        cell: ({ details, recId }) =>
          recId ? (
            <button
              type="button"
              className="whitespace-normal text-left text-brand hover:underline"
              onClick={() => onOpen(recId)}
            >
              {details}
            </button>
          ) : (
            details
          ),
      },
    ]}
  />
);

const CODE = "font-mono text-small tracking-[-0.02em]";
/** What no longer stands steps back. */
const nameLook = (certificate: CertificateEntry) =>
  isCancelled(certificate) ? "text-subtle" : "font-semibold text-primary";

const textColumn = (
  header: string,
  text: (certificate: CertificateEntry) => string,
  {
    isCode,
    isLong,
    ...options
  }: Partial<TableColumn<Row>> & { width: number; isCode?: boolean; isLong?: boolean },
): TableColumn<Row> => ({
  header,
  longestText: isCode ? longestTextFinder(({ certificate }) => text(certificate)) : undefined,
  cell: ({ certificate }) => (
    <span
      title={isLong ? text(certificate) : undefined}
      className={cn(
        isCode ? CODE : "text-control",
        isLong && "line-clamp-2 whitespace-normal leading-4",
        isCancelled(certificate) && "text-subtle",
      )}
    >
      {text(certificate)}
    </span>
  ),
  ...options,
});

const COLUMNS: readonly TableColumn<Row>[] = [
  {
    header: "Certificate no.",
    width: 108,
    pinned: true,
    // Before it stands the letter of its family.
    longestText: longestTextFinder(({ certificate }) => `    ${certificate.no}`),
    cell: ({ certificate }) => {
      const { no, letter, hue } = certificate;
      return (
        <span className="flex items-center gap-2">
          {letter && (
            <span
              className="absolute inset-y-0 left-0 w-0.75"
              style={{ background: familyColour(hue ?? 0) }}
            />
          )}
          <FamilyTag letter={letter} hue={hue} />
          <span className={cn(CODE, nameLook(certificate))}>{no}</span>
        </span>
      );
    },
  },
  {
    header: "Holder",
    width: 116,
    grows: true,
    cell: ({ certificate }) => {
      const { holder, joint } = certificate;
      return (
        <span className="block leading-4">
          <span className={cn("block truncate text-control", nameLook(certificate))}>{dash(holder)}</span>
          {joint.length > 0 && <Pill tone="mute">{`+${joint.length} joint`}</Pill>}
        </span>
      );
    },
  },
  textColumn("Folio", ({ folio }) => folio, { width: 46, isCode: true }),
  textColumn("Type of securities", ({ sec }) => sec, { width: 119 }),
  textColumn("Class", ({ cls }) => cls || "—", { width: 100 }),
  textColumn("Shares", ({ qty }) => inr(qty), { width: 76, isCode: true, numeric: true }),
  textColumn("Distinctive nos.", ({ dist }) => dist, { width: 122, isCode: true }),
  textColumn("Issued", ({ date }) => fmtD(date), { width: 95, isCode: true }),
  textColumn("Origin", ({ origin }) => origin, { width: 130, grows: true, isLong: true }),
  textColumn("Link", ({ rel }) => rel, { width: 124, grows: true, isLong: true }),
  {
    header: "Status",
    width: 108,
    pinned: "end",
    longestText: longestTextFinder(({ certificate: { status, warn } }) =>
      warn ? `${status} check` : status,
    ),
    cell: ({ certificate: { status, warn } }) => (
      <span className="flex gap-1">
        <Pill tone={STATUS_TONE[status]}>{status}</Pill>
        {warn && <Pill tone="warn">check</Pill>}
      </span>
    ),
  },
];
