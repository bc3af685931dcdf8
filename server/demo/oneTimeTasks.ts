import { dayAfter } from "@server/store/clock";
import type { TaskStatus } from "@/contract/constants/tasks";
import type { Business } from "./businesses";
import type { DemoFirm } from "./demoFirm";
import { timestampOnDay, toWorkingDay } from "./holidays";
import { OWNER } from "./staff";
import { type ActiveClient, type AddDemoTask, MANAGER, TASK_HISTORY_DAYS } from "./tasks";

type EntityKey = Business["entityKey"];
/** The last items are the types of clients that need such a task. */
type OneTimeTask = [name: string, fee: number, ...entityKeys: EntityKey[]];

/** The keys are the groups of staff members who do these tasks. */
export const ONE_TIME_TASKS = {
  partner: [
    ["Reply to the notice under section 143(2)", 18_000, "C", "D", "L", "P", "S"],
    ["Hearing on last year's assessment", 25_000, "C", "D", "L", "P"],
    ["Valuation of shares", 35_000, "C"],
    ["Terms of the new term loan", 20_000, "C", "D", "L", "P"],
    ["Succession in the family business", 30_000, "P", "S", "H"],
    ["Opinion on the sale of a plot", 15_000, "I", "H", "T"],
    ["Questions of the bank's auditor", 12_000, "C", "D"],
    ["Partnership deed after a retirement", 15_000, "P"],
    ["Admission of a new partner", 15_000, "L", "P"],
  ],
  senior: [
    ["GST registration of the new godown", 4_500, "C", "D", "L", "P", "S"],
    ["Appointment of a director", 5_000, "C", "D"],
    ["Letter of undertaking for exports", 3_000, "C", "D", "L"],
    ["Refund of accumulated input credit", 15_000, "C", "D", "L", "P"],
    ["Form 15CB for a remittance", 5_000, "C", "D", "L", "I"],
    ["Net worth certificate for a visa", 4_000, "I"],
    ["Capital gains on the sale of a flat", 9_000, "I", "H"],
    ["Change of the registered office", 7_500, "C", "D", "L"],
    ["Project report for a term loan", 20_000, "C", "D", "L", "P"],
    ["Provisional accounts for the lender", 8_000, "S"],
    ["Approval of donations under section 80G", 12_000, "T"],
    ["Salary structure of three new hires", 6_000, "C", "D", "L"],
    ["Answers to the GST auditor's questions", 12_000, "C", "D", "L", "P"],
  ],
  trainee: [
    ["Reconciliation of Form 26AS", 1_800, "C", "D", "L", "P", "S", "I", "H", "T"],
    ["Update of the Udyam registration", 1_500, "C", "L", "P", "S"],
    ["Stock statement for the bank", 3_000, "C", "D", "L", "P", "S"],
    ["Bank confirmations for the audit", 2_500, "C", "D"],
    ["Opening balances of the new books", 4_000, "S"],
    ["Correction of a TDS default", 2_500, "C", "D"],
    ["Matching of purchases with GSTR-2B", 3_000, "C", "D", "L", "P", "S"],
    ["List of fixed assets with their places", 3_500, "C", "D", "T"],
  ],
} satisfies Record<string, OneTimeTask[]>;

const FEE_BY_TASK = new Map<string, number>(
  Object.values(ONE_TIME_TASKS).flatMap((jobs) => jobs.map(([name, fee]) => [name, fee] as const)),
);
export const oneTimeTaskFee = (name: string): number | undefined => FEE_BY_TASK.get(name);

/** Each staff member has an open task for each of these days, counted from today. */
const OPEN_TASK_DUE_DAYS = [1, 3, 6, 9, 12, 15, 18];
const COMPLETED_TASK_INTERVAL_DAYS = 17;

