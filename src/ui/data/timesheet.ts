import type { PageInput } from "@/contract/registry";
import { callApi } from "./engine/callApi";
import { useById } from "./engine/useById";
import { useChange } from "./engine/useChange";
import { usePeopleList } from "./engine/usePeopleList";

interface MemberDays {
  id?: string;
  from: string;
  to: string;
}

export const timesheetHttpSource = {
  list: async (query: MemberDays) => (await callApi("timesheet.list", query)).items,
  listOfTask: async (taskId: string) => (await callApi("timesheet.list", { taskId })).items,
  create: (input: PageInput<"timesheet.create">) => callApi("timesheet.create", input),
  update: (input: PageInput<"timesheet.update">) => callApi("timesheet.update", input),
  remove: (id: string) => callApi("timesheet.delete", { id }),
  getActiveTimer: async (taskId: string) => (await callApi("timesheet.getActiveTimer", { taskId })).timer,
};

/** What somebody logged from one day to another: the user himself, unless a member is named. */
export const useTimesheetList = (query: MemberDays) =>
  usePeopleList("timesheet", timesheetHttpSource.list, query);

/** Who worked on a task and when, the latest first. */
export const useTaskTimesheetLogs = (taskId: string) =>
  useById(["timesheet", "list", "task"], timesheetHttpSource.listOfTask, taskId);

export const useCreateTimesheetLog = () => useChange(timesheetHttpSource.create, "timesheet");
export const useUpdateTimesheetLog = () => useChange(timesheetHttpSource.update, "timesheet");
export const useDeleteTimesheetLog = () => useChange(timesheetHttpSource.remove, "timesheet");

/** The timer that runs on a task, whoever started it; else null. */
export const useActiveTimer = (taskId: string) =>
  useById(["timesheet", "activeTimer"], timesheetHttpSource.getActiveTimer, taskId);

export const useStartTimer = (taskId: string) =>
  useChange(() => callApi("timesheet.startTimer", { taskId }), "timesheet");
/** Answers what was logged, if that was a minute at least. */
export const useStopTimer = (taskId: string) =>
  useChange(async () => (await callApi("timesheet.stopTimer", { taskId })).log, "timesheet");
