import { useMemo, useState } from "react";
import { fmtD } from "@/rules/secretarial/common/dates";
import { inr } from "@/rules/secretarial/common/textAndNumbers";
import type { CapTable, CapTableColumn } from "@/rules/secretarial/shares/capTable";
import { holdsTenPercent, type MemberHolder } from "@/rules/secretarial/shares/members";
import { Button } from "@/ui/kit/Button";
import { cn } from "@/ui/kit/cn";
import { longestTextFinder } from "@/ui/kit/tables/columns";
import { DataTable, type TableColumn } from "@/ui/kit/tables/DataTable";
import { dash } from "@/ui/modules/secretarial/panels/Part";
import { SimpleTable } from "@/ui/modules/secretarial/panels/SimpleTable";
import { Pill } from "@/ui/modules/secretarial/register/Pill";

interface Row {
  id: string;
  holder: MemberHolder;
}

/** In pixels; figures take 112. */
const WIDTHS: Record<string, number> = {
  Folio: 62,
  "Name of holder": 240,
  Total: 100,
  Holding: 86,
  "Form of holding": 160,
  "Demat a/c": 154,
};

/** All that somebody got and gave away. */
const Ledger = ({ holder: { entries, name } }: { holder: MemberHolder }) => (
  <SimpleTable
    isInRow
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

/** A long text takes two lines. */
const Wrapped = ({ children }: { children: string }) => (
  <span title={children} className="line-clamp-2 whitespace-normal leading-4">
    {children}
  </span>
);

function columnFor(column: CapTableColumn, { register }: CapTable): TableColumn<Row> {
  const { header, group, numeric, cell, total } = column;
  const isName = header === "Name of holder";
  const isCode = header === "Folio" || header === "Demat a/c";
  return {
    header,
    group,
    numeric,
    width: WIDTHS[header] ?? 112,
    grows: isName || header === "Form of holding",
    pinned: isName || header === "Folio",
    // Nobody holds more than all together.
    longestText: numeric ? () => total : isCode ? longestTextFinder(({ holder }) => cell(holder)) : undefined,
    total: () =>
      numeric ? (
        <span className="font-mono text-small tracking-[-0.02em]">{total}</span>
      ) : (
        <Wrapped>{total}</Wrapped>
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
      if (!numeric && !isCode) return <Wrapped>{text}</Wrapped>;
      return (
        <span
          className={cn(
            "font-mono text-small tracking-[-0.02em]",
            header === "Total" && "font-semibold text-primary",
            // A holder has few of the classes: what he lacks steps back.
            text === "0" && "text-fainter",
          )}
        >
          {text}
        </span>
      );
    },
  };
}

/** The holders with what each has. One of them shows how it came to that. */
export function HoldersTable(table: CapTable) {
  const [openKey, setOpenKey] = useState<string>();
  const rows = useMemo(() => table.holders.map((holder) => ({ id: holder.key, holder })), [table.holders]);
  const toggle = ({ id }: Row) => setOpenKey(id === openKey ? undefined : id);
  return (
    <DataTable
      hidesUnneededPager
      rowHeight={40}
      data={rows}
      columns={[
        ...table.columns.map((column) => columnFor(column, table)),
        {
          header: "",
          width: 92,
          pinned: "end",
          blocksRowClick: true,
          cell: (row) => (
            <Button
              size="sm"
              variant={row.id === openKey ? "link" : "ghost"}
              aria-expanded={row.id === openKey}
              onClick={() => toggle(row)}
            >
              {row.id === openKey ? "Hide" : "Ledger"}
            </Button>
          ),
          total: () => null,
        },
      ]}
      onRowClick={toggle}
      renderDetails={({ id, holder }) => id === openKey && <Ledger holder={holder} />}
    />
  );
}
