import { FileSpreadsheet, Upload } from "lucide-react";
import { useState } from "react";
import { Badge } from "@/ui/kit/Badge";
import { Button } from "@/ui/kit/Button";
import { Icon } from "@/ui/kit/Icon";
import { IconTile } from "@/ui/kit/IconTile";
import { formatNumber } from "@/ui/kit/numbers";
import { Dialog } from "@/ui/kit/overlays/Dialog";
import { tellFailure, useToastStore } from "@/ui/kit/overlays/toastStore";
import { codeColumn, textColumn } from "@/ui/kit/tables/columns";
import { DataTable, type TableColumn } from "@/ui/kit/tables/DataTable";
import {
  type ImportTarget,
  importInParts,
  isReady,
  isSkipped,
  type MappedRow,
  type SkippedRow,
} from "./importedRows";

const SKIPPED_COLUMNS: TableColumn<SkippedRow>[] = [
  codeColumn("Row", ({ rowNumber }) => String(rowNumber), { width: 72 }),
  textColumn("Reason skipped", ({ error }) => error),
];

interface ImportDialogProps<Input> extends ImportTarget<Input> {
  /** What comes in, many of them: "clients". */
  noun: string;
  subtitle: string;
  /** Asks for the file, and says what it has to hold. */
  prompt: string;
  columns: string;
  mapRow: (row: Record<string, string | number | boolean>, rowNumber: number) => MappedRow<Input>;
  /** What alone the server refuses a row for: "duplicate names". */
  refusedFor?: string;
  onClose: () => void;
}

/** Reads records from a spreadsheet, shows which rows can't be used, and imports the others. */
export function ImportDialog<Input>({
  noun,
  subtitle,
  prompt,
  columns,
  mapRow,
  refusedFor,
  onClose,
  ...target
}: ImportDialogProps<Input>) {
  const [sheet, setSheet] = useState<{
    name: string;
    rows: MappedRow<Input>[];
    imported: number;
    isTried?: true;
  }>();
  const [isOpening, setIsOpening] = useState(false);
  const [isImporting, setIsImporting] = useState(false);
  const ready = sheet?.rows.filter(isReady) ?? [];
  const skipped = sheet?.rows.filter(isSkipped) ?? [];
  const isDone = ready.length === 0 && sheet?.isTried;

  async function chooseFile() {
    setIsOpening(true);
    try {
      const picked = await window.api.pickAndParseSpreadsheet();
      if (!picked) return;
      const name = picked.fileName.split(/[\\/]/).at(-1)!;
      setSheet({ name, rows: picked.rows.map((row, index) => mapRow(row, index + 1)), imported: 0 });
    } catch (error) {
      tellFailure("Could not read file", error);
    } finally {
      setIsOpening(false);
    }
  }

  async function importReady({ name, imported }: { name: string; imported: number }) {
    setIsImporting(true);
    const { created, refused, invalid, left, failure } = await importInParts(ready, target);
    setIsImporting(false);
    const count = formatNumber(created);
    const failed = [...refused, ...invalid];
    const reason = refusedFor && invalid.length === 0 ? ` (${refusedFor})` : "";
    if (failure) {
      tellFailure(created ? `Import stopped after ${count} ${noun}` : "Import failed", failure);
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
    const rows = [...skipped, ...failed, ...left].sort((one, other) => one.rowNumber - other.rowNumber);
    setSheet({ name, rows, imported: imported + created, isTried: true });
  }

  return (
    <Dialog
      onClose={() => isImporting || onClose()}
      title={`Import ${noun}`}
      subtitle={subtitle}
      width={640}
      holdsInput={sheet !== undefined}
      footer={
        sheet ? (
          <>
            <Button disabled={isImporting} onClick={() => setSheet(undefined)}>
              Choose a different file
            </Button>
            {isDone ? (
              <Button variant="primary" onClick={onClose}>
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
          {skipped.length > 0 && (
            <div className="flex h-75 flex-col">
              <DataTable
                columns={SKIPPED_COLUMNS}
                data={skipped.map((row) => ({ ...row, id: String(row.rowNumber) }))}
                rowHeight={36}
                fillHeight
              />
            </div>
          )}
        </div>
      ) : (
        <div className="flex flex-col items-center gap-1 rounded-card border border-subtle border-dashed px-6 py-8 text-center">
          <IconTile icon={Upload} hue="blue" size={42} shape="circle" />
          <p className="mt-2 font-medium text-primary">{prompt}</p>
          <p className="text-small text-subtle">{columns}</p>
        </div>
      )}
    </Dialog>
  );
}
