import { Download } from "lucide-react";
import { Button } from "@/ui/kit/Button";
import { Icon } from "@/ui/kit/Icon";
import { exportCsv, toCsv } from "@/ui/records/exports";
import { useSaving } from "@/ui/records/useSaving";

export interface CsvFile {
  name: string;
  /** The first row holds the headings. */
  table: () => Parameters<typeof toCsv>[0];
  /** Makes the text of it, where not only what needs quotes has them. */
  write?: typeof toCsv;
}

interface ExportCsvButtonProps {
  file: CsvFile;
  /** While what it would hold is still loading. */
  disabled?: boolean;
  size?: "sm" | "md";
}

export function ExportCsvButton({ file, disabled, size }: ExportCsvButtonProps) {
  const { name, table, write = toCsv } = file;
  const { save, isSaving } = useSaving(() => exportCsv(write(table()), name), {
    errorTitle: "Could not export",
  });
  return (
    <Button size={size} disabled={disabled || isSaving} onClick={() => save()}>
      <Icon icon={Download} size={14} />
      Export
    </Button>
  );
}
