import { describeInvoices } from "@server/business/invoices";
import { dayAfter } from "@server/store/clock";
import type { UnrestrictedFirm } from "@server/store/firm";
import type { TaskRecord } from "@server/store/tables/tasks";
import { startTestServer } from "@server/testing";
import { expect, test, vi } from "vitest";
import { CIN_PATTERN } from "@/contract/constants/secretarialCompanies";
import { isOpen, isOverdue } from "@/rules/tasks/isOpen";
import { createDemoFirm } from "./demoFirm";
import { isWorkingDay } from "./holidays";
import { LATE_TASKS } from "./lateTasks";
import { OWNER } from "./staff";

type Server = Awaited<ReturnType<typeof startTestServer>>;
const DAYS = ["2027-01-05", "2027-01-20", "2027-01-31", "2027-03-31", "2027-04-01", "2028-02-29"];
const testServers: [day: string, server: Server][] = [];
for (const day of DAYS) testServers.push([day, await startTestServer()]);

function createFirmOn(day: string, { context, advanceClock }: Server): UnrestrictedFirm {
  advanceClock((Date.parse(`${day}T04:00:00Z`) - Date.parse(context.clock.now())) / 1000);
  createDemoFirm(context);
  return getDemoFirm({ context });
}
function getDemoFirm({ context: { store, clock } }: Pick<Server, "context">): UnrestrictedFirm {
  const [{ firmId }] = store.findInAllFirms("staff", { email: OWNER.email });
  return store.firm(firmId, { id: null, now: clock.now });
}

const getUpdateDay = ({ updatedAt }: TaskRecord) => updatedAt.slice(0, 10);

/** In each pair, the first service must be completed before the second one for the same period. */
const SERVICE_ORDER = [
  ["GSTR-1", "GSTR-3B"],
  ["GSTR-1 (QRMP)", "GSTR-3B (QRMP)"],
  ["Statutory Audit", "AOC-4 Financial Statements"],
  ["Statutory Audit", "Income Tax Return – Company"],
  ["AOC-4 Financial Statements", "MGT-7 Annual Return"],
  ["Income Tax Return – Company", "MGT-7 Annual Return"],
  ["Tax Audit (3CD)", "Income Tax Return – Firm"],
  ["Tax Audit (3CD)", "Income Tax Return – Trust"],
  ["Trust Audit (10B)", "Income Tax Return – Trust"],
];

const listReturns = (firm: UnrestrictedFirm) => firm.list("tasks").filter(({ periodKey }) => periodKey);

/**
 * Finds returns that were completed before their start date or before a return that they need, and cancelled returns.
 */
function findReturnsInWrongOrder(firm: UnrestrictedFirm): string[] {
  const services = firm.namesById("services");
  const returns = listReturns(firm);
  const getKey = ({ clientId, periodKey }: TaskRecord, service = "") => `${clientId} ${service} ${periodKey}`;
  const returnsByKey = new Map(
    returns.map((task) => [getKey(task, services.get(task.serviceId ?? "")), task]),
  );
  return returns.flatMap((task) => {
    const { name, clientId, serviceId = "", status, startDate } = task;
    const service = services.get(serviceId);
    const isTooEarly = SERVICE_ORDER.some(([earlierService, laterService]) => {
      const earlierReturn = laterService === service && returnsByKey.get(getKey(task, earlierService));
      return (
        earlierReturn &&
        (earlierReturn.status !== "Completed" || getUpdateDay(earlierReturn) > getUpdateDay(task))
      );
    });
    const isWrong =
      status === "Completed" ? isTooEarly || getUpdateDay(task) < startDate : status === "Cancelled";
    return isWrong ? `${name} of ${firm.nameOf("clients", clientId)}` : [];
  });
}

/** An auditor can't do this work for the same client. */
const FORBIDDEN_FOR_AUDITORS = ["Bookkeeping", "Payroll Processing", "Internal Audit"];

