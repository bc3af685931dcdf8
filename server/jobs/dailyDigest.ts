import { sendDigests } from "@server/business/digest";
import { modulesOff } from "@server/door/rights";
import { settingOf } from "@server/store/settings";
import type { DailyJob } from "./daily";

/** Follows the tasks that are made in the morning: they may be due the same day. */
export const dailyDigest: DailyJob = {
  at: "06:00",
  onceAs: "digest",
  run: (desk, firm) => {
    if (modulesOff(firm).has("task")) return;
    if (settingOf(firm, "notification_chat").dailyDigestToUser) sendDigests(desk, firm);
  },
};
