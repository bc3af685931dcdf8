import { listDisabledModules } from "@server/api/rights";
import { sendTaskDigests } from "@server/business/digest";
import { getSetting } from "@server/store/settings";
import type { DailyJob } from "./dailyJobs";

/** Sends each staff member the tasks that are due today. Runs after `complianceTasks`, which may add some. */
export const dailyDigest: DailyJob = {
  startTime: "06:00",
  completionKey: "digest",
  run: (context, firm) => {
    if (listDisabledModules(firm).has("task")) return;
    if (getSetting(firm, "notification_chat").dailyDigestToUser) sendTaskDigests(context, firm);
  },
};