function findForbiddenAudits(firm: UnrestrictedFirm): string[] {
  const services = firm.namesById("services");
  return firm.list("clients").flatMap(({ id: clientId, businessName }) => {
    const clientServices = firm
      .list("clientServiceEnrollments", { clientId })
      .map(({ serviceId }) => services.get(serviceId) ?? "");
    const isAudited = clientServices.some((name) => /^(Statutory|Tax|Trust) Audit/.test(name));
    return isAudited && clientServices.some((name) => FORBIDDEN_FOR_AUDITORS.includes(name))
      ? businessName
      : [];
  });
}

/** Returns entries such as "Hooghly Jute Bags Private Limited: TDS Return 26Q". */
const findLateReturns = (firm: UnrestrictedFirm, today: string): string[] =>
  listReturns(firm)
    .filter((task) => isOverdue(task, today))
    .map(
      ({ clientId, serviceId = "" }) =>
        `${firm.nameOf("clients", clientId)}: ${firm.nameOf("services", serviceId)}`,
    );

/** Returns the days of the year on which the tasks are due, such as "04-30". */
const listDueDays = (firm: UnrestrictedFirm, namePattern: RegExp) =>
  new Set(
    listReturns(firm).flatMap(({ name, targetDate = "" }) =>
      namePattern.test(name) ? targetDate.slice(5) : [],
    ),
  );

/** Finds staff members with less than five tasks due in the next three weeks, or without a task in progress. */
function findIdleStaff(firm: UnrestrictedFirm, today: string): string[] {
  const dueTasks = firm
    .list("tasks")
    .filter((task) => isOpen(task) && today <= task.targetDate! && task.targetDate! <= dayAfter(today, 21));
  return firm.list("staff").flatMap(({ id, displayName }) => {
    const staffTasks = dueTasks.filter(({ assigneeIds }) => assigneeIds.includes(id));
    return staffTasks.length < 5 || !staffTasks.some(({ status }) => status === "In Progress")
      ? displayName
      : [];
  });
}

/** Finds days off on which staff members worked. Invoices of the 1st don't count, because the server creates them. */
function findWorkOnDaysOff(firm: UnrestrictedFirm): string[] {
  const completedTasks = firm.list("tasks").filter(({ status }) => status === "Completed");
  const manualInvoices = firm.list("invoices").filter(({ issueDate }) => !issueDate.endsWith("-01"));
  const days = [
    ...completedTasks.map(getUpdateDay),
    ...manualInvoices.map(({ issueDate }) => issueDate),
    ...firm.list("payments").map(({ paymentDate }) => paymentDate),
    ...firm.list("leave").flatMap(({ startDate, endDate }) => [startDate, endDate]),
  ];
  return days.filter((day) => !isWorkingDay(day));
}

