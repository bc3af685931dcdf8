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
const starts: [day: string, server: Server][] = [];
for (const day of DAYS) starts.push([day, await startTestServer()]);

/** The demo firm as it opens on a day. */
function openOn(day: string, { context, advanceClock }: Server): UnrestrictedFirm {
  advanceClock((Date.parse(`${day}T04:00:00Z`) - Date.parse(context.clock.now())) / 1000);
  createDemoFirm(context);
  return demoFirmOf({ context });
}
function demoFirmOf({ context: { store, clock } }: Pick<Server, "context">): UnrestrictedFirm {
  const [{ firmId }] = store.findInAllFirms("staff", { email: OWNER.email });
  return store.firm(firmId, { id: null, now: clock.now });
}

const dayOf = ({ updatedAt }: TaskRecord) => updatedAt.slice(0, 10);

/** What has to be done before what, for the same period. */
const ORDER = [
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

const returnsOf = (firm: UnrestrictedFirm) => firm.list("tasks").filter(({ periodKey }) => periodKey);

/** Returns that were filed before what they build on, or before their time, and those that were cancelled. */
function disorderIn(firm: UnrestrictedFirm): string[] {
  const services = firm.namesById("services");
  const returns = returnsOf(firm);
  const keyOf = ({ clientId, periodKey }: TaskRecord, service = "") => `${clientId} ${service} ${periodKey}`;
  const known = new Map(returns.map((task) => [keyOf(task, services.get(task.serviceId ?? "")), task]));
  return returns.flatMap((task) => {
    const { name, clientId, serviceId = "", status, startDate } = task;
    const service = services.get(serviceId);
    const isEarly = ORDER.some(([before, after]) => {
      const first = after === service && known.get(keyOf(task, before));
      return first && (first.status !== "Completed" || dayOf(first) > dayOf(task));
    });
    const isWrong = status === "Completed" ? isEarly || dayOf(task) < startDate : status === "Cancelled";
    return isWrong ? `${name} of ${firm.nameOf("clients", clientId)}` : [];
  });
}

/** What nobody does for a client whom he audits. */
const FORBIDDEN = ["Bookkeeping", "Payroll Processing", "Internal Audit"];

function biasedAuditsIn(firm: UnrestrictedFirm): string[] {
  const services = firm.namesById("services");
  return firm.list("clients").flatMap(({ id: clientId, businessName }) => {
    const taken = firm
      .list("clientServiceEnrollments", { clientId })
      .map(({ serviceId }) => services.get(serviceId) ?? "");
    const isAudited = taken.some((name) => /^(Statutory|Tax|Trust) Audit/.test(name));
    return isAudited && taken.some((name) => FORBIDDEN.includes(name)) ? businessName : [];
  });
}

/** Who is late with which return. */
const lateIn = (firm: UnrestrictedFirm, today: string): string[] =>
  returnsOf(firm)
    .filter((task) => isOverdue(task, today))
    .map(
      ({ clientId, serviceId = "" }) =>
        `${firm.nameOf("clients", clientId)}: ${firm.nameOf("services", serviceId)}`,
    );

/** On which days of the year the last returns of a financial year are due. */
const lastOfYearDue = (firm: UnrestrictedFirm, returns: RegExp) =>
  new Set(
    returnsOf(firm).flatMap(({ name, targetDate = "" }) => (returns.test(name) ? targetDate.slice(5) : [])),
  );

/** Who has less than five things to finish in three weeks, or nothing under way. */
function idleIn(firm: UnrestrictedFirm, today: string): string[] {
  const due = firm
    .list("tasks")
    .filter((task) => isOpen(task) && today <= task.targetDate! && task.targetDate! <= dayAfter(today, 21));
  return firm.list("staff").flatMap(({ id, displayName }) => {
    const own = due.filter(({ assigneeIds }) => assigneeIds.includes(id));
    return own.length < 5 || !own.some(({ status }) => status === "In Progress") ? displayName : [];
  });
}

/** What people did on days off. Retainers are billed by the server, on any first of a month. */
function doneOnDaysOff(firm: UnrestrictedFirm): string[] {
  const done = firm.list("tasks").filter(({ status }) => status === "Completed");
  const billed = firm.list("invoices").filter(({ issueDate }) => !issueDate.endsWith("-01"));
  const days = [
    ...done.map(dayOf),
    ...billed.map(({ issueDate }) => issueDate),
    ...firm.list("payments").map(({ paymentDate }) => paymentDate),
    ...firm.list("leave").flatMap(({ startDate, endDate }) => [startDate, endDate]),
  ];
  return days.filter((day) => !isWorkingDay(day));
}

test.each(starts)(
  "whoever opens it on %s finds a firm at work, and companies as they are registered",
  (today, server) => {
    const firm = openOn(today, server);
    expect(disorderIn(firm)).toEqual([]);
    expect(biasedAuditsIn(firm)).toEqual([]);
    const late = Object.entries(LATE_TASKS).map(([client, { service }]) => `${client}: ${service}`);
    expect(lateIn(firm, today).sort()).toEqual(late.sort());
    expect(lastOfYearDue(firm, /^TDS Challan .* Mar /)).toEqual(new Set(["04-30"]));
    expect(lastOfYearDue(firm, /^TDS Return .* Q4 /)).toEqual(new Set(["05-31"]));
    expect(idleIn(firm, today)).toEqual([]);
    expect(doneOnDaysOff(firm)).toEqual([]);
    const retained = firm.list("invoices", { issueDate: `${today.slice(0, 7)}-01` });
    expect(retained.length).toBeGreaterThan(5);

    const clients = new Map(firm.list("clients").map((client) => [client.id, client]));
    const companies = [...clients.values()].filter(({ businessEntity }) =>
      businessEntity?.includes("Compan"),
    );
    const wrong = companies.filter(
      ({ registrationNo = "", businessName, dobDoi = "none" }) =>
        !CIN_PATTERN.test(registrationNo) ||
        registrationNo.slice(8, 12) !== dobDoi.slice(0, 4) ||
        registrationNo.slice(12, 15) !== (businessName.includes("Private") ? "PTC" : "PLC"),
    );
    expect(wrong).toEqual([]);
    const people = firm.list("clientContacts");
    const pans = new Map(people.map(({ firstName, lastName, pan }) => [`${firstName} ${lastName}`, pan]));
    const strangers = people.filter(({ clientId, firstName, lastName = "", pan = "" }) => {
      const { businessEntity, pan: own } = clients.get(clientId)!;
      const isHimself = businessEntity === "Individual" || businessEntity === "Sole Proprietorship";
      const initial = lastName.split(" ").at(-1)![0];
      return pans.get(`${firstName} ${lastName}`) !== pan || pan[4] !== initial || (isHimself && pan !== own);
    });
    expect(strangers).toEqual([]);
    for (const { id: companyId, clientId = "", cin } of firm.list("secretarialCompanies")) {
      const client = clients.get(clientId);
      if (!client) continue;
      expect(cin).toBe(client.registrationNo);
      const contacts = firm.list("clientContacts", { clientId });
      const directors = firm.list("secretarialRecords", { companyId, register: "directors" });
      for (const { firstName, lastName, din } of contacts.filter((contact) => contact.din)) {
        const inRegister = directors.find(({ data }) => data.name === `${firstName} ${lastName}`);
        expect([firstName, inRegister?.data.din]).toEqual([firstName, din]);
      }
    }
  },
);

const [[, { context }]] = starts;

test("what stands on an invoice is billed, and nothing else", () => {
  const firm = demoFirmOf({ context });
  const invoices = describeInvoices(firm, firm.list("invoices"), context.clock.today());
  const out = invoices.filter(({ documentType, status }) => documentType === "invoice" && status !== "draft");
  const billed = new Set(out.flatMap(({ lineItems }) => lineItems.map(({ taskId }) => taskId)));
  const marked = firm.list("tasks").filter(({ billingStatus }) => billingStatus === "Billed");
  expect(marked.length).toBeGreaterThan(1000);
  expect(marked.filter(({ id }) => !billed.has(id))).toEqual([]);
  expect(new Set(marked.map(({ id }) => id)).size).toBe([...billed].filter(Boolean).length);
});

function openWithout(...tables: ("clientServiceEnrollments" | "tasks")[]): number {
  const firm = demoFirmOf({ context });
  // At once: the disk takes its time over a thousand changes that are saved one by one.
  context.store.runInTransaction(() => {
    for (const table of tables) for (const { id } of firm.list(table)) firm.deletePermanently(table, id);
  });
  createDemoFirm(context);
  return firm.list("tasks").length;
}

test("a demo firm of last month opens with what was built since, though a client was deleted", () => {
  const firm = demoFirmOf({ context });
  firm.softDelete("clients", firm.list("clients")[0]);
  expect(openWithout("clientServiceEnrollments", "tasks")).toBeGreaterThan(100);
});

test("it opens without what can't be filled, once its people were deleted", () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  const firm = demoFirmOf({ context });
  for (const member of firm.list("staff")) if (!member.isOwner) firm.softDelete("staff", member);
  expect(openWithout("tasks")).toBe(0);
});
