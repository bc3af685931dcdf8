import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import type { Input } from "@/contract/registry";

const server = await startTestServer();
const { call, client, user } = await server.openFirm("Rao & Co.", "asha@rao.example");
const { id: billingOrgId } = await call("billingOrgs.create", { legalName: "Rao & Co." });
const { id: clientId } = await client("Silk House");
const { id: serviceId } = await call("services.create", {
  name: "GST Return",
  category: "GST",
  frequency: "-",
});

const firm = server.context.store.firm(user.tenantId!, { id: null, now: server.context.clock.now });
const asha = firm.getOrThrow("staff", user.id);
const profile = { costPerHour: "400.00" };
firm.write("staff", {
  ...asha,
  employee: {
    employeeCode: null,
    designation: null,
    department: null,
    reportingTo: null,
    shift: null,
    joiningDate: null,
    ...asha.employee,
    profile,
  },
});

test("calculates revenue and profit from invoices, payments, logged time and expenses", async () => {
  const taskFields = { clientId, name: "GST Return", startDate: "2027-01-05", assigneeIds: [user.id] };
  const { id: taskId } = await call("tasks.create", taskFields);
  const issueInvoice = (issueDate: string, lineItems: Input<"invoices.create">["lineItems"]) =>
    call("invoices.create", {
      documentType: "invoice",
      billingOrgId,
      clientId,
      issueDate,
      dueDate: issueDate,
      lineItems,
    });
  const line = { description: "GST Return", quantity: 2, price: 1250, taxRatePercent: 18 };
  const { id } = await issueInvoice("2027-01-05", [{ ...line, serviceId, taskId }]);
  const { id: travelInvoiceId } = await issueInvoice("2026-04-01", [{ description: "Travel", price: 50 }]);
  await issueInvoice("2027-01-05", [{ description: "Draft", price: 9999 }]);
  for (const sent of [id, travelInvoiceId])
    await call("invoices.sendEmail", { id: sent, to: ["a@silk.example"] });
  await call("payments.record", {
    billingOrgId,
    clientId,
    amount: 1475,
    method: "UPI",
    paymentDate: "2027-01-05",
    allocations: [{ invoiceId: id, amountApplied: 1475 }],
  });

  const { monthlyTrend, collectionRateByMonth, ...yearFigures } = await call("salesAnalytics.dashboard", {
    fy: 2026,
  });
  expect(yearFigures).toMatchObject({
    statCards: {
      totalBilled: 3000,
      totalCollected: 1475,
      totalOutstanding: 1525,
      activeClients: 1,
      avgInvoice: 1500,
    },
    revenueByService: [
      { label: "GST Return", revenue: 2500 },
      { id: null, label: "No service", revenue: 50 },
    ],
    revenueByClient: [{ label: "Silk House", revenue: 2550 }],
    revenueByTeamMember: [
      { label: "Asha Rao", revenue: 2500 },
      { id: null, label: "Unassigned", revenue: 50 },
    ],
  });
  // The outstanding amount is the same for every selected year.
  const { statCards, monthlyTrend: nextYear } = await call("salesAnalytics.dashboard", { fy: 2027 });
  expect(statCards).toMatchObject({ totalBilled: 0, totalOutstanding: 1525 });
  expect(nextYear[0].outstanding).toBe(0);
  const { id: otherOrgId } = await call("billingOrgs.create", { legalName: "Rao Advisory" });
  const otherOrgFigures = await call("salesAnalytics.dashboard", { fy: 2026, billingOrgId: otherOrgId });
  expect(otherOrgFigures.statCards.totalOutstanding).toBe(0);
  expect(monthlyTrend.map(({ month }) => month)).toEqual(
    ["04", "05", "06", "07", "08", "09", "10", "11", "12"]
      .map((month) => `2026-${month}`)
      .concat(["2027-01", "2027-02", "2027-03"]),
  );
  expect(collectionRateByMonth.filter(({ rate }) => rate > 0)).toEqual([{ month: "2027-01", rate: 50 }]);

  const time = { logType: "task_linked", taskId, date: "2027-01-05" } as const;
  await call("timesheet.create", { ...time, startTime: "09:30", endTime: "11:00" });
  for (const particulars of ["Courier", "Mistake"]) {
    const { id: expenseId } = await call("taskExpenses.create", {
      taskId,
      particulars,
      amount: 100,
      transactionType: "Billable to Client",
      expenseDate: "2027-01-05",
      paymentType: "UPI",
      incurredBy: "Firm",
    });
    if (particulars === "Mistake") await call("taskExpenses.update", { id: expenseId, status: "Rejected" });
  }
  const range = { from: "2027-01-01", to: "2027-01-31" };
  const workFigures = { revenue: 2500, cost: 700, profit: 1800, marginPercent: 72 };
  expect(await call("salesAnalytics.profitability", range)).toMatchObject({
    statCards: { totalRevenue: 2500, totalCost: 700, totalProfit: 1800, marginPercent: 72 },
    byClient: [{ label: "Silk House", ...workFigures }],
    byTeamMember: [{ label: "Asha Rao", ...workFigures }],
    tasks: [{ taskName: "GST Return", assigneeName: "Asha Rao", ...workFigures }],
  });
});

