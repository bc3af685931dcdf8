import { tellFromKavlo } from "@server/business/messages";
import { firmAs } from "@server/door/reach";
import { isAdminIn, maySignIn, modulesOff } from "@server/door/rights";
import { dayAfter, dayInWords } from "@server/store/clock";
import { settingOf } from "@server/store/settings";
import type { DailyJob } from "./daily";

/** Reminds whoever looks after an invoice of what is to be followed up today, or was while the server was off. */
export const invoiceReminders: DailyJob = {
  at: "06:00",
  onceAs: "invoiceReminders",
  run: (desk, firm, before) => {
    if (modulesOff(firm).has("invoices")) return;
    if (!settingOf(firm, "notification_chat").invoiceReminderToUser) return;
    const today = desk.clock.today();
    const told = before ?? dayAfter(today, -1);
    const staff = firm.list("staff").filter(maySignIn);
    for (const { invoiceId, dueDate, completed, note } of firm.list("invoiceFollowUps")) {
      if (completed || dueDate <= told || dueDate > today) continue;
      const { documentNumber, clientId } = firm.need("invoices", invoiceId);
      const linked = new Set(firm.list("invoiceUserLinks", { invoiceId }).map(({ userId }) => userId));
      const own = staff.filter(
        (member) => linked.has(member.id) && firmAs(firm, member, "invoices:view").get("invoices", invoiceId),
      );
      const when = dueDate === today ? " today" : `, due on ${dayInWords(dueDate)}`;
      const reminder = `Follow up on ${documentNumber} of ${firm.nameOf("clients", clientId)}${when}`;
      for (const { id } of own.length > 0 ? own : staff.filter(isAdminIn(firm))) {
        tellFromKavlo(desk, firm, id, { body: note ? `${reminder}: ${note}` : `${reminder}.` });
      }
    }
  },
};
