import type { StaffRequest } from "@server/api/defineHandlers";
import type { Firm } from "@server/store/firm";
import type { RecordOf } from "@server/store/tables";
import type { StaffFilter } from "@server/store/visibility";
import { roundToPaise } from "@/contract/rupees";
import { groupBy } from "@/rules/groupBy";
import { splitInProportion, sumRupees } from "@/rules/invoices/money";
import { logDurationMinutes } from "@/rules/timesheet/loggedTime";
import { describeInvoices } from "./invoices";
import { listInvoiceLines, listIssuedInvoices } from "./salesAnalytics";
import { listStaffWithDeleted } from "./staff";

/** What logged time or an expense has cost the firm, in rupees. */
interface Cost {
  clientId: string | null;
  taskId: string | null;
  /** The member who worked, or who claimed the expense. Undefined for expenses of a task. */
  userId?: string;
  amount: number;
}

/** An invoice line with its cost, or a cost that was never billed, with a `revenue` of 0. */
export interface ProfitEntry {
  clientId: string;
  /** The task that the invoice line bills. */
  taskId?: string;
  /**
   * The member who did the work. Null if the task has no assignee, undefined if the line bills no task, such as a fee
   * passed on.
   */
  memberId?: string | null;
  revenue: number;
  cost: number;
}

/**
 * Returns a function that calculates costs. Time logged by members outside `people` costs 0, because a single entry
 * would reveal what that member earns.
 */
function createCostCalculator({ unrestricted }: Firm, people: StaffFilter) {
  const costPerHour = new Map(
    listStaffWithDeleted(unrestricted, people).map(({ id, employee }) => [
      id,
      Number(employee?.profile.costPerHour ?? 0),
    ]),
  );
  return (hours: readonly RecordOf<"timesheet">[], expenses: readonly RecordOf<"taskExpenses">[]): Cost[] => [
    ...hours.map((log) => ({
      clientId: log.clientId,
      taskId: log.taskId,
      userId: log.userId,
      amount: roundToPaise((logDurationMinutes(log) / 60) * (costPerHour.get(log.userId) ?? 0)),
    })),
    ...expenses.flatMap(({ taskId, amount, status }) =>
      status === "Rejected" ? [] : { clientId: null, taskId, amount },
    ),
  ];
}

/** Reimbursement claims for clients, except rejected ones. They belong to no task. */
const listReimbursementCosts = ({ unrestricted }: Firm, from: string, to: string): Cost[] =>
  unrestricted
    .list("reimbursement", { expenseDate: [from, to] })
    .flatMap(({ clientId, userId, amount, status }) =>
      status === "rejected" ? [] : { clientId, taskId: null, userId, amount },
    );

/** All issued invoice lines for these tasks, by task id, earliest invoice first. */
function findBillingLines({ unrestricted }: Firm, taskIds: ReadonlySet<string>, today: string) {
  const invoices = unrestricted.list("invoices", { taskIds, documentType: "invoice" }).reverse();
  const issued = describeInvoices(unrestricted, invoices, today).filter(({ status }) => status !== "draft");
  const earliestFirst = issued.sort((one, other) => one.issueDate.localeCompare(other.issueDate));
  return groupBy(
    listInvoiceLines(earliestFirst).filter(({ taskId = "" }) => taskIds.has(taskId)),
    ({ taskId }) => taskId,
  );
}

/**
 * Revenue and cost of clients between two days. The cost of a billed task, whenever it arose, is split among the
 * invoice lines that bill it. Other costs count on their own day. So every cost counts once, and twelve months add up
 * to the year.
 */
export function listProfitEntries(
  { firm, clock, staffInScope }: StaffRequest,
  [from, to]: readonly [from: string, to: string],
): ProfitEntry[] {
  const { unrestricted } = firm;
  const people = staffInScope();
  const calculateCosts = createCostCalculator(firm, people);
  const billedLines = listInvoiceLines(listIssuedInvoices(firm, from, to, clock.today()));
  const costsInPeriod = [
    ...calculateCosts(
      unrestricted.list("timesheet", {}, [from, to]),
      unrestricted.list("taskExpenses", { expenseDate: [from, to] }),
    ),
    ...listReimbursementCosts(firm, from, to),
  ];
  const id = new Set([...billedLines, ...costsInPeriod].flatMap(({ taskId }) => taskId ?? []));
  const tasks = unrestricted.detailsByIdWhere("tasks", { id }, "clientId", "assigneeIds");
  const linesByTask = findBillingLines(firm, id, clock.today());

  const taskId = new Set(billedLines.flatMap((line) => line.taskId ?? []));
  const costsByTask = groupBy(
    calculateCosts(unrestricted.list("timesheet", { taskId }), unrestricted.list("taskExpenses", { taskId })),
    (cost) => cost.taskId,
  );
  const costByLine = new Map(
    [...taskId].flatMap((task) => {
      const lines = linesByTask.get(task) ?? [];
      const cost = sumRupees((costsByTask.get(task) ?? []).map(({ amount }) => amount));
      const lineCosts = splitInProportion(
        cost,
        lines.map(({ amount }) => amount),
      );
      return lines.map((line, index) => [line.id, lineCosts[index]] as const);
    }),
  );

  const findAssignee = (task: string) => tasks.get(task)?.assigneeIds[0] ?? null;
  const entries: ProfitEntry[] = billedLines.map((line) => ({
    clientId: line.clientId,
    taskId: line.taskId,
    memberId: line.taskId && findAssignee(line.taskId),
    revenue: line.amount,
    cost: costByLine.get(line.id) ?? 0,
  }));
  const isVisibleClient = createClientVisibilityCheck(firm);
  for (const cost of costsInPeriod) {
    const clientId = cost.taskId ? tasks.get(cost.taskId)?.clientId : cost.clientId;
    if (!clientId || cost.amount === 0 || !isVisibleClient(clientId) || linesByTask.has(cost.taskId ?? ""))
      continue;
    const memberId = cost.taskId ? findAssignee(cost.taskId) : cost.userId;
    entries.push({ clientId, memberId, revenue: 0, cost: cost.amount });
  }
  // The cost of a task would reveal what its assignee earns.
  return people === "all" ? entries : entries.filter(({ memberId }) => people.has(memberId ?? ""));
}

/**
 * Returns a function that tells whether the caller may see a client's costs. Callers who see all clients also see
 * deleted ones.
 */
function createClientVisibilityCheck(firm: Firm): (clientId: string) => boolean {
  if (firm.staffWithVisibleRecords("clients") === "all") return () => true;
  const seen = new Set(firm.list("clients").map(({ id }) => id));
  return (clientId) => seen.has(clientId);
}