test("reports still contain the work of deleted staff members, and the work for deleted clients", async () => {
  const cottonHouse = await client("Cotton House");
  const formerMember = await server.hire(user, "Employee", "Lata Leaver");
  await call("team.update", { id: formerMember.user.id, profile: { costPerHour: "300" } });
  const [day, invoiceDay] = ["2027-01-04", "2026-12-15"];
  const assigneeIds = [formerMember.user.id];
  const { id: taskId } = await call("tasks.create", {
    clientId: cottonHouse.id,
    name: "Audit",
    startDate: day,
    assigneeIds,
  });
  const time = { logType: "task_linked", taskId, date: day, startTime: "09:00", endTime: "11:00" } as const;
  await formerMember.call("timesheet.create", time);
  await formerMember.call("attendance.clockIn", {});
  await call("taskExpenses.create", {
    ...{ taskId, particulars: "Courier", amount: 100, transactionType: "Non-Billable", paymentType: "UPI" },
    ...{ expenseDate: day, incurredBy: "Firm" },
  });
  const { id } = await call("invoices.create", {
    ...{
      documentType: "invoice",
      billingOrgId,
      clientId: cottonHouse.id,
      issueDate: invoiceDay,
      dueDate: invoiceDay,
    },
    lineItems: [{ description: "Audit", price: 1000, taskId }],
  });
  await call("invoices.sendEmail", { id, to: ["a@cotton.example"] });
  const getFigures = async () => {
    const range = { from: "2027-01-04", to: "2027-01-05" };
    const isFormerMember = ({ employeeName }: { employeeName: string | null }) =>
      employeeName === "Lata Leaver";
    const { tasks } = await call("salesAnalytics.profitability", { from: invoiceDay, to: invoiceDay });
    return {
      tasks,
      hours: (await call("timesheet.summaryByRange", range)).items.find(isFormerMember),
      days: (await call("attendance.summaryByRange", range)).items.find(isFormerMember),
    };
  };
  // Complete the task, because open tasks of a deleted staff member are given to another one.
  await call("tasks.updateStatus", { id: taskId, status: "Completed" });
  const before = await getFigures();
  expect(before).toMatchObject({
    tasks: [{ cost: 700, profit: 300 }],
    hours: { totalHours: 2 },
    days: { daysPresent: 1 },
  });
  await call("team.delete", { id: formerMember.user.id });
  await call("clients.delete", { id: cottonHouse.id });
  expect(await getFigures()).toEqual(before);
});

