import { limitFirmToMember } from "@server/api/recordAccess";
import { canSignIn, createAdminCheck, listDisabledModules } from "@server/api/rights";
import { postKavloNotice } from "@server/business/messages";
import { dayAfter, formatDay } from "@server/store/clock";
import { getSetting } from "@server/store/settings";
import type { DailyJob } from "./dailyJobs";

/**
 * Sends reminders of invoices that must be followed up today, or on a day on which the server was off. The staff
 * members who are linked to an invoice and can see it receive them. If there are none, the firm's Admins do.
 */
export const invoiceReminders: DailyJob = {
  startTime: "06:00",
  completionKey: "invoiceReminders",
  run: (context, firm, lastCompletedDay) => {
    if (listDisabledModules(firm).has("invoices")) return;
    if (!getSetting(firm, "notification_chat").invoiceReminderToUser) return;
    const today = context.clock.today();
    const lastRemindedDay = lastCompletedDay ?? dayAfter(today, -1);
    const staff = firm.list("staff").filter(canSignIn);
    for (const { invoiceId, dueDate, completed, note } of firm.list("invoiceFollowUps")) {
      if (completed || dueDate <= lastRemindedDay || dueDate > today) continue;
      const { documentNumber, clientId } = firm.getOrThrow("invoices", invoiceId);
      const linkedIds = new Set(firm.list("invoiceUserLinks", { invoiceId }).map(({ userId }) => userId));
      const recipients = staff.filter(
        (member) =>
          linkedIds.has(member.id) &&
          limitFirmToMember(firm, member, "invoices:view").get("invoices", invoiceId),
      );
      const dueText = dueDate === today ? " today" : `, due on ${formatDay(dueDate)}`;
      const reminder = `Follow up on ${documentNumber} of ${firm.nameOf("clients", clientId)}${dueText}`;
      for (const { id } of recipients.length > 0 ? recipients : staff.filter(createAdminCheck(firm))) {
        postKavloNotice(context, firm, id, { body: note ? `${reminder}: ${note}` : `${reminder}.` });
      }
    }
  },
};
