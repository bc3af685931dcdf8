import { callApi } from "./api/callApi";
import { sendId, useApiMutation } from "./api/useApiMutation";
import { type DateRange, useDateRangeQuery } from "./api/useDateRangeQuery";
import { useListByMember } from "./api/useListByMember";
import { useQueryById } from "./api/useQueryById";

interface MemberDays {
  id?: string;
  from: string;
  to: string;
}

export const timesheetHttpSource = {
  list: async (query: MemberDays) => (await callApi("timesheet.list", query)).items,
  listOfTask: async (taskId: string) => (await callApi("timesheet.list", { taskId })).items,
  summaryByRange: async (range: DateRange) => (await callApi("timesheet.summaryByRange", range)).items,
  getActiveTimer: async (taskId: string) => (await callApi("timesheet.getActiveTimer", { taskId })).timer,
};

/** The time logged in a date range: by the user, or by another staff member if the query has an `id`. */
export const useTimesheetList = (query: MemberDays) =>
  useListByMember("timesheet", timesheetHttpSource.list, query);

/** The time logged for a task, latest first. */
export const useTaskTimesheetLogs = (taskId: string) =>
  useQueryById(["timesheet", "list", "task"], timesheetHttpSource.listOfTask, taskId);

/** The hours that each staff member has worked, by client. */
export const useTimesheetSummaryByRange = (range: DateRange) =>
  useDateRangeQuery(["timesheet", "summaryByRange"], timesheetHttpSource.summaryByRange, range);

export const useCreateTimesheetLog = () => useApiMutation("timesheet.create");
export const useUpdateTimesheetLog = () => useApiMutation("timesheet.update");
export const useDeleteTimesheetLog = () => useApiMutation("timesheet.delete", sendId);

/** The timer that runs for a task, no matter who started it, or null. */
export const useActiveTimer = (taskId: string) =>
  useQueryById(["timesheet", "activeTimer"], timesheetHttpSource.getActiveTimer, taskId);

export const useStartTimer = (taskId: string) =>
  useApiMutation("timesheet.startTimer", (send) => send({ taskId }));
/** Returns the new timesheet entries. There are none after less than a minute. */
export const useStopTimer = (taskId: string) =>
  useApiMutation("timesheet.stopTimer", async (send) => (await send({ taskId })).logs);
