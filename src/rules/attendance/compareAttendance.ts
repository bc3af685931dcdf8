import type { AttendanceRosterRow } from "@/contract/attendance";

type Row = Pick<AttendanceRosterRow, "clockIn" | "status">;

export interface AttendanceFigure {
  value: number;
  /** The change since yesterday, in percent. */
  delta: number;
  /** The change since yesterday, in number of staff members. */
  difference: number;
}

function percentDelta(current: number, previous: number): number {
  if (previous === 0) return current === 0 ? 0 : 100;
  return ((current - previous) / previous) * 100;
}

function countAttendance(rows: readonly Row[]) {
  const presentRows = rows.filter(({ clockIn }) => clockIn);
  const late = presentRows.filter(({ status }) => status === "late").length;
  const rate = rows.length > 0 ? (presentRows.length / rows.length) * 100 : 0;
  return { total: rows.length, present: presentRows.length, rate, late, onTime: presentRows.length - late };
}

/** Returns today's figures, each with its change since yesterday. */
export function compareAttendance(today: readonly Row[], yesterday: readonly Row[]) {
  const [current, previous] = [countAttendance(today), countAttendance(yesterday)];
  const compareCount = (field: "total" | "late" | "onTime"): AttendanceFigure => ({
    value: current[field],
    delta: percentDelta(current[field], previous[field]),
    difference: current[field] - previous[field],
  });
  return {
    total: compareCount("total"),
    rate: {
      value: Math.round(current.rate),
      delta: percentDelta(current.rate, previous.rate),
      difference: current.present - previous.present,
    },
    onTime: compareCount("onTime"),
    late: compareCount("late"),
  };
}

/** Such as "+33.33%" or "-25.00%". */
export const formatDelta = (percent: number): string => `${percent >= 0 ? "+" : ""}${percent.toFixed(2)}%`;

/** Such as "+2 vs yesterday". */
export const formatDifference = (difference: number): string =>
  `${difference >= 0 ? "+" : ""}${difference} vs yesterday`;
