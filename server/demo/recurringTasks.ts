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
import { filingDateInRegister } from "./registerEntries";
import { OWNER } from "./staff";
import { type ActiveClient, type AddDemoTask, MANAGER, TASK_HISTORY_DAYS } from "./tasks";

/** From this day of a month on, the next one's tasks are there too. */
const NEXT_MONTH_SINCE = 20;

const AUDITOR = "Joseph Baptista";
const AUDIT_PARTNER = "Farhan Qureshi";
/** Who learns from whom, and does part of the work. */
const TRAINEES_BY_SUPERVISOR: Record<string, string> = {
  "Tanvi Menon": "Arjun Nair",
  "Ananya Prabhu": "Pooja Shetty",
  [AUDITOR]: "Divya Reddy",
};

const SERVICES_WITHOUT_FILING = new Set(["Bookkeeping", "Payroll Processing", "Internal Audit"]);

/** What the department answers once something is filed: each has numbers of its own. */
function createFilingFields(
  category: string,
  { gstin = "" }: Client,
  day: string,
  number: number,
): Partial<TaskRecord> {
  const [year, month, date] = [day.slice(2, 4), day.slice(5, 7), day.slice(8)];
  const running = String(1_000_003 + ((number * 7919) % 8_999_989));
  const filed = { filingStatus: "Filed", filedDate: day } as const;
  switch (category) {
    case "GST":
      return { ...filed, filingNo: `AA${gstin.slice(0, 2)}${month}${year}${running}` };
    case "MCA":
      return { ...filed, filingNo: `AB${running}` };
    case "Audit":
      return { ...filed, udinNumber: `${year}214417BM${running}K`, udinGeneratedOn: day };
    default:
      return { ...filed, filingNo: `${running}${10 + (number % 90)}${date}${month}${year}` };
  }
}

/** The returns and other work of each period. One begins after the last day of what it builds on: so they keep their order. */
export function addRecurringTasks(demo: DemoFirm, clients: readonly ActiveClient[], add: AddDemoTask): void {
  const { records, dayFromToday, getStaffMember } = demo;
  const today = dayFromToday(0);
  const lastMonth = shiftMonth(today, Number(today.slice(8)) < NEXT_MONTH_SINCE ? 0 : 1);
  // What was due in the first months belongs to the financial year before.
  const firstYear = financialYearOf(dayFromToday(-TASK_HISTORY_DAYS)) - 1;
  const years = Array.from(
    { length: financialYearOf(dayFromToday(31)) - firstYear + 1 },
    (_, index) => `${firstYear + index}-04-01`,
  );
  const services = records.list("services");
  const people = new Map(
    records.list("clientAssignees").map(({ clientId, role, userId }) => [`${clientId} ${role}`, userId]),
  );
  const [auditor, partner, manager, owner] = [AUDITOR, AUDIT_PARTNER, MANAGER, OWNER.name].map(
    (name) => getStaffMember(name).id,
  );
  const trainees = new Map(
    Object.entries(TRAINEES_BY_SUPERVISOR).map(([name, trainee]) => [
      getStaffMember(name).id,
      getStaffMember(trainee).id,
    ]),
  );
  let number = 0;

  /** Who does it, and who looks at it then. */
  function peopleFor({ name, category }: ServiceRecord, client: Client) {
    const inRole = (role: ClientAssigneeRole) => people.get(`${client.id} ${role}`);
    const isAudit = category === "Audit";
    const isAuditors = isAudit && (inRole("Auditor") === auditor || name === "Internal Audit");
    const worker = isAuditors ? auditor : (inRole("Assignee") ?? manager);
    const trainee = (isAudit || number % 3 === 0) && trainees.get(worker);
    const reviewer = isAudit ? partner : (inRole("Auditor") ?? (number % 5 === 0 ? owner : manager));
    return { assigneeIds: trainee ? [worker, trainee] : [worker], reviewerIds: [reviewer] };
  }

  for (const { client, business } of clients) {
    const enrollments = records.list("clientServiceEnrollments", { clientId: client.id });
    for (const service of services) {
      const enrollment = enrollments.find(({ serviceId }) => serviceId === service.id);
      if (!enrollment) continue;
      const terms = serviceRecurrence(service, enrollment);
      const ownDays = new Map(service.schedule?.map((own) => [own.periodKey, own]));
      const periods = years
        .flatMap((year) => generateSchedule(terms, year, ownDays))
        .filter((period) => !isBeforeEnrollment(enrollment.activeFrom, period))
        .filter(({ startDate }) => startDate.slice(0, 7) <= lastMonth);
      const isLate = LATE_TASKS[business.name]?.service === service.name;
      const late = isLate && periods.findLast(({ targetDate }) => targetDate && targetDate < today);

      for (const period of periods) {
        number += 1;
        const { key: periodKey, targetDate, endDate } = period;
        // Whoever came in the middle of it has a shorter time.
        const startDate = [period.startDate, dayAfter(client.createdAt.slice(0, 10))].sort()[1];
        const lastDay = targetDate ?? startDate;
        // Most of it is done towards the end.
        const early = number % Math.ceil((daysBetween(startDate, lastDay) + 1) * 0.6);
        const soonest = toWorkingDay(startDate);
        const doneOn =
          filingDateInRegister(business.name, service.name, lastDay.slice(0, 4)) ??
          [soonest, toWorkingDay(dayAfter(lastDay, -early), -1)].sort()[1];
        const isFiled = !SERVICES_WITHOUT_FILING.has(service.name);
        const made = toWorkingDay(`${shiftMonth(startDate, -1)}-${NEXT_MONTH_SINCE - 1}`, -1);
        add(
          {
            clientId: client.id,
            serviceId: service.id,
            periodKey,
            name: periodTaskName(service, period),
            startDate,
            targetDate: targetDate ?? undefined,
            endDate: endDate ?? undefined,
            filingStatus: isFiled ? "Not Filed" : "Not Applicable",
            ...peopleFor(service, client),
          },
          {
            createdAt: [timestampOnDay(made, "09:40"), client.createdAt].sort()[1],
            ...(period === late
              ? { status: "In Progress" }
              : {
                  doneOn,
                  ending: isFiled ? createFilingFields(service.category, client, doneOn, number) : {},
                }),
          },
        );
      }
    }
  }
}
