import { formatRupees } from "@server/business/rupees";
import { serviceRecurrence } from "@server/business/tasks";
import type { UnrestrictedFirm } from "@server/store/firm";
import type { Firing } from "@server/store/tables/agents";
import type { TaskRecord } from "@server/store/tables/tasks";
import type { AgentMessageToken } from "@/contract/constants/agents";
import { toIndianTime } from "@/rules/calendar/indianTime";
import { findPeriod } from "@/rules/services/schedule";
import { shortTaskId } from "@/rules/tasks/taskRow";
import { formatHrsMins, logDurationMinutes } from "@/rules/timesheet/loggedTime";
import type { Subject } from "./subjects";

const days = new Intl.DateTimeFormat("en-IN", {
  day: "2-digit",
  month: "short",
  year: "numeric",
  timeZone: "UTC",
});
/** "05 Apr 2026", as screens write it. */
const inWords = (day: string | undefined) => day && days.format(new Date(day));

const joined = (texts: readonly (string | null | undefined)[]) =>
  [...new Set(texts.filter(Boolean))].join(", ");

const sumOf = (numbers: readonly number[]) => numbers.reduce((sum, number) => sum + number, 0);

/** The name of a task's period: "Apr 2026". */
function periodOf(
  firm: UnrestrictedFirm,
  { clientId, serviceId, periodKey }: TaskRecord,
): string | undefined {
  const service = serviceId && firm.getIncludingDeleted("services", serviceId);
  if (!periodKey || !service) return periodKey;
  const enrollment = firm.find("clientServiceEnrollments", { clientId, serviceId });
  return findPeriod(serviceRecurrence(service, enrollment), periodKey)?.periodLabel ?? periodKey;
}

function timeOn(firm: UnrestrictedFirm, taskId: string) {
  const logs = firm.list("timesheet", { taskId });
  if (logs.length === 0) return undefined;
  const rateOf = (userId: string) =>
    Number(firm.getIncludingDeleted("staff", userId)?.employee?.profile.billingRatePerHour ?? 0);
  const amount = sumOf(logs.map((log) => (logDurationMinutes(log) / 60) * rateOf(log.userId)));
  return {
    hours: formatHrsMins(sumOf(logs.map(logDurationMinutes))),
    amount: amount && formatRupees(amount),
  };
}

function expensesOf(firm: UnrestrictedFirm, taskId: string) {
  const expenses = firm.list("taskExpenses", { taskId }).filter(({ status }) => status !== "Rejected");
  const payers = expenses.map(({ employeeId, incurredBy }) =>
    employeeId ? firm.nameOf("staff", employeeId) : incurredBy,
  );
  return {
    particulars: joined(expenses.map(({ particulars }) => particulars)),
    types: joined(expenses.map(({ transactionType }) => transactionType)),
    payers: joined(payers),
    days: joined(expenses.map(({ expenseDate }) => inWords(expenseDate))),
    total: expenses.length > 0 ? formatRupees(sumOf(expenses.map(({ amount }) => amount))) : undefined,
  };
}

/** What an agent's message can name. Each is looked up only where the message does. */
export function valuesFor(
  firm: UnrestrictedFirm,
  {
    firmName,
    writerId,
    subject,
    firing,
  }: { firmName: string; writerId: string; subject: Subject; firing: Firing },
): (token: string, recipientName: string) => string {
  const { task, clientId } = subject;
  const ofStaff = (ids: readonly string[], field: "displayName" | "email" | "mobile") =>
    joined(ids.map((id) => firm.getIncludingDeleted("staff", id)?.[field]));
  const taskId = () => task && shortTaskId(task.id);
  const subjectName = () => subject.name;
  const status = () => subject.status;
  const reviewer = () => ofStaff(subject.reviewerIds, "displayName");
  const sender = () => firing.actorId && firm.nameOf("staff", firing.actorId);
  const startDate = () => inWords(task?.startDate);
  const dueDate = () => inWords(subject.dueDate);
  const hours = () => task && timeOn(firm, task.id)?.hours;
  const period = () => task && periodOf(firm, task);
  const expenses = () => task && expensesOf(firm, task.id);
  const primaryContact = () => {
    const contact = firm.list("clientContacts", { clientId }).find(({ isPrimary }) => isPrimary);
    return contact
      ? firm.nameOf("clientContacts", contact.id)
      : firm.getIncludingDeleted("clients", clientId)?.contactName;
  };
  /** Tasks have no priority, description, sub-status or sub-tasks yet. */
  const nothing = () => undefined;

  const values: Record<
    Exclude<AgentMessageToken, "recipient_name">,
    () => string | number | null | undefined
  > = {
    task_id: taskId,
    task_name: subjectName,
    task_title: subjectName,
    assignee_name: () => ofStaff(subject.assigneeIds, "displayName"),
    assignee_email: () => ofStaff(subject.assigneeIds, "email"),
    assignee_phone: () => ofStaff(subject.assigneeIds, "mobile"),
    reviewer,
    reviewer_name: reviewer,
    reviewer_email: () => ofStaff(subject.reviewerIds, "email"),
    client_name: () => firm.nameOf("clients", clientId),
    primary_contact_name: primaryContact,
    service_name: () => task?.serviceId && firm.nameOf("services", task.serviceId),
    status,
    task_status: status,
    priority: nothing,
    task_priority: nothing,
    description: nothing,
    sub_status: nothing,
    task_sub_status: nothing,
    sub_task: nothing,
    subtask_name: nothing,
    subtask_status: nothing,
    sender_name: sender,
    commented_by: sender,
    comment: () => firing.commentId && firm.getIncludingDeleted("taskComments", firing.commentId)?.body,
    total_hours: hours,
    total_time: hours,
    timesheet_amount: () => task && timeOn(firm, task.id)?.amount,
    particulars: () => expenses()?.particulars,
    transaction_type: () => expenses()?.types,
    paid_by: () => expenses()?.payers,
    expense_date: () => expenses()?.days,
    total_expense: () => expenses()?.total,
    created_by: () => subject.creatorId && firm.nameOf("staff", subject.creatorId),
    creation_date: () => inWords(toIndianTime(subject.createdAt).day),
    start_date: startDate,
    task_start_date: startDate,
    due_date: dueDate,
    task_due_date: dueDate,
    your_name: () => firm.nameOf("staff", writerId),
    firm_name: () => firmName,
    your_firm_name: () => firmName,
    file_name: () =>
      task &&
      joined(firm.list("taskAttachments", { taskId: task.id }).map(({ originalName }) => originalName)),
    compliance_period: period,
    filing_period: period,
    filed_date: () => inWords(task?.filedDate),
    filing_reference_no: () => task?.filingNo,
  };
  const known = new Map(Object.entries(values));
  return (token, recipientName) =>
    token === "recipient_name" ? recipientName : String(known.get(token)?.() || "");
}
