import { getFirmForMember } from "@server/api/recordAccess";
import { canSignIn, createAdminCheck, listDisabledModules } from "@server/api/rights";
import { postKavloNotice } from "@server/business/messages";
import { dayAfter, formatDay } from "@server/store/clock";
import { getSetting } from "@server/store/settings";
import type { DailyJob } from "./daily";

/** Reminds whoever looks after an invoice of what is to be followed up today, or was while the server was off. */
export const invoiceReminders: DailyJob = {
  at: "06:00",
  onceAs: "invoiceReminders",
  run: (context, firm, before) => {
    if (listDisabledModules(firm).has("invoices")) return;
    if (!getSetting(firm, "notification_chat").invoiceReminderToUser) return;
    const today = context.clock.today();
    const told = before ?? dayAfter(today, -1);
    const staff = firm.list("staff").filter(canSignIn);
    for (const { invoiceId, dueDate, completed, note } of firm.list("invoiceFollowUps")) {
      if (completed || dueDate <= told || dueDate > today) continue;
      const { documentNumber, clientId } = firm.getOrThrow("invoices", invoiceId);
      const linked = new Set(firm.list("invoiceUserLinks", { invoiceId }).map(({ userId }) => userId));
      const own = staff.filter(
        (member) =>
          linked.has(member.id) && getFirmForMember(firm, member, "invoices:view").get("invoices", invoiceId),
      );
      const when = dueDate === today ? " today" : `, due on ${formatDay(dueDate)}`;
      const reminder = `Follow up on ${documentNumber} of ${firm.nameOf("clients", clientId)}${when}`;
      for (const { id } of own.length > 0 ? own : staff.filter(createAdminCheck(firm))) {
        postKavloNotice(context, firm, id, { body: note ? `${reminder}: ${note}` : `${reminder}.` });
      }
    }
  },
};
