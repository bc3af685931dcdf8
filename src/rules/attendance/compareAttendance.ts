import type { AttendanceRosterRow } from "@/contract/attendance";

type Row = Pick<AttendanceRosterRow, "clockIn" | "status">;

export interface AttendanceFigure {
  value: number;
  /** In percent of yesterday's. */
  delta: number;
  /** By how many people it differs from yesterday. */
  difference: number;
}

function percentDelta(current: number, previous: number): number {
  if (previous === 0) return current === 0 ? 0 : 100;
  return ((current - previous) / previous) * 100;
}

function count(rows: readonly Row[]) {
  const here = rows.filter(({ clockIn }) => clockIn);
  const late = here.filter(({ status }) => status === "late").length;
  const rate = rows.length > 0 ? (here.length / rows.length) * 100 : 0;
  return { total: rows.length, here: here.length, rate, late, onTime: here.length - late };
}

/** How many there are today and how many came, beside yesterday. */
export function compareAttendance(today: readonly Row[], yesterday: readonly Row[]) {
  const [now, before] = [count(today), count(yesterday)];
  const figure = (of: "total" | "late" | "onTime"): AttendanceFigure => ({
    value: now[of],
    delta: percentDelta(now[of], before[of]),
    difference: now[of] - before[of],
  });
  return {
    total: figure("total"),
    rate: {
      value: Math.round(now.rate),
      delta: percentDelta(now.rate, before.rate),
      difference: now.here - before.here,
    },
    onTime: figure("onTime"),
    late: figure("late"),
  };
}

/** "+33.33%", "-25.00%" */
export const formatDelta = (percent: number): string => `${percent >= 0 ? "+" : ""}${percent.toFixed(2)}%`;

/** "+2 vs yesterday" */
export const formatDifference = (people: number): string => `${people >= 0 ? "+" : ""}${people} vs yesterday`;
