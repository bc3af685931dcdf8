import { FileSpreadsheet, Upload } from "lucide-react";
import { useState } from "react";
import type { Column } from "@/rules/imports/columns";
import { type Row, readSheet } from "@/rules/imports/readSheet";
import { Badge } from "@/ui/kit/Badge";
import { Button } from "@/ui/kit/Button";
import { isRepeatedClick } from "@/ui/kit/doubleClicks";
import { Icon } from "@/ui/kit/Icon";
import { IconTile } from "@/ui/kit/IconTile";
import { formatNumber } from "@/ui/kit/numbers";
import { Dialog } from "@/ui/kit/overlays/Dialog";
import { showErrorToast, useToastStore } from "@/ui/kit/overlays/toastStore";
import { codeColumn } from "@/ui/kit/tables/columns";
import { DataTable, type TableColumn } from "@/ui/kit/tables/DataTable";
import {
  type ImportTarget,
  importInBatches,
  isReadyRow,
  isSkippedRow,
  type MappedRow,
  type SkippedRow,
} from "./importInBatches";

const SKIPPED_COLUMNS: TableColumn<SkippedRow>[] = [
  codeColumn("Row", ({ rowNumber }) => String(rowNumber), { width: 72 }),
  {
    header: "Reason skipped",
    width: 160,
    grows: true,
    cell: ({ error }) => <span className="inline-block whitespace-normal py-2 wrap-anywhere">{error}</span>,
  },
];

interface ImportDialogProps<Input> extends Omit<ImportTarget<Input>, "getColumnHeading"> {
  /** What is imported, in the plural: "clients". */
  noun: string;
  subtitle: string;
  /** The text that asks the user to choose a file. */
  prompt: string;
  columns: readonly Column[];
  /** Converts a row of the spreadsheet. The keys of its cells are the headings in `columns`. */
  mapRow: (row: Row, rowNumber: number) => MappedRow<Input>;
  /**
   * Set if the server refuses valid rows for one reason only, such as "duplicate names". The message at the end then
   * shows it.
   */
  failureReason?: string;
  onClose: () => void;
}

const orList = new Intl.ListFormat("en-GB", { type: "disjunction" });
const quote = (heading: string) => `"${heading}"`;

function ColumnsNote({ columns }: { columns: readonly Column[] }) {
  const joinHeadings = (listedColumns: readonly Column[]) =>
    listedColumns
      .map(({ heading, isDate }) => (isDate ? `${heading} (yyyy-mm-dd or dd/mm/yyyy)` : heading))
      .join(", ");
  return (
    <p className="text-small text-subtle">
      Required columns: {joinHeadings(columns.filter(({ isRequired }) => isRequired))}. Optional:{" "}
      {joinHeadings(columns.filter(({ isRequired }) => !isRequired))}.
    </p>
  );
}