test.each(testServers)(
  "a demo firm created on %s has tasks in the right order, and companies with consistent data",
  (today, server) => {
    const firm = createFirmOn(today, server);
    expect(findReturnsInWrongOrder(firm)).toEqual([]);
    expect(findForbiddenAudits(firm)).toEqual([]);
    const expectedLateReturns = Object.entries(LATE_TASKS).map(
      ([client, { service }]) => `${client}: ${service}`,
    );
    expect(findLateReturns(firm, today).sort()).toEqual(expectedLateReturns.sort());
    expect(listDueDays(firm, /^TDS Challan .* Mar /)).toEqual(new Set(["04-30"]));
    expect(listDueDays(firm, /^TDS Return .* Q4 /)).toEqual(new Set(["05-31"]));
    expect(findIdleStaff(firm, today)).toEqual([]);
    expect(findWorkOnDaysOff(firm)).toEqual([]);
    const retainerInvoices = firm.list("invoices", { issueDate: `${today.slice(0, 7)}-01` });
    expect(retainerInvoices.length).toBeGreaterThan(5);

    const clients = new Map(firm.list("clients").map((client) => [client.id, client]));
    const companies = [...clients.values()].filter(({ businessEntity }) =>
      businessEntity?.includes("Compan"),
    );
    const invalidCompanies = companies.filter(
      ({ registrationNo = "", businessName, dobDoi = "none" }) =>
        !CIN_PATTERN.test(registrationNo) ||
        registrationNo.slice(8, 12) !== dobDoi.slice(0, 4) ||
        registrationNo.slice(12, 15) !== (businessName.includes("Private") ? "PTC" : "PLC"),
    );
    expect(invalidCompanies).toEqual([]);
    const allContacts = firm.list("clientContacts");
    const pans = new Map(
      allContacts.map(({ firstName, lastName, pan }) => [`${firstName} ${lastName}`, pan]),
    );
    const invalidContacts = allContacts.filter(({ clientId, firstName, lastName = "", pan = "" }) => {
      const { businessEntity, pan: clientPan } = clients.get(clientId)!;
      const isSamePerson = businessEntity === "Individual" || businessEntity === "Sole Proprietorship";
      const initial = lastName.split(" ").at(-1)![0];
      return (
        pans.get(`${firstName} ${lastName}`) !== pan ||
        pan[4] !== initial ||
        (isSamePerson && pan !== clientPan)
      );
    });
    expect(invalidContacts).toEqual([]);
    for (const { id: companyId, clientId = "", cin } of firm.list("secretarialCompanies")) {
      const client = clients.get(clientId);
      if (!client) continue;
      expect(cin).toBe(client.registrationNo);
      const contacts = firm.list("clientContacts", { clientId });
      const directors = firm.list("secretarialRecords", { companyId, register: "directors" });
      for (const { firstName, lastName, din } of contacts.filter((contact) => contact.din)) {
        const directorEntry = directors.find(({ data }) => data.name === `${firstName} ${lastName}`);
        expect([firstName, directorEntry?.data.din]).toEqual([firstName, din]);
      }
    }
  },
);

const [[, { context }]] = testServers;

test("tasks are marked as billed exactly if they are on an issued invoice", () => {
  const firm = getDemoFirm({ context });
  const invoices = describeInvoices(firm, firm.list("invoices"), context.clock.today());
  const issuedInvoices = invoices.filter(
    ({ documentType, status }) => documentType === "invoice" && status !== "draft",
  );
  const billedTaskIds = new Set(
    issuedInvoices.flatMap(({ lineItems }) => lineItems.map(({ taskId }) => taskId)),
  );
  const markedTasks = firm.list("tasks").filter(({ billingStatus }) => billingStatus === "Billed");
  expect(markedTasks.length).toBeGreaterThan(1000);
  expect(markedTasks.filter(({ id }) => !billedTaskIds.has(id))).toEqual([]);
  expect(new Set(markedTasks.map(({ id }) => id)).size).toBe([...billedTaskIds].filter(Boolean).length);
});

/** Deletes all records of the tables and fills them again. Returns the number of tasks. */
function refillTables(...tables: ("clientServiceEnrollments" | "tasks")[]): number {
  const firm = getDemoFirm({ context });
  // In one transaction, because saving a thousand changes separately takes long.
  context.store.runInTransaction(() => {
    for (const table of tables) for (const { id } of firm.list(table)) firm.deletePermanently(table, id);
  });
  createDemoFirm(context);
  return firm.list("tasks").length;
}

test("empty tables of an existing demo firm are filled, even if a client was deleted", () => {
  const firm = getDemoFirm({ context });
  firm.softDelete("clients", firm.list("clients")[0]);
  expect(refillTables("clientServiceEnrollments", "tasks")).toBeGreaterThan(100);
});

test("if staff members were deleted, the demo firm opens without the records that need them", () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  const firm = getDemoFirm({ context });
  for (const member of firm.list("staff")) if (!member.isOwner) firm.softDelete("staff", member);
  expect(refillTables("tasks")).toBe(0);
});
