import { randomUUID } from "node:crypto";
import { answers, type MemberRequest } from "@server/door/answers";
import { scopeOf } from "@server/door/rights";
import { dayAfter } from "@server/store/clock";
import { checkMadeOf } from "@server/store/madeOf";
import { Refusal } from "@server/store/refusal";
import { checkSetting, nameOfSetting, whatFits } from "@server/store/settings";
import type { SettingRecord } from "@server/store/tables/settings";
import { setSettingInputSchema, settingShapes, type settingsOperations } from "@/contract/settings";

export const settings = answers<typeof settingsOperations>({
  "settings.list": {
    right: "member",
    run: ({ firm, caller }) => {
      const stored = firm.list("settings");
      const ofFirm = stored.filter(({ userId }) => userId === null);
      // What a member settled for himself counts before what the firm did, unless it is for the firm alone to settle.
      const own = stored.filter(({ userId, key }) => userId === caller.id && !settingShapes.has(key));
      return Object.fromEntries([...ofFirm, ...own].map(({ key, value }) => [key, whatFits(key, value)]));
    },
  },
  "settings.set": {
    // One's own settings need no right. The firm's do, and that is checked below.
    right: "member",
    run: (request, { key, scope, value = null, madeOf }) => {
      const { firm, caller, clock } = request;
      if (scope === "tenant") needSettingsRight(request);
      const userId = scope === "user" ? caller.id : null;
      const stored = firm.list("settings", { key }).find((setting) => setting.userId === userId);
      checkMadeOf(setSettingInputSchema, madeOf, { value: whatFits(key, stored?.value) });
      checkSetting(key, value);
      if (scope === "user") {
        firm.whole.write("settings", { id: stored?.id ?? randomUUID(), key, userId, value });
        return {};
      }
      const told = {
        happened: "updated",
        summary: `changed the firm's setting "${nameOfSetting(key)}"`,
      };
      const changes = key === "weekly_off_days" ? { value, earlier: earlierOf(clock, stored) } : { value };
      if (stored) firm.edit("settings", stored.id, changes, told);
      else firm.add("settings", { key, userId, ...changes }, told);
      if (key === "access_controls") request.live.tellOfSight(firm.id);
      return {};
    },
  },
});

/** What held until yesterday stays known, as often as it changes today. */
function earlierOf({ attendanceDay }: MemberRequest["clock"], stored: SettingRecord | undefined) {
  const earlier = stored?.earlier ?? [];
  const yesterday = dayAfter(attendanceDay(), -1);
  if (earlier.at(-1)?.until === yesterday) return earlier;
  return [...earlier, { until: yesterday, value: stored?.value ?? null }];
}

function needSettingsRight({ rights }: MemberRequest): void {
  if (!scopeOf(rights, "settings:manage")) {
    throw new Refusal("forbidden", "Only who manages the firm's settings may change them.");
  }
}
