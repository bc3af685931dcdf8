import { dayAfter } from "@server/store/clock";
import type { TaskStatus } from "@/contract/constants/tasks";
import type { Business } from "./businesses";
import type { DemoFirm } from "./demoFirm";
import { timestampOnDay, toWorkingDay } from "./holidays";
import { OWNER } from "./staff";
import { type ActiveClient, type AddDemoTask, MANAGER, TASK_HISTORY_DAYS } from "./tasks";

type Kind = Business["entityKey"];
type OneTimeTask = [name: string, fee: number, ...asksForIt: Kind[]];

/** What clients ask for beside their returns, by who does it. Each kind of client asks for other things. */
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

const FEES = new Map<string, number>(
  Object.values(ONE_TIME_TASKS).flatMap((jobs) => jobs.map(([name, fee]) => [name, fee] as const)),
);
export const oneTimeTaskFee = (name: string): number | undefined => FEES.get(name);

/** When what is still open is due, in days from today: everybody has some of each. */
const OPEN_IN = [1, 3, 6, 9, 12, 15, 18];
const DAYS_BETWEEN = 17;

/** What everybody does beside the returns: something all the time, and seven things in the coming weeks. */
export function addOneTimeTasks(
  { records, dayFromToday, getStaffMember }: DemoFirm,
  clients: readonly ActiveClient[],
  add: AddDemoTask,
): void {
  const services = new Map(records.list("services").map(({ name, id }) => [name, id]));
  const manager = getStaffMember(MANAGER).id;
  const partners = new Set([OWNER.name, "Farhan Qureshi", MANAGER]);
  const known = new Set<string>();
  let number = 0;

  /** Somebody who came before that day and asks for such work, and hasn't yet. */
  function next(jobs: readonly OneTimeTask[], begins: string) {
    for (let turn = number; turn < number + jobs.length; turn++) {
      const [name, , ...kinds] = jobs[turn % jobs.length];
      for (let place = 0; place < clients.length; place++) {
        const { client, business } = clients[(number * 37 + place) % clients.length];
        const key = `${client.id} ${name}`;
        if (known.has(key) || !kinds.includes(business.entityKey) || client.createdAt.slice(0, 10) >= begins)
          continue;
        known.add(key);
        return { clientId: client.id, name };
      }
    }
  }

  const give = (
    group: keyof typeof ONE_TIME_TASKS,
    days: number,
    assigneeIds: string[],
    status?: TaskStatus,
  ) => {
    number += 1;
    const isOpen = days > 0;
    const targetDate = toWorkingDay(dayFromToday(days), isOpen ? 1 : -1);
    const startDate = toWorkingDay(dayAfter(targetDate, -7 - (number % 6)), -1);
    const job = next(ONE_TIME_TASKS[group], startDate);
    if (!job) return;
    const service = group === "partner" ? "Consultation" : "Certificates and Registrations";
    const reviewerIds = group === "partner" ? [] : [manager];
    const work = {
      ...job,
      serviceId: services.get(service),
      startDate,
      targetDate,
      assigneeIds,
      reviewerIds,
    };
    add(
      { ...work, filingStatus: "Not Applicable" },
      {
        createdAt: timestampOnDay(toWorkingDay([startDate, dayFromToday(-1)].sort()[0], -1), "09:05"),
        doneOn: isOpen ? targetDate : toWorkingDay(dayAfter(targetDate, -(number % 4)), -1),
        // Now and then a client changes his mind.
        ending: number % 31 === 0 ? { status: "Cancelled" } : {},
        status,
      },
    );
  };

  for (const [place, { id, displayName, employee }] of records.list("staff").entries()) {
    const isTrainee = employee?.designation === "Articleship Trainee";
    const group = partners.has(displayName) ? "partner" : isTrainee ? "trainee" : "senior";
    for (const [index, days] of OPEN_IN.entries()) {
      const isWaiting = index === 2 && place % 4 === 0;
      give(group, days + (place % 3), [id], index === 0 ? "In Progress" : isWaiting ? "On Hold" : undefined);
    }
    for (let days = DAYS_BETWEEN; days < TASK_HISTORY_DAYS; days += DAYS_BETWEEN)
      give(group, place - days, [id]);
  }
  // Some still waits for whoever has time.
  for (const days of [4, 8, 14]) give("senior", days, [], "Pending");
}
