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
import { dash } from "@/ui/modules/secretarial/panels/PageSection";
import { SimpleTable } from "@/ui/modules/secretarial/panels/SimpleTable";
import { Pill } from "@/ui/modules/secretarial/register/Pill";
import { useSearchText } from "@/ui/records/useSearchText";
import { FamilyTag, familyColour } from "./FamilyTag";
import { createHistoryLines } from "./historyLines";

const STATUS_TONE = {
  Valid: "ok",
  "Partly transferred": "warn",
  "Surrendered on transfer": "mute",
  Cancelled: "mute",
  "Not issued": "warn",
} as const;
const ALL_STATUSES = "All";
const STATUS_OPTIONS = [ALL_STATUSES, ...Object.keys(STATUS_TONE)].map((status) => ({
  value: status,
  label: status,
}));

const isCancelled = ({ status }: CertificateEntry) =>
  status === "Cancelled" || status === "Surrendered on transfer";

interface Row {
  id: string;
  certificate: CertificateEntry;
  /** The position in the unfiltered list. */
  position: number;
}

interface Filters {
  search: string;
  status: string;
  /** Whether the certificates of a family are next to each other. */
  isGrouped: boolean;
  hidesCancelled: boolean;
}

function filterCertificates(
  certificates: readonly CertificateEntry[],
  { search, status, isGrouped, hidesCancelled }: Filters,
) {
  const searchText = norm(search);
  const matchesSearch = ({ no, holder, folio, joint, origin, dist, rel }: CertificateEntry) =>
    !searchText ||
    [no, holder, folio, joint.join(" "), origin, dist, rel].some((text) =>
      text.toLowerCase().includes(searchText),
    );
  const rows = certificates
    .map((certificate, position): Row => {
      const { reg, recId, ordinal } = certificate;
      return { id: `${reg}:${recId}:${ordinal}`, certificate, position };
    })
    .filter(
      ({ certificate }) =>
        (status === ALL_STATUSES
          ? !(hidesCancelled && isCancelled(certificate))
          : certificate.status === status) && matchesSearch(certificate),
    );
  if (!isGrouped) return rows;
  // Each family is at the position of its first certificate.
  const familyPositions = new Map<number, number>();
  for (const [position, { fam }] of certificates.entries()) {
    if (fam !== null && !familyPositions.has(fam)) familyPositions.set(fam, position);
  }
  const groupPosition = ({ certificate: { fam }, position }: Row) =>
    fam === null ? position : (familyPositions.get(fam) ?? position);
  return rows.sort(
    (one, other) => groupPosition(one) - groupPosition(other) || one.position - other.position,
  );
}

interface CertificatesTableProps {
  certificates: readonly CertificateEntry[];
  onOpenEntry: (recordId: string) => void;
}

/** The table of certificates. A click on a certificate shows its history below the row. */
export function CertificatesTable({ certificates, onOpenEntry }: CertificatesTableProps) {
  const [search, setSearch] = useState("");
  const [status, setStatus] = useState(ALL_STATUSES);
  const [isGrouped, setIsGrouped] = useState(true);
  const [hidesCancelled, setHidesCancelled] = useState(false);
  const [expandedId, setExpandedId] = useState<string>();
  const rows = useMemo(
    () => filterCertificates(certificates, { search, status, isGrouped, hidesCancelled }),
    [certificates, search, status, isGrouped, hidesCancelled],
  );
  const toggleHistory = ({ id }: Row) => setExpandedId(id === expandedId ? undefined : id);

  function emptyText() {
    if (certificates.length === 0) {
      return "No certificates yet. Certificate numbers come from the Allotments register. Record splits, consolidations and replacements with the button above.";
    }
    return hidesCancelled && certificates.every(isCancelled)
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
          <Select aria-label="Status" options={STATUS_OPTIONS} value={status} onValueChange={setStatus} />
        </span>
        <LabelledCheckbox
          label="Keep linked certificates together"
          checked={isGrouped}
          onChange={setIsGrouped}
        />
        <LabelledCheckbox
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
                  variant={row.id === expandedId ? "link" : "ghost"}
                  aria-expanded={row.id === expandedId}
                  onClick={() => toggleHistory(row)}
                >
                  {row.id === expandedId ? "Hide" : "History"}
                </Button>
              ),
            },
          ]}
          onRowClick={toggleHistory}
          renderDetails={({ id, certificate }) =>
            id === expandedId && <CertificateHistory certificate={certificate} onOpenEntry={onOpenEntry} />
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

interface LabelledCheckboxProps {
  label: string;
  checked: boolean;
  onChange: (checked: boolean) => void;
}

function LabelledCheckbox({ label, checked, onChange }: LabelledCheckboxProps) {
  const id = useId();
  return (
    <span className="flex items-center gap-2 text-secondary">
      <Checkbox id={id} checked={checked} onCheckedChange={onChange} />
      <label htmlFor={id}>{label}</label>
    </span>
  );
}

interface CertificateHistoryProps {
  certificate: CertificateEntry;
  onOpenEntry: (recordId: string) => void;
}

const CertificateHistory = ({ certificate, onOpenEntry }: CertificateHistoryProps) => (
  <SimpleTable
    isNested
    label={`History of certificate ${certificate.no}`}
    rows={createHistoryLines(certificate)}
    columns={[
      { header: "Date", mono: true, cell: ({ date }) => fmtD(date) },
      { header: "Event", cell: ({ event }) => (event === "Check" ? <Pill tone="warn">Check</Pill> : event) },
      {
        header: "Details",
        cell: ({ details, recordId }) =>
          recordId ? (
            <button
              type="button"
              className="whitespace-normal text-left text-brand hover:underline"
              onClick={() => onOpenEntry(recordId)}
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

const CODE_CLASS = "font-mono text-small tracking-[-0.02em]";
/** Cancelled certificates are less prominent. */
const nameClass = (certificate: CertificateEntry) =>
  isCancelled(certificate) ? "text-subtle" : "font-semibold text-primary";

const textColumn = (
  header: string,
  getText: (certificate: CertificateEntry) => string,
  {
    isCode,
    isLong,
    ...options
  }: Partial<TableColumn<Row>> & { width: number; isCode?: boolean; isLong?: boolean },
): TableColumn<Row> => ({
  header,
  longestText: isCode ? longestTextFinder(({ certificate }) => getText(certificate)) : undefined,
  cell: ({ certificate }) => (
    <span
      title={isLong ? getText(certificate) : undefined}
      className={cn(
        isCode ? CODE_CLASS : "text-control",
        isLong && "line-clamp-2 whitespace-normal leading-4",
        isCancelled(certificate) && "text-subtle",
      )}
    >
      {getText(certificate)}
    </span>
  ),
  ...options,
});

const COLUMNS: readonly TableColumn<Row>[] = [
  {
    header: "Certificate no.",
    width: 108,
    pinned: true,
    // The spaces are for the letter of the certificate's family.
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
          <span className={cn(CODE_CLASS, nameClass(certificate))}>{no}</span>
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
          <span className={cn("block truncate text-control", nameClass(certificate))}>{dash(holder)}</span>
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
