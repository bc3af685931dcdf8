import { periodTaskName, serviceRecurrence } from "@server/business/tasks";
import { dayAfter } from "@server/store/clock";
import type { ServiceRecord } from "@server/store/tables/services";
import type { TaskRecord } from "@server/store/tables/tasks";
import type { Client } from "@/contract/clients";
import type { ClientAssigneeRole } from "@/contract/constants/clientAssignees";
import { financialYearOf } from "@/rules/calendar/financialYear";
import { shiftMonth } from "@/rules/calendar/months";
import { daysBetween } from "@/rules/secretarial/common/dates";
import { generateSchedule, isBeforeEnrollment } from "@/rules/services/schedule";
import type { DemoFirm } from "./demoFirm";
import { timestampOnDay, toWorkingDay } from "./holidays";
import { LATE_TASKS } from "./lateTasks";
import { yearlyFilingDate } from "./registerEntries";
import { OWNER } from "./staff";
import { type ActiveClient, type AddDemoTask, MANAGER, TASK_HISTORY_DAYS } from "./tasks";

/** From this day of the month on, the tasks of the next month exist too. */
const NEXT_MONTH_CREATION_DAY = 20;

const AUDITOR = "Joseph Baptista";
const AUDIT_PARTNER = "Farhan Qureshi";
/** Trainees share some tasks of their supervisors. */
const TRAINEES_BY_SUPERVISOR: Record<string, string> = {
  "Tanvi Menon": "Arjun Nair",
  "Ananya Prabhu": "Pooja Shetty",
  [AUDITOR]: "Divya Reddy",
};

const SERVICES_WITHOUT_FILING = new Set(["Bookkeeping", "Payroll Processing", "Internal Audit"]);

/** Returns the filing number and date. Each department has its own format for the number. */
function createFilingFields(
  category: string,
  { gstin = "" }: Client,
  day: string,
  seed: number,
): Partial<TaskRecord> {
  const [year, month, date] = [day.slice(2, 4), day.slice(5, 7), day.slice(8)];
  const serialNumber = String(1_000_003 + ((seed * 7919) % 8_999_989));
  const filed = { filingStatus: "Filed", filedDate: day } as const;
  switch (category) {
    case "GST":
      return { ...filed, filingNo: `AA${gstin.slice(0, 2)}${month}${year}${serialNumber}` };
    case "MCA":
      return { ...filed, filingNo: `AB${serialNumber}` };
    case "Audit":
      return { ...filed, udinNumber: `${year}214417BM${serialNumber}K`, udinGeneratedOn: day };
    default:
      return { ...filed, filingNo: `${serialNumber}${10 + (seed % 90)}${date}${month}${year}` };
  }
}

/**
 * Creates a task for each period of the clients' services. If a return depends on another one, its start date is after
 * the due day of that one, so the order of the completed tasks is right.
 */
export function addRecurringTasks(
  demo: DemoFirm,
  clients: readonly ActiveClient[],
  addDemoTask: AddDemoTask,
): void {
  const { records, dayFromToday, getStaffMember } = demo;
  const today = dayFromToday(0);
  const lastMonth = shiftMonth(today, Number(today.slice(8)) < NEXT_MONTH_CREATION_DAY ? 0 : 1);
  // In the first months, returns of the previous financial year are due.
  const firstYear = financialYearOf(dayFromToday(-TASK_HISTORY_DAYS)) - 1;
  const years = Array.from(
    { length: financialYearOf(dayFromToday(31)) - firstYear + 1 },
    (_, index) => `${firstYear + index}-04-01`,
  );
  const services = records.list("services");
  const clientStaffIds = new Map(
    records.list("clientAssignees").map(({ clientId, role, userId }) => [`${clientId} ${role}`, userId]),
  );
  const [auditorId, partnerId, managerId, ownerId] = [AUDITOR, AUDIT_PARTNER, MANAGER, OWNER.name].map(
    (name) => getStaffMember(name).id,
  );
  const traineeIds = new Map(
    Object.entries(TRAINEES_BY_SUPERVISOR).map(([name, trainee]) => [
      getStaffMember(name).id,
      getStaffMember(trainee).id,
    ]),
  );
  let taskNumber = 0;

  function chooseAssigneesAndReviewer({ name, category }: ServiceRecord, client: Client) {
    const getStaffInRole = (role: ClientAssigneeRole) => clientStaffIds.get(`${client.id} ${role}`);
    const isAudit = category === "Audit";
    const isAuditorTask = isAudit && (getStaffInRole("Auditor") === auditorId || name === "Internal Audit");
    const assigneeId = isAuditorTask ? auditorId : (getStaffInRole("Assignee") ?? managerId);
    const traineeId = (isAudit || taskNumber % 3 === 0) && traineeIds.get(assigneeId);
    const reviewerId = isAudit
      ? partnerId
      : (getStaffInRole("Auditor") ?? (taskNumber % 5 === 0 ? ownerId : managerId));
    return { assigneeIds: traineeId ? [assigneeId, traineeId] : [assigneeId], reviewerIds: [reviewerId] };
  }

  for (const { client, business } of clients) {
    const enrollments = records.list("clientServiceEnrollments", { clientId: client.id });
    for (const service of services) {
      const enrollment = enrollments.find(({ serviceId }) => serviceId === service.id);
      if (!enrollment) continue;
      const recurrence = serviceRecurrence(service, enrollment);
      const scheduleOverrides = new Map(service.schedule?.map((override) => [override.periodKey, override]));
      const periods = years
        .flatMap((year) => generateSchedule(recurrence, year, scheduleOverrides))
        .filter((period) => !isBeforeEnrollment(enrollment.activeFrom, period))
        .filter(({ startDate }) => startDate.slice(0, 7) <= lastMonth);
      const isLate = LATE_TASKS[business.name]?.service === service.name;
      const latePeriod = isLate && periods.findLast(({ targetDate }) => targetDate && targetDate < today);

      for (const period of periods) {
        taskNumber += 1;
        const { key: periodKey, targetDate, endDate } = period;
        // For new clients, the work can't start before they were added.
        const startDate = [period.startDate, dayAfter(client.createdAt.slice(0, 10))].sort()[1];
        const dueDay = targetDate ?? startDate;
        // Tasks are completed in the last 60 % of their time.
        const daysEarly = taskNumber % Math.ceil((daysBetween(startDate, dueDay) + 1) * 0.6);
        const earliestDay = toWorkingDay(startDate);
        const closedOn =
          yearlyFilingDate(business.name, service.name, dueDay.slice(0, 4)) ??
          [earliestDay, toWorkingDay(dayAfter(dueDay, -daysEarly), -1)].sort()[1];
        const isFiled = !SERVICES_WITHOUT_FILING.has(service.name);
        const creationDay = toWorkingDay(`${shiftMonth(startDate, -1)}-${NEXT_MONTH_CREATION_DAY - 1}`, -1);
        addDemoTask(
          {
            clientId: client.id,
            serviceId: service.id,
            periodKey,
            name: periodTaskName(service, period),
            startDate,
            targetDate: targetDate ?? undefined,
            endDate: endDate ?? undefined,
            filingStatus: isFiled ? "Not Filed" : "Not Applicable",
            ...chooseAssigneesAndReviewer(service, client),
          },
          {
            createdAt: [timestampOnDay(creationDay, "09:40"), client.createdAt].sort()[1],
            ...(period === latePeriod
              ? { openStatus: "In Progress" }
              : {
                  closedOn,
                  finalFields: isFiled
                    ? createFilingFields(service.category, client, closedOn, taskNumber)
                    : {},
                }),
          },
        );
      }
    }
  }
}
