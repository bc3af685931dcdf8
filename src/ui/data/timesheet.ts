import { callApi } from "./engine/callApi";
import { useById } from "./engine/useById";
import { byId, useChange } from "./engine/useChange";
import { usePeopleList } from "./engine/usePeopleList";
import { type Range, useRange } from "./engine/useRange";

interface MemberDays {
  id?: string;
  from: string;
  to: string;
}

export const timesheetHttpSource = {
  list: async (query: MemberDays) => (await callApi("timesheet.list", query)).items,
  listOfTask: async (taskId: string) => (await callApi("timesheet.list", { taskId })).items,
  summaryByRange: async (range: Range) => (await callApi("timesheet.summaryByRange", range)).items,
  getActiveTimer: async (taskId: string) => (await callApi("timesheet.getActiveTimer", { taskId })).timer,
};

/** What somebody logged from one day to another: the user himself, unless a member is named. */
export const useTimesheetList = (query: MemberDays) =>
  usePeopleList("timesheet", timesheetHttpSource.list, query);

/** Who worked on a task and when, the latest first. */
export const useTaskTimesheetLogs = (taskId: string) =>
  useById(["timesheet", "list", "task"], timesheetHttpSource.listOfTask, taskId);

/** How long each member worked, and for whom. */
export const useTimesheetSummaryByRange = (range: Range) =>
  useRange(["timesheet", "summaryByRange"], timesheetHttpSource.summaryByRange, range);

export const useCreateTimesheetLog = () => useChange("timesheet.create");
export const useUpdateTimesheetLog = () => useChange("timesheet.update");
export const useDeleteTimesheetLog = () => useChange("timesheet.delete", byId);

/** The timer that runs on a task, whoever started it; else null. */
export const useActiveTimer = (taskId: string) =>
  useById(["timesheet", "activeTimer"], timesheetHttpSource.getActiveTimer, taskId);

export const useStartTimer = (taskId: string) =>
  useChange("timesheet.startTimer", (send) => send({ taskId }));
/** Answers what was logged: nothing for less than a minute. */
export const useStopTimer = (taskId: string) =>
  useChange("timesheet.stopTimer", async (send) => (await send({ taskId })).logs);
