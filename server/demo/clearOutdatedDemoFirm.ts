import { type Clock, formatDay } from "@server/store/clock";
import { type FolderSettings, openDataFolder } from "@server/store/dataFolder";
import { hasUserChangesSince } from "@server/store/log";
import type { TableName } from "@server/store/tables";
import { KAVLO_SENDER } from "@/contract/constants/chat";
import { inIndia } from "@/rules/calendar/indianTime";
import { OWNER } from "./staff";

/** Who was signed in stays so, and what stands in no log isn't lost. */
const KEPT: readonly TableName[] = [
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
 * Empties a demo firm that was made on another day, so that it is filled anew for today: its story ends on the day on which
 * it was made. Where somebody has worked in it, it stays, and the answer says so.
 */
export function clearOutdatedDemoFirm(settings: FolderSettings, clock: Clock): string | undefined {
  const { store, close } = openDataFolder(settings);
  try {
    const [owner] = store.findInAllFirms("staff", { email: OWNER.email });
    const firm = owner && store.server.get("firms", owner.firmId);
    if (!firm) return undefined;
    const { id, registeredAt } = firm;
    const { day } = inIndia(registeredAt);
    if (day === clock.today()) return undefined;
    const messages = store.firm(id, { id: null, now: clock.now }).list("messages");
    const isChanged =
      hasUserChangesSince(store, id, registeredAt) ||
      messages.some(({ senderId, createdAt }) => senderId !== KAVLO_SENDER.id && createdAt > registeredAt);
    if (isChanged) {
      return `The demo firm stands as on ${formatDay(day)}, since somebody has worked in it. To begin afresh, delete ${settings.dataFolder}.`;
    }
    store.runInTransaction(() => {
      store.deleteFirm(id, KEPT);
      // Nor has it missed any daily work.
      store.server.write("firms", { ...firm, registeredAt: clock.now(), doneOn: undefined });
    });
    return undefined;
  } finally {
    close();
  }
}
