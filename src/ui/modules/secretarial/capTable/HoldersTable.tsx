import { useMemo, useState } from "react";
import { fmtD } from "@/rules/secretarial/common/dates";
import { inr } from "@/rules/secretarial/common/textAndNumbers";
import type { CapTable, CapTableColumn } from "@/rules/secretarial/shares/capTable";
import { holdsTenPercent, type MemberHolder } from "@/rules/secretarial/shares/members";
import { Button } from "@/ui/kit/Button";
import { cn } from "@/ui/kit/cn";
import { longestTextFinder } from "@/ui/kit/tables/columns";
import { DataTable, type TableColumn } from "@/ui/kit/tables/DataTable";
import { dash } from "@/ui/modules/secretarial/panels/PageSection";
import { SimpleTable } from "@/ui/modules/secretarial/panels/SimpleTable";
import { Pill } from "@/ui/modules/secretarial/register/Pill";

interface Row {
  id: string;
  holder: MemberHolder;
}

/** The minimum widths in pixels, by the column's heading. All other columns have 112. */
const COLUMN_WIDTHS: Record<string, number> = {
  Folio: 62,
  "Name of holder": 240,
  Total: 100,
  Holding: 86,
  "Form of holding": 160,
  "Demat a/c": 154,
};

/** The allotments to a holder, and the transfers to and from them. */
const HolderLedger = ({ holder: { entries, name } }: { holder: MemberHolder }) => (
  <SimpleTable
    isNested
    label={`Ledger of ${name}`}
    rows={entries}
    columns={[
      { header: "Date", mono: true, cell: ({ d }) => fmtD(d) },
      { header: "Entry", cell: ({ what }) => what },
      { header: "Type of securities", cell: ({ type }) => type },
      { header: "Class", cell: ({ kn, type }) => dash(kn !== type && kn) },
      {
        header: "Shares",
        numeric: true,
        cell: ({ q }) => (q < 0 ? <span className="text-danger">{inr(q)}</span> : `+${inr(q)}`),
      },
      { header: "Distinctive nos.", mono: true, cell: ({ dist }) => dist },
      { header: "Cert.", mono: true, cell: ({ cert }) => cert },
    ]}
  />
);

/** Shows a text on up to two lines. The tooltip contains the whole text. */
const TwoLineText = ({ children }: { children: string }) => (
  <span title={children} className="line-clamp-2 whitespace-normal leading-4">
    {children}
  </span>
);

function toTableColumn(column: CapTableColumn, { register }: CapTable): TableColumn<Row> {
  const { header, group, numeric, cell, total } = column;
  const isName = header === "Name of holder";
  const isCode = header === "Folio" || header === "Demat a/c";
  return {
    header,
    group,
    numeric,
    width: COLUMN_WIDTHS[header] ?? 112,
    grows: isName || header === "Form of holding",
    pinned: isName || header === "Folio",
    // No holder has more than the total, so the total is the longest number of its column.
    longestText: numeric ? () => total : isCode ? longestTextFinder(({ holder }) => cell(holder)) : undefined,
    total: () =>
      numeric ? (
        <span className="font-mono text-small tracking-[-0.02em]">{total}</span>
      ) : (
        <TwoLineText>{total}</TwoLineText>
      ),
    cell: ({ holder }) => {
      const text = cell(holder);
      if (isName) {
        return (
          <span className="flex items-center gap-2">
            <b className="truncate font-semibold text-primary">{text}</b>
            {holdsTenPercent(holder, register) && <Pill tone="mute">≥10%</Pill>}
          </span>
        );
      }
      if (!numeric && !isCode) return <TwoLineText>{text}</TwoLineText>;
      return (
        <span
          className={cn(
            "font-mono text-small tracking-[-0.02em]",
            header === "Total" && "font-semibold text-primary",
            // Most holders have few of the classes, so their zeros are less prominent.
            text === "0" && "text-fainter",
          )}
        >
          {text}
        </span>
      );
    },
  };
}

/** The table of holders and their securities. A click on a holder shows their ledger below the row. */
export function HoldersTable(table: CapTable) {
  const [expandedKey, setExpandedKey] = useState<string>();
  const rows = useMemo(() => table.holders.map((holder) => ({ id: holder.key, holder })), [table.holders]);
  const toggleLedger = ({ id }: Row) => setExpandedKey(id === expandedKey ? undefined : id);
  return (
    <DataTable
      hidesUnneededPager
      rowHeight={40}
      data={rows}
      columns={[
        ...table.columns.map((column) => toTableColumn(column, table)),
        {
          header: "",
          width: 92,
          pinned: "end",
          blocksRowClick: true,
          cell: (row) => (
            <Button
              size="sm"
              variant={row.id === expandedKey ? "link" : "ghost"}
              aria-expanded={row.id === expandedKey}
              onClick={() => toggleLedger(row)}
            >
              {row.id === expandedKey ? "Hide" : "Ledger"}
            </Button>
          ),
          total: () => null,
        },
      ]}
      onRowClick={toggleLedger}
      renderDetails={({ id, holder }) => id === expandedKey && <HolderLedger holder={holder} />}
    />
  );
}
