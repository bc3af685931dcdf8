import type { TeamMember } from "@/contract/team";
import { fetchDaysOfMembers } from "@/ui/data/attendance";
import { fullName } from "@/ui/kit/text";
import { exportXlsx } from "@/ui/records/exports";
import { createExportTable, toStatusByDay } from "./statusByDay";

interface GridFile {
  sheetName: string;
  fileName: string;
  title?: string;
}

/** Saves the grid as an Excel file. Rows that the screen hasn't loaded yet are loaded first. */
export async function exportAttendanceGrid(
  members: readonly TeamMember[],
  days: readonly string[],
  file: GridFile,
): Promise<boolean> {
  const ids = members.map(({ id }) => id);
  const attendanceByMember = await fetchDaysOfMembers(ids, { from: days[0], to: days[days.length - 1] });
  const rows = members.map((member, index) => ({
    name: fullName(member),
    statusByDay: toStatusByDay(attendanceByMember[index]),
  }));
  return exportXlsx({ table: createExportTable(rows, days), ...file });
}
