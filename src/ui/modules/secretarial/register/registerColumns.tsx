import { cellText, docStats, ledgerColumns, rowStatus } from "@/rules/secretarial/common/evaluation";
import type { RegisterDef, RegisterEntry, RegisterField } from "@/rules/secretarial/common/model";
import { Button } from "@/ui/kit/Button";
import { cn } from "@/ui/kit/cn";
import { longestTextFinder } from "@/ui/kit/tables/columns";
import type { TableColumn } from "@/ui/kit/tables/DataTable";
import type { RegisterBook } from "@/ui/modules/secretarial/registerBook";
import { Pill } from "./Pill";

/** An entry that is stored, so it has an id. */
export type SavedEntry = RegisterEntry & { id: string };

/** Longer texts are cut off, in letters. The pinned column is narrower, to leave space for the others. */
const MAX_TEXT_LENGTH = 41;
const MAX_PINNED_TEXT_LENGTH = 22;

const isNumeric = ({ t }: RegisterField) => t === "number" || t === "money";

interface RowActions {
  /** The label of the button that opens an entry. */
  openLabel: "Edit" | "View";
  onOpen: (row: SavedEntry) => void;
  onDelete?: (row: SavedEntry) => void;
}

/** Creates the columns of a register's table: the fields in its definition, the status, and the buttons. */
export function createRegisterColumns(
  def: RegisterDef,
  rows: readonly SavedEntry[],
  { ctx }: RegisterBook,
  today: string,
  { openLabel, onOpen, onDelete }: RowActions,
): TableColumn<SavedEntry>[] {
  const fields = ledgerColumns(def, rows);
  // The field with the name by which users know an entry. Its column stays visible.
  const nameField = fields.find(({ t, mono, when }) => t === "text" && !mono && !when);
  const countFiles = ({ id }: SavedEntry) => ctx.filesFor?.(id) ?? {};

  return [
    ...fields.map((field): TableColumn<SavedEntry> => {
      const isMono = field.mono || field.t === "date" || isNumeric(field);
      return {
        header: field.l,
        // Wide enough for the heading on two lines.
        width: Math.max(120, 28 + 4 * field.l.length),
        headerClass: "whitespace-normal! leading-[1.2]",
        grows: field.t !== "date" && !isNumeric(field),
        pinned: field === nameField,
        numeric: isNumeric(field),
        longestText: longestTextFinder((row) =>
          cellText(field, row).slice(0, field === nameField ? MAX_PINNED_TEXT_LENGTH : MAX_TEXT_LENGTH),
        ),
        cell: (row) => {
          const text = cellText(field, row);
          if (!text) return <span className="text-fainter">—</span>;
          return (
            <span
              className={cn(
                isMono ? "font-mono text-small tracking-[-0.02em]" : "block max-w-80 truncate",
                field === nameField && "font-semibold text-primary",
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
        const { have, total } = docStats(def, row, ctx, countFiles(row));
        return <span className="font-mono text-small text-subtle">{`${have}/${total}`}</span>;
      },
    },
    {
      header: "Status",
      width: 176,
      pinned: "end",
      cell: (row) => {
        const { tone, text } = rowStatus(def, row, ctx, countFiles(row), today);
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
