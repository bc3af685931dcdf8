import { useQuery } from "@tanstack/react-query";
import type { PageInput } from "@/contract/registry";
import { callApi } from "./callApi";
import { useChange } from "./useChange";
import { usePeopleList } from "./usePeopleList";

const attendanceHttpSource = {
  list: async (query: PageInput<"attendance.list">) => (await callApi("attendance.list", query)).items,
  summaryByRange: async (query: PageInput<"attendance.summaryByRange">) =>
    (await callApi("attendance.summaryByRange", query)).items,
  clockIn: (place: PageInput<"attendance.clockIn">) => callApi("attendance.clockIn", place),
  clockOut: (place: PageInput<"attendance.clockOut">) => callApi("attendance.clockOut", place),
};

/** The days of one member, or of all whom the user may see. */
export const useAttendanceList = (query: PageInput<"attendance.list">) =>
  usePeopleList(["attendance"], attendanceHttpSource.list, query);

/** Each member's days and hours at work. */
export const useAttendanceSummaryByRange = (query: PageInput<"attendance.summaryByRange">) =>
  useQuery({
    queryKey: ["attendance", "summaryByRange", query],
    queryFn: () => attendanceHttpSource.summaryByRange(query),
  });

export const useClockIn = () => useChange(attendanceHttpSource.clockIn, "attendance");
export const useClockOut = () => useChange(attendanceHttpSource.clockOut, "attendance");
