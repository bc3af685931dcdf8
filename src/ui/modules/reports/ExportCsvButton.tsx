import { Download } from "lucide-react";
import { Button } from "@/ui/kit/Button";
import { Icon } from "@/ui/kit/Icon";
import { exportCsv, toCsv } from "@/ui/records/exports";
import { useSaving } from "@/ui/records/useSaving";

export interface CsvFile {
  name: string;
  /** Returns the rows of the file. The first row contains the headings. */
  getRows: () => Parameters<typeof toCsv>[0];
  /** Converts the rows to text. By default, only the values that need quotes are quoted. */
  toText?: typeof toCsv;
}

interface ExportCsvButtonProps {
  file: CsvFile;
  /** Set while there is nothing to export. */
  disabled?: boolean;
  size?: "sm" | "md";
}

export function ExportCsvButton({ file, disabled, size }: ExportCsvButtonProps) {
  const { name, getRows, toText = toCsv } = file;
  const { save, isSaving } = useSaving(() => exportCsv(toText(getRows()), name), {
    errorTitle: "Could not export",
  });
  return (
    <Button size={size} disabled={disabled || isSaving} onClick={() => save()}>
      <Icon icon={Download} size={14} />
      Export
    </Button>
  );
}