test("each logged hour and each expense counts in exactly one month", async () => {
  const { client, call, user } = await server.openFirm("Iyer & Co.", "iyer@iyer.example");
  const [jute, wool] = [await client("Jute House"), await client("Wool House")];
  const org = await call("billingOrgs.create", { legalName: "Iyer & Co." });
  await call("team.update", { id: user.id, profile: { costPerHour: "500" } });
  const ravi = await server.hire(user, "Employee", "Ravi Das");
  await call("team.update", { id: ravi.user.id, profile: { costPerHour: "100" } });
  const createTask = async (clientId: string, name: string) => {
    const fields = { clientId, name, startDate: "2026-04-01", assigneeIds: [ravi.user.id] };
    return (await call("tasks.create", fields)).id;
  };
  const logTime = (date: string, fields: Partial<Input<"timesheet.create">>) =>
    call("timesheet.create", {
      ...{ date, startTime: "09:00", endTime: "11:00", logType: "non_task_linked", ...fields },
    });
  const issueInvoice = async (issueDate: string, price: number, taskId: string) => {
    const { id } = await call("invoices.create", {
      ...{ documentType: "invoice", billingOrgId: org.id, clientId: jute.id, issueDate, dueDate: issueDate },
      lineItems: [{ description: "Audit", price, taskId }],
    });
    await call("invoices.sendEmail", { id, to: ["a@jute.example"] });
  };
  const audit = await createTask(jute.id, "Audit");
  await logTime("2026-05-04", { logType: "task_linked", taskId: audit });
  await issueInvoice("2026-06-30", 3000, audit);
  await issueInvoice("2026-07-31", 1000, audit);
  const notice = await createTask(wool.id, "Notice");
  await logTime("2026-06-10", { logType: "task_linked", taskId: notice });
  await logTime("2026-06-11", { clientId: wool.id, name: "Call" });
  await logTime("2026-06-12", { name: "Training" });
  const claim = { category: "Travel", amount: 40, expenseDate: "2026-06-13", clientId: wool.id };
  await ravi.call("reimbursement.create", claim);

  const getReport = async (from: string, to: string) => {
    const { statCards, byClient, byTeamMember, tasks } = await call("salesAnalytics.profitability", {
      from,
      to,
    });
    const formatRows = (rows: { label: string; revenue: number; cost: number }[]) =>
      rows.map(({ label, revenue, cost }) => `${label} ${revenue} - ${cost}`);
    return {
      profit: statCards.totalProfit,
      clients: formatRows(byClient),
      people: formatRows(byTeamMember),
      tasks: tasks.map(({ taskName, revenue, cost }) => `${taskName} ${revenue} - ${cost}`),
    };
  };
  expect(await getReport("2026-06-01", "2026-06-30")).toEqual({
    profit: 210,
    clients: ["Jute House 3000 - 750", "Wool House 0 - 2040"],
    people: ["Ravi Das 3000 - 1790", "Asha Rao 0 - 1000"],
    tasks: ["Audit 3000 - 750"],
  });
  const months = ["05-01 05-31", "06-01 06-30", "07-01 07-31"].map((month) => {
    const [from, to] = month.split(" ").map((day) => `2026-${day}`);
    return getReport(from, to);
  });
  const profits = (await Promise.all(months)).map(({ profit }) => profit);
  expect(profits).toEqual([0, 210, 750]);
  expect((await getReport("2026-04-01", "2027-03-31")).profit).toBe(960);
});

test('a user with the scope "own" sees only the revenue from their own work, and no costs of colleagues', async () => {
  const bina = await server.hire(user, "Employee", "Bina Shah");
  const overrides = [{ module: "reports", action: "view", effect: "grant", scope: "own" }] as const;
  await call("permissionOverrides.update", { id: bina.user.id, overrides: [...overrides] });
  const taskFields = { clientId, name: "Audit", startDate: "2027-02-01", assigneeIds: [bina.user.id] };
  const { id: taskId } = await call("tasks.create", taskFields);
  const { id: colleaguesTaskId } = await call("tasks.create", { ...taskFields, assigneeIds: [user.id] });
  const { id } = await call("invoices.create", {
    ...{ documentType: "invoice", billingOrgId, clientId, issueDate: "2027-02-01", dueDate: "2027-02-01" },
    lineItems: [
      { description: "Hers", price: 900, taskId },
      { description: "A colleague's", price: 4000, taskId: colleaguesTaskId },
      { description: "Nobody's", price: 50 },
    ],
  });
  await call("invoices.sendEmail", { id, to: ["a@silk.example"] });
  // The cost of an hour would reveal a colleague's salary.
  const loggedHour = {
    logType: "task_linked",
    taskId,
    date: "2027-01-04",
    startTime: "18:00",
    endTime: "19:00",
  };
  await call("timesheet.create", { ...loggedHour, logType: "task_linked" });
  const report = await bina.call("salesAnalytics.profitability", { from: "2027-02-01", to: "2027-02-28" });
  const workFigures = { revenue: 900, cost: 0 };
  expect(report).toMatchObject({
    statCards: { totalRevenue: 900 },
    byClient: [workFigures],
    byTeamMember: [{ label: "Bina Shah", ...workFigures }],
    tasks: [{ taskId, ...workFigures }],
  });
});
