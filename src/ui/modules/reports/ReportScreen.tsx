import type { ReactNode } from "react";
import type { RenderedReport } from "./createTableReport";
import { ExportCsvButton } from "./ExportCsvButton";
import { ReportShell } from "./ReportShell";

interface ReportScreenProps {
  report: RenderedReport;
  /** The report's filters. */
  children?: ReactNode;
}

/** Shows a report on its own screen, with its filters and an export button. */
export const ReportScreen = ({ report: { title, content, file, isLoaded }, children }: ReportScreenProps) => (
  <ReportShell
    title={title}
    actions={
      <>
        {children}
        <ExportCsvButton file={file} disabled={!isLoaded} />
      </>
    }
  >
    {content}
  </ReportShell>
);
