import { cellText, docStats, ledgerColumns, rowStatus } from "@/rules/secretarial/common/evaluation";
import type { RegisterDef, RegisterEntry, RegisterField } from "@/rules/secretarial/common/model";
import { Button } from "@/ui/kit/Button";
import { cn } from "@/ui/kit/cn";
import { longestTextFinder } from "@/ui/kit/tables/columns";
import type { TableColumn } from "@/ui/kit/tables/DataTable";
import type { RegisterBook } from "@/ui/modules/secretarial/registerBook";
import { Pill } from "./Pill";

/** An entry that was saved. */
export type Row = RegisterEntry & { id: string };

/** In letters: a longer text is cut. What stays in sight leaves room for the others. */
const MOST = 41;
const MOST_PINNED = 22;

const isFigure = ({ t }: RegisterField) => t === "number" || t === "money";

interface RowButtons {
  /** What the button that opens an entry says. */
  openLabel: "Edit" | "View";
  onOpen: (row: Row) => void;
  onDelete?: (row: Row) => void;
}

/**
 * The columns of a register's list: what its definition names, then how each entry stands and what one does with it.
 */
export function ledgerTable(
  def: RegisterDef,
  rows: readonly Row[],
  { ctx }: RegisterBook,
  today: string,
  { openLabel, onOpen, onDelete }: RowButtons,
): TableColumn<Row>[] {
  const fields = ledgerColumns(def, rows);
  // By whose name people know an entry.
  const subject = fields.find(({ t, mono, when }) => t === "text" && !mono && !when);
  const filesOf = ({ id }: Row) => ctx.filesFor?.(id) ?? {};

  return [
    ...fields.map((field): TableColumn<Row> => {
      const isMono = field.mono || field.t === "date" || isFigure(field);
      return {
        header: field.l,
        // Room for its heading on two lines.
        width: Math.max(120, 28 + 4 * field.l.length),
        headerClass: "whitespace-normal! leading-[1.2]",
        grows: field.t !== "date" && !isFigure(field),
        pinned: field === subject,
        numeric: isFigure(field),
        longestText: longestTextFinder((row) =>
          cellText(field, row).slice(0, field === subject ? MOST_PINNED : MOST),
        ),
        cell: (row) => {
          const text = cellText(field, row);
          if (!text) return <span className="text-fainter">—</span>;
          return (
            <span
              className={cn(
                isMono ? "font-mono text-small tracking-[-0.02em]" : "block max-w-80 truncate",
                field === subject && "font-semibold text-primary",
              )}
            >
              {text}
            </span>
          );
        },
      };
    }),
    {
      header: "Docs",
      width: 66,
      cell: (row) => {
        const { have, total } = docStats(def, row, ctx, filesOf(row));
        return <span className="font-mono text-small text-subtle">{`${have}/${total}`}</span>;
      },
    },
    {
      header: "Status",
      width: 176,
      pinned: "end",
      cell: (row) => {
        const { tone, text } = rowStatus(def, row, ctx, filesOf(row), today);
        return (
          <Pill tone={tone} className="min-h-5 whitespace-normal! leading-[1.2]">
            {text}
          </Pill>
        );
      },
    },
    {
      header: "",
      width: onDelete ? 136 : 72,
      pinned: "end",
      blocksRowClick: true,
      cell: (row) => (
        <div className="flex justify-end">
          <Button size="sm" variant="ghost" onClick={() => onOpen(row)}>
            {openLabel}
          </Button>
          {onDelete && (
            <Button
              size="sm"
              variant="ghost"
              className="group-hover/row:text-danger!"
              onClick={() => onDelete(row)}
            >
              Delete
            </Button>
          )}
        </div>
      ),
    },
  ];
}
