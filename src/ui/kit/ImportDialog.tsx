import { FileSpreadsheet, Upload } from "lucide-react";
import { useState } from "react";
import { IMPORT_LIMIT } from "@/contract/choices/clients";
import { ApiError } from "@/ui/data/ApiError";
import { useImportClients } from "@/ui/data/clients";
import { Badge } from "@/ui/kit/Badge";
import { Button } from "@/ui/kit/Button";
import { DataTable, type TableColumn } from "@/ui/kit/DataTable";
import { Dialog } from "@/ui/kit/Dialog";
import { Icon } from "@/ui/kit/Icon";
import { IconTile } from "@/ui/kit/IconTile";
import { tellFailure, useToastStore } from "@/ui/kit/toastStore";
import {
  isReady,
  isSkipped,
  type MappedRow,
  mapRow,
  type SkippedRow,
  withRefusals,
} from "@/ui/modules/clients/rules/clientSheet";

const SKIPPED_COLUMNS: TableColumn<SkippedRow>[] = [
  {
    id: "row",
    header: "Row",
    size: 72,
    cell: ({ record }) => <span className="font-mono text-small">{record.rowNumber}</span>,
  },
  { accessorKey: "error", header: "Reason skipped" },
];

/** Reads clients from a spreadsheet, shows which rows can't be used, and imports the others. */
export function ImportClientsDialog({ onClose }: { onClose: () => void }) {
  const [sheet, setSheet] = useState<{ name: string; rows: MappedRow[] }>();
  const [isOpening, setIsOpening] = useState(false);
  const importClients = useImportClients();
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
    let left = ready;
    const total = { created: 0, failed: 0 };
    try {
      while (left.length > 0) {
        const batch = left.slice(0, IMPORT_LIMIT).map(({ input }) => input);
        const { created, failed } = await importClients.mutateAsync(batch);
        total.created += created;
        total.failed += failed.length;
        left = left.slice(IMPORT_LIMIT);
      }
    } catch (error) {
      const fieldErrors = error instanceof ApiError ? error.fieldErrors : undefined;
      const rows = [...skipped, ...withRefusals(left, fieldErrors)];
      // The clients of an earlier batch are in: only the others are tried again.
      setSheet({ name, rows: rows.sort((one, other) => one.rowNumber - other.rowNumber) });
      tellFailure("Import failed", error);
      return;
    }
    useToastStore.getState().push({
      title: "Import complete",
      ...(total.failed === 0
        ? { body: `${total.created} clients imported.`, tone: "success" }
        : { body: `${total.created} imported, ${total.failed} failed.`, tone: "info" }),
    });
    onClose();
  }

  return (
    <Dialog
      open
      onOpenChange={() => importClients.isPending || onClose()}
      title="Import clients"
      subtitle="Upload an .xlsx or .csv exported from your client list."
      width={640}
      footer={
        sheet ? (
          <>
            <Button disabled={importClients.isPending} onClick={() => setSheet(undefined)}>
              Choose a different file
            </Button>
            <Button
              variant="primary"
              disabled={ready.length === 0 || importClients.isPending}
              onClick={() => importReady(sheet.name)}
            >
              {importClients.isPending ? "Importing…" : `Import ${ready.length} clients`}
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
          <p className="mt-2 font-medium text-primary">
            Choose an Excel (.xlsx) or CSV file with your client list.
          </p>
          <p className="text-small text-subtle">
            Expected columns: Client ID, Business Name, Legal Name, Business Entity, and more.
          </p>
        </div>
      )}
    </Dialog>
  );
}