/** Reads records from a spreadsheet, shows which rows are invalid, and imports the others. */
export function ImportDialog<Input>({
  noun,
  subtitle,
  prompt,
  columns,
  mapRow,
  failureReason,
  onClose,
  ...target
}: ImportDialogProps<Input>) {
  const [sheet, setSheet] = useState<{
    name: string;
    rows: MappedRow<Input>[];
    /**
     * `unused` headings match no column of the import. `missing` headings are required, but the file doesn't have
     * them.
     */
    unused: string[];
    missing: string[];
    imported: number;
    isImportTried?: true;
  }>();
  const [isOpening, setIsOpening] = useState(false);
  const [isImporting, setIsImporting] = useState(false);
  const ready = sheet?.rows.filter(isReadyRow) ?? [];
  const skipped = sheet?.rows.filter(isSkippedRow) ?? [];
  const isDone = ready.length === 0 && sheet?.isImportTried;

  async function chooseFile() {
    setIsOpening(true);
    try {
      const picked = await window.api.pickAndParseSpreadsheet();
      if (!picked) return;
      const name = picked.fileName.split(/[\\/]/).at(-1)!;
      setSheet({ name, ...readSheet(picked, columns, mapRow), imported: 0 });
    } catch (error) {
      showErrorToast("Could not read file", error);
    } finally {
      setIsOpening(false);
    }
  }

  /**
   * Ignores the second click of a double click on "Import". The button has become "Done" by then, and the user
   * hasn't seen yet which rows have failed.
   */
  const closeAfterImport = () => {
    if (!isRepeatedClick()) onClose();
  };

  async function importReady(read: NonNullable<typeof sheet>) {
    if (isRepeatedClick()) return;
    setIsImporting(true);
    const getColumnHeading = (field: string) => columns.find((column) => column.field === field)?.heading;
    const { created, refused, invalid, remaining, failure } = await importInBatches(ready, {
      ...target,
      getColumnHeading,
    });
    setIsImporting(false);
    const count = formatNumber(created);
    const failed = [...refused, ...invalid];
    const reason = failureReason && invalid.length === 0 ? ` (${failureReason})` : "";
    if (failure) {
      showErrorToast(created ? `Import stopped after ${count} ${noun}` : "Import failed", failure);
    } else {
      useToastStore.getState().push({
        title: "Import complete",
        ...(failed.length === 0
          ? { body: `${count} ${noun} imported.`, tone: "success" }
          : {
              body: `${count} imported, ${formatNumber(failed.length)} failed${reason}.`,
              tone: "info",
            }),
      });
      if (failed.length === 0) return onClose();
    }
    const rows = [...skipped, ...failed, ...remaining].sort((one, other) => one.rowNumber - other.rowNumber);
    setSheet({ ...read, rows, imported: read.imported + created, isImportTried: true });
  }

  return (
    <Dialog
      onClose={onClose}
      isSaving={isImporting}
      title={`Import ${noun}`}
      subtitle={subtitle}
      width={640}
      hasUnsavedInput={sheet !== undefined}
      closesOnEscape={!sheet || isDone}
      footer={
        sheet ? (
          <>
            <Button disabled={isImporting} onClick={() => setSheet(undefined)}>
              Choose a different file
            </Button>
            {isDone ? (
              <Button variant="primary" onClick={closeAfterImport}>
                Done
              </Button>
            ) : (
              <Button
                variant="primary"
                disabled={ready.length === 0 || isImporting}
                onClick={() => importReady(sheet)}
              >
                {isImporting ? "Importing…" : `Import ${formatNumber(ready.length)} ${noun}`}
              </Button>
            )}
          </>
        ) : (
          <Button variant="primary" disabled={isOpening} onClick={chooseFile}>
            {isOpening ? "Opening…" : "Choose file"}
          </Button>
        )
      }
    >
      {sheet ? (
        <div className="flex flex-col gap-3">
          <div className="flex flex-wrap items-center gap-2">
            <Icon icon={FileSpreadsheet} size={18} color="success" />
            <span className="min-w-0 font-medium text-primary wrap-anywhere">{sheet.name}</span>
            {sheet.imported > 0 && <Badge variant="success">{formatNumber(sheet.imported)} imported</Badge>}
            {!isDone && <Badge variant="success">{formatNumber(ready.length)} ready to import</Badge>}
            {skipped.length > 0 && <Badge variant="danger">{formatNumber(skipped.length)} skipped</Badge>}
          </div>
          {sheet.missing.length > 0 && (
            <p role="alert" className="text-danger">
              The first row must contain the column headings, but has no{" "}
              {orList.format(sheet.missing.map(quote))}.
            </p>
          )}
          {!sheet.isImportTried && sheet.unused.length > 0 && (
            <p className="wrap-anywhere">
              <span className="font-medium text-primary">Columns that won't be imported:</span>{" "}
              {sheet.unused.join(", ")}
            </p>
          )}
          {!sheet.isImportTried && sheet.missing.length + sheet.unused.length > 0 && (
            <ColumnsNote columns={columns} />
          )}
          {skipped.length > 0 && (
            <div className="flex max-h-75 flex-col *:min-h-0!">
              <DataTable
                columns={SKIPPED_COLUMNS}
                data={skipped.map((row) => ({ ...row, id: String(row.rowNumber) }))}
                rowHeight={36}
                fillHeight
                hidesUnneededPager
              />
            </div>
          )}
        </div>
      ) : (
        <div className="flex flex-col items-center gap-1 rounded-card border border-subtle border-dashed px-6 py-8 text-center">
          <IconTile icon={Upload} hue="blue" size={42} shape="circle" />
          <p className="mt-2 font-medium text-primary">{prompt}</p>
          <ColumnsNote columns={columns} />
        </div>
      )}
    </Dialog>
  );
}
