import { formatRupees } from "@server/business/rupees";
import { serviceRecurrence } from "@server/business/tasks";
import type { UnrestrictedFirm } from "@server/store/firm";
import type { PendingAgentMail } from "@server/store/tables/agents";
import type { TaskRecord } from "@server/store/tables/tasks";
import type { AgentMessageToken } from "@/contract/constants/agents";
import { toIndianTime } from "@/rules/calendar/indianTime";
import { findPeriod } from "@/rules/services/schedule";
import { shortTaskId } from "@/rules/tasks/taskRow";
import { formatHrsMins, logDurationMinutes } from "@/rules/timesheet/loggedTime";
import type { WatchedRecord } from "./watchedRecords";

const dateFormat = new Intl.DateTimeFormat("en-IN", {
  day: "2-digit",
  month: "short",
  year: "numeric",
  timeZone: "UTC",
});
/** Returns "05 Apr 2026" for "2026-04-05". */
const formatDate = (date: string | undefined) => date && dateFormat.format(new Date(date));

const joinUnique = (texts: readonly (string | null | undefined)[]) =>
  [...new Set(texts.filter(Boolean))].join(", ");

const sum = (numbers: readonly number[]) => numbers.reduce((total, number) => total + number, 0);

/** The label of a task's period: "Apr 2026". */
function findPeriodLabel(
  firm: UnrestrictedFirm,
  { clientId, serviceId, periodKey }: TaskRecord,
): string | undefined {
  const service = serviceId && firm.getIncludingDeleted("services", serviceId);
  if (!periodKey || !service) return periodKey;
  const enrollment = firm.find("clientServiceEnrollments", { clientId, serviceId });
  return findPeriod(serviceRecurrence(service, enrollment), periodKey)?.periodLabel ?? periodKey;
}

/** The time logged for a task, and its price at the staff members' billing rates. */
function summarizeLoggedTime(firm: UnrestrictedFirm, taskId: string) {
  const logs = firm.list("timesheet", { taskId });
  if (logs.length === 0) return undefined;
  const hourlyRate = (userId: string) =>
    Number(firm.getIncludingDeleted("staff", userId)?.employee?.profile.billingRatePerHour ?? 0);
  const amount = sum(logs.map((log) => (logDurationMinutes(log) / 60) * hourlyRate(log.userId)));
  return {
    hours: formatHrsMins(sum(logs.map(logDurationMinutes))),
    amount: amount && formatRupees(amount),
  };
}

function summarizeExpenses(firm: UnrestrictedFirm, taskId: string) {
  const expenses = firm.list("taskExpenses", { taskId }).filter(({ status }) => status !== "Rejected");
  const payers = expenses.map(({ employeeId, incurredBy }) =>
    employeeId ? firm.nameOf("staff", employeeId) : incurredBy,
  );
  return {
    particulars: joinUnique(expenses.map(({ particulars }) => particulars)),
    types: joinUnique(expenses.map(({ transactionType }) => transactionType)),
    payers: joinUnique(payers),
    dates: joinUnique(expenses.map(({ expenseDate }) => formatDate(expenseDate))),
    total: expenses.length > 0 ? formatRupees(sum(expenses.map(({ amount }) => amount))) : undefined,
  };
}

/**
 * Returns a function that gives the value of a placeholder in an agent's message, or an empty text if there is none.
 * Values are only looked up for placeholders that the message contains.
 */
export function createPlaceholderResolver(
  firm: UnrestrictedFirm,
  {
    firmName,
    savedById,
    record,
    pendingMail,
  }: { firmName: string; savedById: string; record: WatchedRecord; pendingMail: PendingAgentMail },
): (token: string, recipientName: string) => string {
  const { task, clientId } = record;
  const joinStaffField = (ids: readonly string[], field: "displayName" | "email" | "mobile") =>
    joinUnique(ids.map((id) => firm.getIncludingDeleted("staff", id)?.[field]));
  const taskId = () => task && shortTaskId(task.id);
  const recordName = () => record.name;
  const status = () => record.status;
  const reviewer = () => joinStaffField(record.reviewerIds, "displayName");
  const actor = () => pendingMail.actorId && firm.nameOf("staff", pendingMail.actorId);
  const startDate = () => formatDate(task?.startDate);
  const dueDate = () => formatDate(record.dueDate);
  const hours = () => task && summarizeLoggedTime(firm, task.id)?.hours;
  const period = () => task && findPeriodLabel(firm, task);
  const expenses = () => task && summarizeExpenses(firm, task.id);
  const primaryContact = () => {
    const contact = firm.list("clientContacts", { clientId }).find(({ isPrimary }) => isPrimary);
    return contact
      ? firm.nameOf("clientContacts", contact.id)
      : firm.getIncludingDeleted("clients", clientId)?.contactName;
  };
  /**
   * Users can already insert placeholders for a task's priority, description, sub-status and sub-tasks, but tasks don't
   * have these fields yet.
   */
  const noValue = () => undefined;

  const values: Record<
    Exclude<AgentMessageToken, "recipient_name">,
    () => string | number | null | undefined
  > = {
    task_id: taskId,
    task_name: recordName,
    task_title: recordName,
    assignee_name: () => joinStaffField(record.assigneeIds, "displayName"),
    assignee_email: () => joinStaffField(record.assigneeIds, "email"),
    assignee_phone: () => joinStaffField(record.assigneeIds, "mobile"),
    reviewer,
    reviewer_name: reviewer,
    reviewer_email: () => joinStaffField(record.reviewerIds, "email"),
    client_name: () => firm.nameOf("clients", clientId),
    primary_contact_name: primaryContact,
    service_name: () => task?.serviceId && firm.nameOf("services", task.serviceId),
    status,
    task_status: status,
    priority: noValue,
    task_priority: noValue,
    description: noValue,
    sub_status: noValue,
    task_sub_status: noValue,
    sub_task: noValue,
    subtask_name: noValue,
    subtask_status: noValue,
    sender_name: actor,
    commented_by: actor,
    comment: () =>
      pendingMail.commentId && firm.getIncludingDeleted("taskComments", pendingMail.commentId)?.body,
    total_hours: hours,
    total_time: hours,
    timesheet_amount: () => task && summarizeLoggedTime(firm, task.id)?.amount,
    particulars: () => expenses()?.particulars,
    transaction_type: () => expenses()?.types,
    paid_by: () => expenses()?.payers,
    expense_date: () => expenses()?.dates,
    total_expense: () => expenses()?.total,
    created_by: () => record.creatorId && firm.nameOf("staff", record.creatorId),
    creation_date: () => formatDate(toIndianTime(record.createdAt).day),
    start_date: startDate,
    task_start_date: startDate,
    due_date: dueDate,
    task_due_date: dueDate,
    your_name: () => firm.nameOf("staff", savedById),
    firm_name: () => firmName,
    your_firm_name: () => firmName,
    file_name: () =>
      task &&
      joinUnique(firm.list("taskAttachments", { taskId: task.id }).map(({ originalName }) => originalName)),
    compliance_period: period,
    filing_period: period,
    filed_date: () => formatDate(task?.filedDate),
    filing_reference_no: () => task?.filingNo,
  };
  const valuesByToken = new Map(Object.entries(values));
  return (token, recipientName) =>
    token === "recipient_name" ? recipientName : String(valuesByToken.get(token)?.() || "");
}
