import { addPeriodTask, addTask, clientPeople, moveTask } from "@server/business/tasks";
import type { TaskRecord } from "@server/store/tables/tasks";
import type { TaskStatus } from "@/contract/choices/tasks";
import { financialYearOf } from "@/rules/calendar/financialYear";
import { generateSchedule } from "@/rules/services/schedule";
import type { Demo } from "./demoFirm";
import { OWNER } from "./staff";

const DAY_MS = 24 * 60 * 60 * 1000;
/** Since when the firm has kept its tasks here. */
export const DAYS_OF_TASKS = 100;

/** Yearly work has no days of its own: the law names its last one, in the year after the financial year. */
const LAST_DAYS: Record<string, string> = {
  "Income Tax Return – Individual": "07-31",
  "Statutory Audit": "09-30",
  "Tax Audit (3CD)": "09-30",
  "AOC-4 Financial Statements": "10-30",
  "Income Tax Return – Company": "10-31",
  "MGT-7 Annual Return": "11-29",
};

/** Who learns from whom, and does part of the work. */
const TRAINEES: Record<string, string> = {
  "Tanvi Menon": "Arjun Nair",
  "Ananya Prabhu": "Pooja Shetty",
  "Sameer Dutta": "Divya Reddy",
};
const MANAGER = "Nisha Kulkarni";

const ONE_TIME = [
  "Reply to the notice under section 143(2)",
  "GST registration of the new godown",
  "Letter of undertaking for exports",
  "Net worth certificate for a visa",
  "Project report for a term loan",
  "Rectification of last year's return",
  "Change of the registered office",
  "Appointment of a director",
  "Answers to the GST auditor's questions",
  "Refund of accumulated input credit",
  "Form 15CB for a remittance",
  "Stock statement for the bank",
  "Capital gains on the sale of a flat",
  "Renewal of the trade licence",
  "Opening balances of the new books",
  "Correction of a TDS default",
  "Enrolment for professional tax",
  "Valuation of shares",
  "Bank confirmations for the audit",
  "Update of the Udyam registration",
  "Salary structure of three new hires",
  "Partnership deed after a retirement",
  "Reconciliation of Form 26AS",
  "Provisional accounts for the lender",
];

/** What has become of work that is due in so many days. Numbers mix it, so that each start shows the same. */
function statusOf(daysLeft: number, number: number): TaskStatus {
  if (daysLeft > 25) return number % 5 === 0 ? "In Progress" : "Pending";
  if (daysLeft < -3) {
    if (number % 31 === 0) return "Cancelled";
    if (number % 19 === 0) return "On Hold";
    return number % 23 === 0 ? "In Progress" : "Completed";
  }
  const open = [
    "In Progress",
    "Pending",
    "Sent for Review",
    "In Progress",
    "Pending",
    "Return for Correction",
  ];
  return (number % 3 === 0 ? "Completed" : open[number % open.length]) as TaskStatus;
}

/** What is done has been filed, later billed, and in the end paid. */
function marksOf(
  status: TaskStatus,
  daysLeft: number,
  number: number,
  isFiling: boolean,
): Partial<TaskRecord> {
  if (status !== "Completed") return {};
  const isOld = daysLeft < -20 && number % 13 > 0;
  return {
    billingStatus: isOld ? "Billed" : "Not Billed",
    paymentStatus: daysLeft < -45 || number % 13 === 0 ? "Paid" : "Not Paid",
    ...(isFiling
      ? { filingStatus: "Filed", filingNo: `AA${2_700_000_000 + number * 7919}` }
      : { filingStatus: "Not Applicable" }),
  };
}

/** The work of the last months, most of it done, and that of this month in all its states. */
export function fillTasks(demo: Demo): void {
  const { records, day, at, as, member } = demo;
  const today = day(0);
  const daysTo = (date: string) => Math.round((Date.parse(date) - Date.parse(today)) / DAY_MS);
  const staff = records.names("staff");
  const clients = records.list("clients").filter(({ status }) => status === "Active");
  let number = 0;

  /** Gives a task its further people, and brings it to where it is by now. */
  const bring = (added: TaskRecord, isFiling: boolean) => {
    const first = staff.get(added.assigneeIds[0]);
    const trainee = number % 3 === 0 && first && TRAINEES[first];
    const reviewer = member(number % 5 === 0 ? OWNER.name : MANAGER);
    const task = records.write("tasks", {
      ...added,
      assigneeIds: [...added.assigneeIds, ...(trainee ? [member(trainee).id] : [])],
      reviewerIds: first && added.reviewerIds.length === 0 ? [reviewer.id] : added.reviewerIds,
    });
    const daysLeft = daysTo(task.targetDate ?? task.startDate);
    const status = statusOf(daysLeft, number);
    if (status === "Pending") return;
    // Now and then something is late.
    const movedOn = Math.min(-1, number % 7 === 0 ? daysLeft + 2 : daysLeft - (number % 4));
    const marks = marksOf(status, daysLeft, number, isFiling);
    const time = `1${number % 8}:${10 + ((number * 7) % 50)}`;
    moveTask(as(first ?? MANAGER, at(movedOn, time)), task, status, {
      ...marks,
      ...(marks.filingStatus === "Filed" && { filedDate: day(movedOn) }),
    });
  };

  for (const [index, name] of ONE_TIME.entries()) {
    number += 1;
    const begins = index * 4 - 75;
    const clientId = clients[(index * 37) % clients.length].id;
    const task = addTask(as(MANAGER, at(Math.min(begins, -1), "10:05")), {
      clientId,
      name,
      startDate: day(begins),
      targetDate: day(begins + 6 + (index % 9)),
      // Some work still waits for whoever has time.
      assigneeIds: index % 8 === 7 ? [] : clientPeople(records, clientId, "Assignee"),
      reviewerIds: clientPeople(records, clientId, "Auditor"),
    });
    bring(task, false);
  }

  const services = records.list("services");
  const taken = clients.flatMap(({ id: clientId }) => {
    const enrollments = records.list("clientServiceEnrollments", { clientId });
    return services.flatMap((service) => {
      const enrollment = enrollments.find(({ serviceId }) => serviceId === service.id);
      return enrollment ? [{ ...service, ...enrollment, service }] : [];
    });
  });
  for (const { clientId, service, activeFrom = "", ...terms } of taken) {
    // For whoever came this month, nothing is begun yet.
    if (activeFrom.slice(0, 7) === today.slice(0, 7)) continue;
    const daysBack = service.frequency === "Yearly" ? 365 : DAYS_OF_TASKS;
    const periods = [`${financialYearOf(today) - 1}-04-01`, today]
      .flatMap((date) => generateSchedule(terms, date))
      .filter(
        ({ startDate }) => startDate >= activeFrom && startDate <= today && daysTo(startDate) > -daysBack,
      );
    for (const { key: periodKey, startDate } of periods) {
      number += 1;
      // Some of this month's work is still to be begun.
      if (startDate.slice(0, 7) === today.slice(0, 7) && number % 6 === 0) continue;
      const creator = as(MANAGER, at(Math.min(daysTo(startDate), -1), "09:40"));
      const task = addPeriodTask(creator, { clientId, serviceId: service.id, periodKey });
      const lastDay = LAST_DAYS[service.name];
      const targetDate = lastDay ? `${startDate.slice(0, 4)}-${lastDay}` : task.targetDate;
      bring({ ...task, targetDate }, service.category !== "Others");
    }
  }
}
