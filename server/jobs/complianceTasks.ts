import { setImmediate } from "node:timers/promises";
import { listDisabledModules } from "@server/api/rights";
import { addTasksDueThisMonth, notifyAssignees, taskMemberIds } from "@server/business/tasks";
import { getSetting } from "@server/store/settings";
import type { TaskRecord } from "@server/store/tables/tasks";
import { isLatePeriod, periodOf } from "@/rules/services/schedule";
import type { DailyJob } from "./daily";

/** Adds each month's tasks for what the clients take, in firms that want it. */
export const complianceTasks: DailyJob = {
  at: "06:00",
  run: async ({ clock, live }, firm) => {
    // Back within the month, the module finds all of that month's tasks the next morning.
    if (listDisabledModules(firm).has("task") || !getSetting(firm, "compliance_auto_tasks").enabled) return;
    const today = clock.today();
    const created: TaskRecord[] = [];
    for (const { id: clientId, status } of firm.list("clients")) {
      if (status !== "Active") continue;
      // Deleted ones as well: whoever deleted a task doesn't want it back the next morning.
      const had = firm.detailsByIdWhere("tasks", { clientId }, "clientId", "serviceId", "periodKey");
      created.push(...addTasksDueThisMonth(firm, clientId, today, new Set([...had.values()].map(periodOf))));
      // There may be thousands of clients, and others want an answer meanwhile.
      await setImmediate();
    }
    const news = created.filter((task) => !isLatePeriod(task, today));
    notifyAssignees(
      live,
      firm,
      news.map((task) => ({ task, to: taskMemberIds(task) })),
    );
  },
};
