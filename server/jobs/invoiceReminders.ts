import { tellFromKavlo } from "@server/business/messages";
import { isAdminIn, maySignIn, modulesOff } from "@server/door/rights";
import { settingOf } from "@server/store/settings";
import type { DailyJob } from "./daily";

/** Reminds whoever looks after an invoice of what is to be followed up today. */
export const invoiceReminders: DailyJob = {
  at: "06:00",
  onceAs: "invoiceReminders",
  run: (desk, firm) => {
    if (modulesOff(firm).has("invoices")) return;
    if (!settingOf(firm, "notification_chat").invoiceReminderToUser) return;
    const today = desk.clock.today();
    const staff = firm.list("staff").filter(maySignIn);
    for (const { invoiceId, dueDate, completed, note } of firm.list("invoiceFollowUps")) {
      if (completed || dueDate !== today) continue;
      const { documentNumber, clientId } = firm.need("invoices", invoiceId);
      const linked = new Set(firm.list("invoiceUserLinks", { invoiceId }).map(({ userId }) => userId));
      const own = staff.filter(({ id }) => linked.has(id));
      const reminder = `Follow up on ${documentNumber} of ${firm.nameOf("clients", clientId)} today`;
      for (const { id } of own.length > 0 ? own : staff.filter(isAdminIn(firm))) {
        tellFromKavlo(desk, firm, id, { body: note ? `${reminder}: ${note}` : `${reminder}.` });
      }
    }
  },
};
