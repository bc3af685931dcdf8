export const timesheetLogTypes = ["task_linked", "non_task_linked"] as const;
export type TimesheetLogType = (typeof timesheetLogTypes)[number];
