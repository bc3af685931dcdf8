import type { TeamMember } from "@/contract/team";
import { fetchDaysOfMembers } from "@/ui/data/attendance";
import { fullName } from "@/ui/kit/text";
import { exportXlsx } from "@/ui/records/exports";
import { gridTable, statusesOf } from "./gridTable";

interface GridFile {
  sheetName: string;
  fileName: string;
  title?: string;
}

/** Saves the grid with everybody's days, also of those who weren't in sight yet. */
export async function exportGrid(
  members: readonly TeamMember[],
  days: readonly string[],
  file: GridFile,
): Promise<boolean> {
  const ids = members.map(({ id }) => id);
  const read = await fetchDaysOfMembers(ids, { from: days[0], to: days[days.length - 1] });
  const rows = members.map((member, index) => ({
    name: fullName(member),
    statuses: statusesOf(read[index]),
  }));
  return exportXlsx({ table: gridTable(rows, days), ...file });
}
