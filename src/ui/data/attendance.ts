import { queryOptions, useQuery } from "@tanstack/react-query";
import type { PageInput } from "@/contract/registry";
import { inTurn } from "./engine/aFewAtATime";
import { callApi } from "./engine/callApi";
import { queryClient } from "./engine/queryClient";
import { useChange } from "./engine/useChange";
import { usePeopleList } from "./engine/usePeopleList";
import { type Range, useRange } from "./engine/useRange";
import { untilChanged } from "./engine/wholeList";

const attendanceHttpSource = {
  list: async (query: PageInput<"attendance.list">) => (await callApi("attendance.list", query)).items,
  summaryByRange: async (range: Range) => (await callApi("attendance.summaryByRange", range)).items,
};

/** The days of one member, or of all whom the user may see. */
export const useAttendanceList = (query: PageInput<"attendance.list">) =>
  usePeopleList("attendance", attendanceHttpSource.list, query);

/** What a grid asks for each of its members. While one scrolls, they come and go. */
const memberDaysQuery = (query: { id: string; from: string; to: string }) =>
  queryOptions({
    queryKey: ["attendance", "list", query],
    queryFn: () => inTurn(() => attendanceHttpSource.list(query)),
    staleTime: untilChanged,
  });

export const useMemberDays = (query: { id: string; from: string; to: string }) =>
  useQuery(memberDaysQuery(query));

/** The days of all these members, in their order. It fails when one of them can't be read. */
export const readDaysOf = (ids: readonly string[], days: { from: string; to: string }) =>
  Promise.all(ids.map((id) => queryClient.fetchQuery(memberDaysQuery({ id, ...days }))));

/** Each member's days and hours at work. */
export const useAttendanceSummaryByRange = (range: Range) =>
  useRange(["attendance", "summaryByRange"], attendanceHttpSource.summaryByRange, range);

export const useClockIn = () => useChange("attendance.clockIn");
export const useClockOut = () => useChange("attendance.clockOut");
