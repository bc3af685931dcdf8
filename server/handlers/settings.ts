import { randomUUID } from "node:crypto";
import { defineHandlers, type StaffRequest } from "@server/api/defineHandlers";
import { getGrantedScope } from "@server/api/rights";
import { dayAfter } from "@server/store/clock";
import { checkEditConflict } from "@server/store/editConflicts";
import { Refusal } from "@server/store/refusal";
import { checkSetting, keepValidSettingParts, settingLabel } from "@server/store/settings";
import type { SettingRecord } from "@server/store/tables/settings";
import { setSettingInputSchema, settingSchemas, type settingsOperations } from "@/contract/settings";

export const settings = defineHandlers<typeof settingsOperations>({
  "settings.list": {
    right: "anyStaff",
    run: ({ firm, caller }) => {
      const stored = firm.list("settings");
      const firmSettings = stored.filter(({ userId }) => userId === null);
      // A user's own value replaces the firm's, but not for the keys in `settingSchemas`: they apply to the whole firm.
      const ownSettings = stored.filter(
        ({ userId, key }) => userId === caller.id && !settingSchemas.has(key),
      );
      return Object.fromEntries(
        [...firmSettings, ...ownSettings].map(({ key, value }) => [key, keepValidSettingParts(key, value)]),
      );
    },
  },
  "settings.set": {
    // Users need no right for their own settings. The right for the firm's settings is checked below.
    right: "anyStaff",
    run: (request, { key, scope, value = null, madeOf }) => {
      const { firm, caller, clock } = request;
      if (scope === "tenant") checkSettingsRight(request);
      const userId = scope === "user" ? caller.id : null;
      const stored = firm.list("settings", { key }).find((setting) => setting.userId === userId);
      checkEditConflict(setSettingInputSchema, madeOf, { value: keepValidSettingParts(key, stored?.value) });
      checkSetting(key, value);
      if (scope === "user") {
        firm.unrestricted.write("settings", { id: stored?.id ?? randomUUID(), key, userId, value });
        return {};
      }
      const logDetails = {
        happened: "updated",
        summary: `changed the firm's setting "${settingLabel(key)}"`,
      };
      const changes =
        key === "weekly_off_days" ? { value, earlier: addEarlierValue(clock, stored) } : { value };
      if (stored) firm.edit("settings", stored.id, changes, logDetails);
      else firm.add("settings", { key, userId, ...changes }, logDetails);
      if (key === "access_controls") request.live.sendVisibilityChange(firm.id);
      return {};
    },
  },
});

/**
 * Adds the stored value to the earlier ones, with the last day on which it applied. Attendance of past days is
 * calculated with the value of that time. Further changes on the same day add nothing.
 */
function addEarlierValue({ attendanceDay }: StaffRequest["clock"], stored: SettingRecord | undefined) {
  const earlier = stored?.earlier ?? [];
  const yesterday = dayAfter(attendanceDay(), -1);
  if (earlier.at(-1)?.until === yesterday) return earlier;
  return [...earlier, { until: yesterday, value: stored?.value ?? null }];
}

function checkSettingsRight({ rights }: StaffRequest): void {
  if (!getGrantedScope(rights, "settings:manage")) {
    throw new Refusal(
      "forbidden",
      "Your role doesn't include managing settings. Ask an admin if you need it.",
    );
  }
}