/** Creates one-time tasks for each staff member: completed ones in regular intervals, and seven open ones. */
export function addOneTimeTasks(
  { records, dayFromToday, getStaffMember }: DemoFirm,
  clients: readonly ActiveClient[],
  addDemoTask: AddDemoTask,
): void {
  const services = new Map(records.list("services").map(({ name, id }) => [name, id]));
  const managerId = getStaffMember(MANAGER).id;
  // The manager gets the same kind of tasks as the partners.
  const leaderNames = new Set([OWNER.name, "Farhan Qureshi", MANAGER]);
  const usedCombinations = new Set<string>();
  let taskNumber = 0;

  /**
   * Finds a task that suits a client and that the client hasn't had yet. The client must exist before the start date.
   */
  function findClientAndTask(tasks: readonly OneTimeTask[], startDate: string) {
    for (let taskIndex = taskNumber; taskIndex < taskNumber + tasks.length; taskIndex++) {
      const [name, , ...entityKeys] = tasks[taskIndex % tasks.length];
      for (let clientOffset = 0; clientOffset < clients.length; clientOffset++) {
        const { client, business } = clients[(taskNumber * 37 + clientOffset) % clients.length];
        const key = `${client.id} ${name}`;
        if (
          usedCombinations.has(key) ||
          !entityKeys.includes(business.entityKey) ||
          client.createdAt.slice(0, 10) >= startDate
        )
          continue;
        usedCombinations.add(key);
        return { clientId: client.id, name };
      }
    }
  }

  const addTask = (
    group: keyof typeof ONE_TIME_TASKS,
    dueInDays: number,
    assigneeIds: string[],
    openStatus?: TaskStatus,
  ) => {
    taskNumber += 1;
    const isOpen = dueInDays > 0;
    const targetDate = toWorkingDay(dayFromToday(dueInDays), isOpen ? 1 : -1);
    const startDate = toWorkingDay(dayAfter(targetDate, -7 - (taskNumber % 6)), -1);
    const clientAndTask = findClientAndTask(ONE_TIME_TASKS[group], startDate);
    if (!clientAndTask) return;
    const service = group === "partner" ? "Consultation" : "Certificates and Registrations";
    const reviewerIds = group === "partner" ? [] : [managerId];
    const taskFields = {
      ...clientAndTask,
      serviceId: services.get(service),
      startDate,
      targetDate,
      assigneeIds,
      reviewerIds,
    };
    addDemoTask(
      { ...taskFields, filingStatus: "Not Applicable" },
      {
        createdAt: timestampOnDay(toWorkingDay([startDate, dayFromToday(-1)].sort()[0], -1), "09:05"),
        closedOn: isOpen ? targetDate : toWorkingDay(dayAfter(targetDate, -(taskNumber % 4)), -1),
        // A few tasks are cancelled.
        finalFields: taskNumber % 31 === 0 ? { status: "Cancelled" } : {},
        openStatus,
      },
    );
  };

  for (const [staffIndex, { id, displayName, employee }] of records.list("staff").entries()) {
    const isTrainee = employee?.designation === "Articleship Trainee";
    const group = leaderNames.has(displayName) ? "partner" : isTrainee ? "trainee" : "senior";
    for (const [index, dueInDays] of OPEN_TASK_DUE_DAYS.entries()) {
      const isWaiting = index === 2 && staffIndex % 4 === 0;
      addTask(
        group,
        dueInDays + (staffIndex % 3),
        [id],
        index === 0 ? "In Progress" : isWaiting ? "On Hold" : undefined,
      );
    }
    for (
      let daysAgo = COMPLETED_TASK_INTERVAL_DAYS;
      daysAgo < TASK_HISTORY_DAYS;
      daysAgo += COMPLETED_TASK_INTERVAL_DAYS
    )
      addTask(group, staffIndex - daysAgo, [id]);
  }
  // These tasks aren't assigned yet.
  for (const dueInDays of [4, 8, 14]) addTask("senior", dueInDays, [], "Pending");
}
