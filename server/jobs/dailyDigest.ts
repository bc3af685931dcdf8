import { listDisabledModules } from "@server/api/rights";
import { sendTaskDigests } from "@server/business/digest";
import { getSetting } from "@server/store/settings";
import type { DailyJob } from "./daily";

/** Follows the tasks that are made in the morning: they may be due the same day. */
export const dailyDigest: DailyJob = {
  at: "06:00",
  onceAs: "digest",
  run: (context, firm) => {
    if (listDisabledModules(firm).has("task")) return;
    if (getSetting(firm, "notification_chat").dailyDigestToUser) sendTaskDigests(context, firm);
  },
};
