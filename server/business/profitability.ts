import type { MemberRequest } from "@server/door/answers";
import type { Firm } from "@server/store/firm";
import type { People } from "@server/store/sight";
import type { RecordOf } from "@server/store/tables";
import { toPaisa } from "@/contract/rupees";
import { groupedBy } from "@/rules/groupedBy";
import { inProportion, sumOf } from "@/rules/invoices/money";
import { logDurationMinutes } from "@/rules/timesheet/loggedTime";
import { describeInvoices } from "./invoices";
import { billedBetween, linesOf } from "./salesAnalytics";
import { staffEver } from "./staff";

/** An hour or an expense, at what it cost the firm. */
interface Cost {
  clientId: string | null;
  taskId: string | null;
  /** Who worked or spent. */
  userId?: string;
  amount: number;
}

/** What a client was billed for, with what it cost, or what he has cost without a bill. */
export interface Yield {
  clientId: string;
  /** The billed task. */
  taskId?: string;
  /** Whose work it was: null for a task that is nobody's, undefined for what is no work, such as a fee passed on. */
  memberId?: string | null;
  revenue: number;
  cost: number;
}

/**
 * Answers what hours and expenses have cost. Hours of others than these people cost nothing: somebody's only hour would
 * tell what he earns.
 */
function costsBy({ whole }: Firm, people: People) {
  const hourly = new Map(
    staffEver(whole, people).map(({ id, employee }) => [id, Number(employee?.profile.costPerHour ?? 0)]),
  );
  return (hours: readonly RecordOf<"timesheet">[], expenses: readonly RecordOf<"taskExpenses">[]): Cost[] => [
    ...hours.map((log) => ({
      clientId: log.clientId,
      taskId: log.taskId,
      userId: log.userId,
      amount: toPaisa((logDurationMinutes(log) / 60) * (hourly.get(log.userId) ?? 0)),
    })),
    ...expenses.flatMap(({ taskId, amount, status }) =>
      status === "Rejected" ? [] : { clientId: null, taskId, amount },
    ),
  ];
}

/** What members were or will be paid back for a client, without a task. */
const claimedBetween = ({ whole }: Firm, from: string, to: string): Cost[] =>
  whole
    .list("reimbursement", { expenseDate: [from, to] })
    .flatMap(({ clientId, userId, amount, status }) =>
      status === "rejected" ? [] : { clientId, taskId: null, userId, amount },
    );

/** All lines that bill these tasks, whenever they did, the first issued first. */
function linesBilling({ whole }: Firm, taskIds: ReadonlySet<string>, today: string) {
  const invoices = whole.list("invoices", { taskIds, documentType: "invoice" }).reverse();
  const issued = describeInvoices(whole, invoices, today).filter(({ status }) => status !== "draft");
  const inOrder = issued.sort((one, other) => one.issueDate.localeCompare(other.issueDate));
  return groupedBy(
    linesOf(inOrder).filter(({ taskId = "" }) => taskIds.has(taskId)),
    ({ taskId }) => taskId,
  );
}

/**
 * What clients brought in and cost from one day to another. The cost of a task goes with the lines that bill it, whenever
 * it arose; what no line bills costs on its day. So each hour counts once, and the months come to the year.
 */
export function yieldsBetween(
  { firm, clock, within }: MemberRequest,
  [from, to]: readonly [from: string, to: string],
): Yield[] {
  const { whole } = firm;
  const people = within();
  const costsOf = costsBy(firm, people);
  const billed = linesOf(billedBetween(firm, from, to, clock.today()));
  const spent = [
    ...costsOf(
      whole.list("timesheet", {}, [from, to]),
      whole.list("taskExpenses", { expenseDate: [from, to] }),
    ),
    ...claimedBetween(firm, from, to),
  ];
  const id = new Set([...billed, ...spent].flatMap(({ taskId }) => taskId ?? []));
  const tasks = whole.detailsOf("tasks", { id }, "clientId", "assigneeIds");
  const billing = linesBilling(firm, id, clock.today());

  const taskId = new Set(billed.flatMap((line) => line.taskId ?? []));
  const ofBilled = groupedBy(
    costsOf(whole.list("timesheet", { taskId }), whole.list("taskExpenses", { taskId })),
    (cost) => cost.taskId,
  );
  const shares = new Map(
    [...taskId].flatMap((task) => {
      const lines = billing.get(task) ?? [];
      const cost = sumOf((ofBilled.get(task) ?? []).map(({ amount }) => amount));
      const parts = inProportion(
        cost,
        lines.map(({ amount }) => amount),
      );
      return lines.map((line, index) => [line.id, parts[index]] as const);
    }),
  );

  const assigneeOf = (task: string) => tasks.get(task)?.assigneeIds[0] ?? null;
  const yields: Yield[] = billed.map((line) => ({
    clientId: line.clientId,
    taskId: line.taskId,
    memberId: line.taskId && assigneeOf(line.taskId),
    revenue: line.amount,
    cost: shares.get(line.id) ?? 0,
  }));
  const isSeen = clientsSeen(firm);
  for (const cost of spent) {
    const clientId = cost.taskId ? tasks.get(cost.taskId)?.clientId : cost.clientId;
    if (!clientId || cost.amount === 0 || !isSeen(clientId) || billing.has(cost.taskId ?? "")) continue;
    const memberId = cost.taskId ? assigneeOf(cost.taskId) : cost.userId;
    yields.push({ clientId, memberId, revenue: 0, cost: cost.amount });
  }
  // What a task has cost tells what its people earn.
  return people === "all" ? yields : yields.filter(({ memberId }) => people.has(memberId ?? ""));
}

/** Whose costs may be told by name. Deleted clients stay in the figures of whoever sees all. */
function clientsSeen(firm: Firm): (clientId: string) => boolean {
  if (firm.peopleSeen("clients") === "all") return () => true;
  const seen = new Set(firm.list("clients").map(({ id }) => id));
  return (clientId) => seen.has(clientId);
}
