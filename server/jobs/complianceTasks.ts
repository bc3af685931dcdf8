import { setImmediate } from "node:timers/promises";
import { listDisabledModules } from "@server/api/rights";
import { addTasksDueThisMonth, notifyAssignees, taskMemberIds } from "@server/business/tasks";
import { getSetting } from "@server/store/settings";
import type { TaskRecord } from "@server/store/tables/tasks";
import { isLatePeriod, periodTaskKey } from "@/rules/services/schedule";
import type { DailyJob } from "./dailyJobs";

/** Creates the tasks that active clients' services need this month, if the firm's settings allow it. */
export const complianceTasks: DailyJob = {
  startTime: "06:00",
  run: async ({ clock, live }, firm) => {
    // If the module is switched on again this month, the next run still creates all tasks of the month.
    if (listDisabledModules(firm).has("task") || !getSetting(firm, "compliance_auto_tasks").enabled) return;
    const today = clock.today();
    const createdTasks: TaskRecord[] = [];
    for (const { id: clientId, status } of firm.list("clients")) {
      if (status !== "Active") continue;
      // Also contains deleted tasks, because these must not be created again.
      const existingTasks = firm.detailsByIdWhere(
        "tasks",
        { clientId },
        "clientId",
        "serviceId",
        "periodKey",
      );
      createdTasks.push(
        ...addTasksDueThisMonth(
          firm,
          clientId,
          today,
          new Set([...existingTasks.values()].map(periodTaskKey)),
        ),
      );
      // With thousands of clients, this job takes long. Requests must be answered in between.
      await setImmediate();
    }
    // Nobody needs a notification about work that was due in an earlier month.
    const currentTasks = createdTasks.filter((task) => !isLatePeriod(task, today));
    notifyAssignees(
      live,
      firm,
      currentTasks.map((task) => ({ task, to: taskMemberIds(task) })),
    );
  },
};
