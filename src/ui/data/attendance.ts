import { queryOptions, useQuery } from "@tanstack/react-query";
import type { RendererInput } from "@/contract/registry";
import { callApi } from "./api/callApi";
import { limitConcurrency } from "./api/forEachConcurrently";
import { staleTimeOfLiveData } from "./api/fullListQuery";
import { queryClient } from "./api/queryClient";
import { useApiMutation } from "./api/useApiMutation";
import { type DateRange, useDateRangeQuery } from "./api/useDateRangeQuery";
import { useListByMember } from "./api/useListByMember";

const attendanceHttpSource = {
  list: async (query: RendererInput<"attendance.list">) => (await callApi("attendance.list", query)).items,
  summaryByRange: async (range: DateRange) => (await callApi("attendance.summaryByRange", range)).items,
};

/** The attendance of one staff member, or of all whom the user may see. */
export const useAttendanceList = (query: RendererInput<"attendance.list">) =>
  useListByMember("attendance", attendanceHttpSource.list, query);

/** For grids that load each visible row separately. Scrolling starts many of these loads. */
const memberDaysQuery = (query: { id: string; from: string; to: string }) =>
  queryOptions({
    queryKey: ["attendance", "list", query],
    queryFn: () => limitConcurrency(() => attendanceHttpSource.list(query)),
    staleTime: staleTimeOfLiveData,
  });

export const useMemberDays = (query: { id: string; from: string; to: string }) =>
  useQuery(memberDaysQuery(query));

/** Returns one list of days for each staff member, in the order of `ids`. Fails if one of them can't be loaded. */
export const fetchDaysOfMembers = (ids: readonly string[], days: { from: string; to: string }) =>
  Promise.all(ids.map((id) => queryClient.fetchQuery(memberDaysQuery({ id, ...days }))));

/** The days and hours that each staff member has worked. */
export const useAttendanceSummaryByRange = (range: DateRange) =>
  useDateRangeQuery(["attendance", "summaryByRange"], attendanceHttpSource.summaryByRange, range);

export const useClockIn = () => useApiMutation("attendance.clockIn");
export const useClockOut = () => useApiMutation("attendance.clockOut");
