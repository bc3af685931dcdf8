import type { ReactNode } from "react";
import { ExportCsvButton } from "./ExportCsvButton";
import { ReportShell } from "./ReportShell";
import type { ShownReport } from "./report";

interface ReportScreenProps {
  report: ShownReport;
  /** What narrows it. */
  children?: ReactNode;
}

/** A report as a screen of its own. */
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
