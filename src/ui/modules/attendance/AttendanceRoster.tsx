import { Download, Printer, Settings2 } from "lucide-react";
import { useMemo, useState } from "react";
import { type RosterRow, searchRoster } from "@/rules/attendance/roster";
import { useAttendanceList } from "@/ui/data/attendance";
import { useAuthStore, usePermissions } from "@/ui/data/authStore";
import { Button } from "@/ui/kit/Button";
import { formatDateOnly } from "@/ui/kit/dates";
import { Input } from "@/ui/kit/fields/Input";
import { SearchField } from "@/ui/kit/fields/SearchField";
import { Icon } from "@/ui/kit/Icon";
import { IconButton } from "@/ui/kit/IconButton";
import { showComingSoonToast, useToastStore } from "@/ui/kit/overlays/toastStore";
import { SectionHeader } from "@/ui/kit/SectionHeader";
import { FullWidthTable } from "@/ui/kit/tables/FullWidthTable";
import { exportXlsx } from "@/ui/records/exports";
import { QueryState } from "@/ui/records/QueryState";
import { useSaving } from "@/ui/records/useSaving";
import { ROSTER_COLUMNS, rosterRowTexts } from "./rosterColumns";

const MIN_DATE = "1900-01-01";

/** The attendance of all staff members on one day. Printing the window prints only this table. */
export function AttendanceRoster({ today }: { today: string }) {
  const orgName = useAuthStore((store) => store.orgName);
  const canExport = usePermissions().can("attendanceLeave", "export");
  // May be incomplete or out of range. Then the table shows today's attendance.
  const [typedDate, setTypedDate] = useState("");
  const date = typedDate >= MIN_DATE && typedDate <= today ? typedDate : today;
  const [search, setSearch] = useState("");
  const query = useAttendanceList({ from: date, to: date });
  const rows = useMemo(() => searchRoster(query.data ?? [], search), [query.data, search]);
  const title = date === today ? "Today's Attendance" : `Attendance · ${formatDateOnly(date)}`;

  const exporting = useSaving(
    (exportedRows: RosterRow[]) =>
      exportXlsx({
        table: [ROSTER_COLUMNS.map(({ header }) => header), ...exportedRows.map(rosterRowTexts)],
        sheetName: title,
        fileName: `Attendance_${date}.xlsx`,
        title,
      }),
    {
      successMessage: (isSaved) => isSaved && "Attendance exported",
      errorTitle: "Could not export attendance",
    },
  );
  function exportAttendanceXlsx() {
    if (rows.length > 0) return exporting.save(rows);
    const body = "No attendance rows for this day.";
    useToastStore.getState().push({ title: "Nothing to export", body, tone: "info" });
  }

  return (
    <section data-printed>
      <SectionHeader
        className="py-5 pr-2.5 pl-5 narrow:pr-1.5 narrow:pl-4 short:py-4 print:hidden"
        title={title}
        subtitle="Who has clocked in, when, and from where"
        actions={
          <>
            <SearchField value={search} onChange={setSearch} placeholder="Search employee" />
            <div className="w-37.5">
              <Input
                type="date"
                aria-label="Date"
                max={today}
                value={typedDate || today}
                onChange={(event) => setTypedDate(event.target.value)}
                onBlur={() => setTypedDate(date === today ? "" : date)}
              />
            </div>
            <IconButton
              icon={Settings2}
              variant="secondary"
              size="icon"
              title="Attendance table settings"
              onClick={() => showComingSoonToast("Attendance table settings")}
            />
          </>
        }
      />
      <div className="mb-3 hidden print:block">
        <h1 className="font-bold text-title">Attendance Report</h1>
        <p>{[orgName, formatDateOnly(date)].filter(Boolean).join(" · ")}</p>
      </div>
      <FullWidthTable label={title} columns={ROSTER_COLUMNS} rows={rows}>
        {query.data ? null : <QueryState query={query} noun="attendance" />}
      </FullWidthTable>
      {canExport && (
        <footer className="flex justify-end gap-2 py-5 pr-2.5 pl-5 narrow:pr-1.5 narrow:pl-4 short:py-4 print:hidden">
          <Button disabled={!query.data || exporting.isSaving} onClick={exportAttendanceXlsx}>
            <Icon icon={Download} size={14} />
            Export
          </Button>
          <Button disabled={!query.data} onClick={() => window.print()}>
            <Icon icon={Printer} size={14} />
            Print report
          </Button>
        </footer>
      )}
    </section>
  );
}
