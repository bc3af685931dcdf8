import { FileSpreadsheet, Upload } from "lucide-react";
import { useState } from "react";
import type { Column } from "@/rules/imports/columns";
import { type Row, readList } from "@/rules/imports/readList";
import { Badge } from "@/ui/kit/Badge";
import { Button } from "@/ui/kit/Button";
import { isSecondPress } from "@/ui/kit/doubleClicks";
import { Icon } from "@/ui/kit/Icon";
import { IconTile } from "@/ui/kit/IconTile";
import { formatNumber } from "@/ui/kit/numbers";
import { Dialog } from "@/ui/kit/overlays/Dialog";
import { tellFailure, useToastStore } from "@/ui/kit/overlays/toastStore";
import { codeColumn } from "@/ui/kit/tables/columns";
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
  {
    header: "Reason skipped",
    width: 160,
    grows: true,
    cell: ({ error }) => <span className="inline-block whitespace-normal py-2 wrap-anywhere">{error}</span>,
  },
];

interface ImportDialogProps<Input> extends Omit<ImportTarget<Input>, "headerOf"> {
  /** What comes in, many of them: "clients". */
  noun: string;
  subtitle: string;
  /** Asks for the file. */
  prompt: string;
  columns: readonly Column[];
  /** Gets a row's cells by the columns' own headings. */
  mapRow: (row: Row, rowNumber: number) => MappedRow<Input>;
  /** What alone the server refuses a row for: "duplicate names". */
  refusedFor?: string;
  onClose: () => void;
}

const anyOf = new Intl.ListFormat("en-GB", { type: "disjunction" });
const quoted = (heading: string) => `"${heading}"`;

function KnownColumns({ columns }: { columns: readonly Column[] }) {
  const named = (those: readonly Column[]) =>
    those
      .map(({ heading, isDate }) => (isDate ? `${heading} (yyyy-mm-dd or dd/mm/yyyy)` : heading))
      .join(", ");
  return (
    <p className="text-small text-subtle">
      Required columns: {named(columns.filter(({ isRequired }) => isRequired))}. Optional:{" "}
      {named(columns.filter(({ isRequired }) => !isRequired))}.
    </p>
  );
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
    /** Headings that fit no column, and columns that it can't do without. */
    unused: string[];
    missing: string[];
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
      setSheet({ name, ...readList(picked, columns, mapRow), imported: 0 });
    } catch (error) {
      tellFailure("Could not read file", error);
    } finally {
      setIsOpening(false);
    }
  }

  /** By the second press of a double click "Import" has become "Done", and what was refused wouldn't be read. */
  const closeDone = () => {
    if (!isSecondPress()) onClose();
  };

  async function importReady(read: NonNullable<typeof sheet>) {
    if (isSecondPress()) return;
    setIsImporting(true);
    const headerOf = (field: string) => columns.find((column) => column.field === field)?.heading;
    const { created, refused, invalid, left, failure } = await importInParts(ready, { ...target, headerOf });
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
    setSheet({ ...read, rows, imported: read.imported + created, isTried: true });
  }

  return (
    <Dialog
      onClose={onClose}
      isSaving={isImporting}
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
              <Button variant="primary" onClick={closeDone}>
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
              The first row must hold the headings, but has no {anyOf.format(sheet.missing.map(quoted))}.
            </p>
          )}
          {!sheet.isTried && sheet.unused.length > 0 && (
            <p className="wrap-anywhere">
              <span className="font-medium text-primary">Columns that won't be imported:</span>{" "}
              {sheet.unused.join(", ")}
            </p>
          )}
          {!sheet.isTried && sheet.missing.length + sheet.unused.length > 0 && (
            <KnownColumns columns={columns} />
          )}
          {skipped.length > 0 && (
            <div className="flex max-h-75 flex-col *:min-h-0!">
              <DataTable
                columns={SKIPPED_COLUMNS}
                data={skipped.map((row) => ({ ...row, id: String(row.rowNumber) }))}
                rowHeight={36}
                fillHeight
                isPlain
              />
            </div>
          )}
        </div>
      ) : (
        <div className="flex flex-col items-center gap-1 rounded-card border border-subtle border-dashed px-6 py-8 text-center">
          <IconTile icon={Upload} hue="blue" size={42} shape="circle" />
          <p className="mt-2 font-medium text-primary">{prompt}</p>
          <KnownColumns columns={columns} />
        </div>
      )}
    </Dialog>
  );
}
