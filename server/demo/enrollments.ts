import { randomUUID } from "node:crypto";
import { shiftMonth } from "@/rules/calendar/months";
import { type Business, clientBusinesses } from "./businesses";
import type { DemoFirm } from "./demoFirm";
import { annualFormDueDay } from "./registerEntries";
import { dueDayFields, yearDay } from "./services";
import { TASK_HISTORY_DAYS } from "./tasks";

/** Clients pay a monthly retainer for this service. */
export const RETAINER_SERVICE = "Bookkeeping";

const individualNames = new Set(
  clientBusinesses.flatMap(({ entityKey, name }) => (entityKey === "I" ? name : [])),
);

/**
 * Returns whether another firm audits the company. The demo firm can only do bookkeeping, payroll and advisory work for
 * companies that it doesn't audit.
 */
export const isAuditedByOtherFirm = ({ entityKey, seed }: Business): boolean =>
  "CD".includes(entityKey) && seed % 4 === 0;

const PAYROLL_RETURNS = ["PF Return (ECR)", "ESI Contribution", "TDS Return 24Q"];

/** Returns the names of the services that a client uses. */
function listServiceNames(business: Business): string[] {
  const { entityKey, name, people, seed, tan } = business;
  /** Returns the services for one in `interval` clients, and nothing for the others. */
  const oneIn = (interval: number, ...services: string[]) => (seed % interval === 0 ? services : []);
  const quarterlyServices = ["GSTR-1 (QRMP)", "GSTR-3B (QRMP)", ...oneIn(3, RETAINER_SERVICE)];
  // The firm can't audit books that it keeps itself.
  const taxAuditServices = quarterlyServices.includes(RETAINER_SERVICE) ? [] : ["Tax Audit (3CD)"];
  const tdsServices = tan ? ["TDS Challan 281", "TDS Return 26Q"] : [];
  switch (entityKey) {
    case "C":
    case "D":
      return [
        "GSTR-1",
        "GSTR-3B",
        ...tdsServices,
        "Income Tax Return – Company",
        "AOC-4 Financial Statements",
        "MGT-7 Annual Return",
        ...(isAuditedByOtherFirm(business)
          ? ["Internal Audit", "Payroll Processing", ...PAYROLL_RETURNS]
          : ["Statutory Audit", ...oneIn(3, ...PAYROLL_RETURNS)]),
      ];
    case "L":
      return [
        ...quarterlyServices,
        ...tdsServices,
        ...taxAuditServices,
        "Income Tax Return – Firm",
        "Form 11 Annual Return of an LLP",
        "Form 8 Accounts of an LLP",
      ];
    case "P":
      return [...quarterlyServices, ...tdsServices, ...taxAuditServices, "Income Tax Return – Firm"];
    case "S":
      // If the proprietor is also a client as an individual, their own tax return includes the business.
      return [
        ...quarterlyServices,
        ...(individualNames.has(people[0].name) ? [] : ["Income Tax Return – Individual"]),
      ];
    case "T":
      return [
        name.includes("Family") ? "Tax Audit (3CD)" : "Trust Audit (10B)",
        "Income Tax Return – Trust",
        ...(tan ? ["TDS Challan 281", "TDS Return 24Q"] : []),
      ];
    case "H":
      return ["Income Tax Return – HUF", ...oneIn(2, "Advance Tax Instalment")];
    case "I":
      return ["Income Tax Return – Individual", ...oneIn(2, "Advance Tax Instalment")];
  }
}

/** In these states, the quarterly GSTR-3B is due on the 24th instead of the 22nd. */
const STATES_WITH_LATER_GSTR_3B = new Set([
  "Assam",
  "Bihar",
  "Chandigarh",
  "Delhi",
  "Himachal Pradesh",
  "Odisha",
  "Punjab",
  "Rajasthan",
  "Uttar Pradesh",
  "Uttarakhand",
  "West Bengal",
]);

/** Returns the fee and due days of a client that differ from those of the service. */
function enrollmentTerms({ name, address, seed }: Business, service: string) {
  // Some clients have many invoices, so their GST returns cost more.
  const fee = service.startsWith("GSTR") && seed % 5 === 0 ? { fee: 3500 } : {};
  if (service === "GSTR-3B (QRMP)" && STATES_WITH_LATER_GSTR_3B.has(address.state))
    return { ...fee, ...dueDayFields(24) };
  const dueDay = annualFormDueDay(name, service);
  return { ...fee, ...(dueDay && dueDayFields(yearDay(dueDay))) };
}

export function fillEnrollments({ records, dayFromToday }: DemoFirm): void {
  const services = new Map(records.list("services").map((service) => [service.name, service.id]));
  const clients = new Map(records.list("clients").map((client) => [client.businessName, client]));
  // Enrolments don't start before the oldest tasks. Otherwise, the app would offer to create tasks for earlier months.
  const firstTaskMonth = dayFromToday(-TASK_HISTORY_DAYS).slice(0, 7);
  for (const business of clientBusinesses) {
    const client = clients.get(business.name);
    // In an existing demo firm, a user may have deleted a client or a service.
    if (client?.status !== "Active") continue;
    // The client's previous accountants still file what is due in the month in which the client joins.
    const firstOwnMonth = shiftMonth(client.createdAt, 1);
    for (const name of listServiceNames(business)) {
      const serviceId = services.get(name);
      if (!serviceId) continue;
      records.write("clientServiceEnrollments", {
        id: randomUUID(),
        clientId: client.id,
        serviceId,
        enabled: true,
        activeFrom: `${[firstOwnMonth, firstTaskMonth].sort()[1]}-01`,
        ...enrollmentTerms(business, name),
      });
    }
  }
}
