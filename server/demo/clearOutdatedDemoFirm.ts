import { type Clock, formatDay } from "@server/store/clock";
import { type FolderSettings, openDataFolder } from "@server/store/dataFolder";
import { hasUserChangesSince } from "@server/store/log";
import type { TableName } from "@server/store/tables";
import { KAVLO_SENDER } from "@/contract/constants/chat";
import { toIndianTime } from "@/rules/calendar/indianTime";
import { OWNER } from "./staff";

/**
 * Users stay signed in, because their staff records are kept. Notes and personal settings are kept because users may have
 * changed them: these changes aren't in the audit log, so `isChanged` is false.
 */
const KEPT_TABLES: readonly TableName[] = [
  "staff",
  "roles",
  "permissionOverrides",
  "settings",
  "serviceCategories",
  "clientGroupCategories",
  "passwordMasters",
  "emailAccounts",
  "notes",
  "syncFeeds",
  "syncChanges",
];

/**
 * The demo firm's data ends on the day on which it was created. If this was another day, its data is deleted here, and
 * `createDemoFirm` creates it again for today. If a user has changed the data, it is kept, and a message for the
 * terminal is returned.
 */
export function clearOutdatedDemoFirm(settings: FolderSettings, clock: Clock): string | undefined {
  const { store, close } = openDataFolder(settings);
  try {
    const [owner] = store.findInAllFirms("staff", { email: OWNER.email });
    const firm = owner && store.server.get("firms", owner.firmId);
    if (!firm) return undefined;
    const { id, registeredAt } = firm;
    const { day: creationDay } = toIndianTime(registeredAt);
    if (creationDay === clock.today()) return undefined;
    const messages = store.firm(id, { id: null, now: clock.now }).list("messages");
    const isChanged =
      hasUserChangesSince(store, id, registeredAt) ||
      messages.some(({ senderId, createdAt }) => senderId !== KAVLO_SENDER.id && createdAt > registeredAt);
    if (isChanged) {
      return `The demo firm was changed by a user, so its data still ends on ${formatDay(creationDay)}. To create it again for today, delete ${settings.dataFolder}.`;
    }
    store.runInTransaction(() => {
      store.deleteFirm(id, KEPT_TABLES);
      // Without `doneOn`, the server doesn't make up for the daily jobs of past days.
      store.server.write("firms", { ...firm, registeredAt: clock.now(), doneOn: undefined });
    });
    return undefined;
  } finally {
    close();
  }
}
