import { FileSpreadsheet, Upload } from "lucide-react";
import { useState } from "react";
import { ApiError } from "@/ui/data/ApiError";
import { Badge } from "@/ui/kit/Badge";
import { Button } from "@/ui/kit/Button";
import { DataTable, type TableColumn } from "@/ui/kit/DataTable";
import { Dialog } from "@/ui/kit/Dialog";
import { Icon } from "@/ui/kit/Icon";
import { IconTile } from "@/ui/kit/IconTile";
import { tellFailure, useToastStore } from "@/ui/kit/toastStore";
import { isReady, isSkipped, type MappedRow, type SkippedRow, withRefusals } from "./importedRows";

const SKIPPED_COLUMNS: TableColumn<SkippedRow>[] = [
  {
    id: "row",
    header: "Row",
    size: 72,
    cell: ({ record }) => <span className="font-mono text-small">{record.rowNumber}</span>,
  },
  { accessorKey: "error", header: "Reason skipped" },
];

interface ImportDialogProps<Input> {
  /** What comes in, many of them: "clients". */
  noun: string;
  subtitle: string;
  /** Asks for the file, and says what it has to hold. */
  prompt: string;
  columns: string;
  mapRow: (row: Record<string, string | number | boolean>, rowNumber: number) => MappedRow<Input>;
  /** The column that fills a field, by which a refused value is named. */
  headerOf: (field: string) => string | undefined;
  /** How many rows the server takes at once. Longer files go there in parts. */
  limit: number;
  importRows: (rows: Input[]) => Promise<{ created: number; failed: unknown[] }>;
  onClose: () => void;
}

/** Reads records from a spreadsheet, shows which rows can't be used, and imports the others. */
export function ImportDialog<Input>({
  noun,
  subtitle,
  prompt,
  columns,
  mapRow,
  headerOf,
  limit,
  importRows,
  onClose,
}: ImportDialogProps<Input>) {
  const [sheet, setSheet] = useState<{ name: string; rows: MappedRow<Input>[] }>();
  const [isOpening, setIsOpening] = useState(false);
  const [isImporting, setIsImporting] = useState(false);
  const ready = sheet?.rows.filter(isReady) ?? [];
  const skipped = sheet?.rows.filter(isSkipped) ?? [];

  async function chooseFile() {
    setIsOpening(true);
    try {
      const picked = await window.api.pickAndParseSpreadsheet();
      if (!picked) return;
      const name = picked.fileName.split(/[\\/]/).at(-1)!;
      setSheet({ name, rows: picked.rows.map((row, index) => mapRow(row, index + 1)) });
    } catch (error) {
      tellFailure("Could not read file", error);
    } finally {
      setIsOpening(false);
    }
  }

  async function importReady(name: string) {
    setIsImporting(true);
    let left = ready;
    const total = { created: 0, failed: 0 };
    try {
      while (left.length > 0) {
        const { created, failed } = await importRows(left.slice(0, limit).map(({ input }) => input));
        total.created += created;
        total.failed += failed.length;
        left = left.slice(limit);
      }
    } catch (error) {
      const fieldErrors = (error instanceof ApiError && error.fieldErrors) || {};
      const rows = [...skipped, ...withRefusals(left, fieldErrors, headerOf)];
      // What an earlier part brought is in: only the others are tried again.
      setSheet({ name, rows: rows.sort((one, other) => one.rowNumber - other.rowNumber) });
      setIsImporting(false);
      tellFailure(total.created ? `Import stopped after ${total.created} ${noun}` : "Import failed", error);
      return;
    }
    useToastStore.getState().push({
      title: "Import complete",
      ...(total.failed === 0
        ? { body: `${total.created} ${noun} imported.`, tone: "success" }
        : { body: `${total.created} imported, ${total.failed} failed.`, tone: "info" }),
    });
    onClose();
  }

  return (
    <Dialog
      open
      onOpenChange={() => isImporting || onClose()}
      title={`Import ${noun}`}
      subtitle={subtitle}
      width={640}
      footer={
        sheet ? (
          <>
            <Button disabled={isImporting} onClick={() => setSheet(undefined)}>
              Choose a different file
            </Button>
            <Button
              variant="primary"
              disabled={ready.length === 0 || isImporting}
              onClick={() => importReady(sheet.name)}
            >
              {isImporting ? "Importing…" : `Import ${ready.length} ${noun}`}
            </Button>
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
            <Badge variant="success">{ready.length} ready to import</Badge>
            {skipped.length > 0 && <Badge variant="danger">{skipped.length} skipped</Badge>}
          </div>
          {skipped.length > 0 && (
            <div className="flex h-75 flex-col">
              <DataTable columns={SKIPPED_COLUMNS} data={skipped} rowHeight={36} fillHeight />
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
