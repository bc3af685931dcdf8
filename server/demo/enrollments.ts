import { randomUUID } from "node:crypto";
import { monthFrom } from "@/rules/calendar/months";
import { type Business, clientBusinesses } from "./businesses";
import type { Demo } from "./demoFirm";
import { dueInRegister } from "./registerEntries";
import { by, until } from "./services";
import { DAYS_OF_TASKS } from "./tasks";

/** What many clients take, month by month: they pay a retainer for it. */
export const RETAINED = "Bookkeeping";

const individuals = new Set(
  clientBusinesses.flatMap(({ entityKey, name }) => (entityKey === "I" ? name : [])),
);

/** Whoever audits a company may neither keep its books, nor pay its people, nor advise it: these have another auditor. */
export const hasOtherAuditor = ({ entityKey, number }: Business): boolean =>
  "CD".includes(entityKey) && number % 4 === 0;

const PAYROLL_RETURNS = ["PF Return (ECR)", "ESI Contribution", "TDS Return 24Q"];

/** What a client takes, by who he is. Of the last, only some do: one in so many. */
function servicesOf(business: Business): string[] {
  const { entityKey, name, people, number, tan } = business;
  const some = (oneIn: number, ...services: string[]) => (number % oneIn === 0 ? services : []);
  const quarterly = ["GSTR-1 (QRMP)", "GSTR-3B (QRMP)", ...some(3, RETAINED)];
  // Nobody audits the books that he keeps.
  const taxAudit = quarterly.includes(RETAINED) ? [] : ["Tax Audit (3CD)"];
  const deducted = tan ? ["TDS Challan 281", "TDS Return 26Q"] : [];
  switch (entityKey) {
    case "C":
    case "D":
      return [
        "GSTR-1",
        "GSTR-3B",
        ...deducted,
        "Income Tax Return – Company",
        "AOC-4 Financial Statements",
        "MGT-7 Annual Return",
        ...(hasOtherAuditor(business)
          ? ["Internal Audit", "Payroll Processing", ...PAYROLL_RETURNS]
          : ["Statutory Audit", ...some(3, ...PAYROLL_RETURNS)]),
      ];
    case "L":
      return [
        ...quarterly,
        ...deducted,
        ...taxAudit,
        "Income Tax Return – Firm",
        "Form 11 Annual Return of an LLP",
        "Form 8 Accounts of an LLP",
      ];
    case "P":
      return [...quarterly, ...deducted, ...taxAudit, "Income Tax Return – Firm"];
    case "S":
      // Whoever is a client himself has one return for all that he earns.
      return [...quarterly, ...(individuals.has(people[0].name) ? [] : ["Income Tax Return – Individual"])];
    case "T":
      return [
        name.includes("Family") ? "Tax Audit (3CD)" : "Trust Audit (10B)",
        "Income Tax Return – Trust",
        ...(tan ? ["TDS Challan 281", "TDS Return 24Q"] : []),
      ];
    case "H":
      return ["Income Tax Return – HUF", ...some(2, "Advance Tax Instalment")];
    case "I":
      return ["Income Tax Return – Individual", ...some(2, "Advance Tax Instalment")];
  }
}

/** Here quarterly filers have two days more for their GSTR-3B. */
const NORTH_AND_EAST = new Set([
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

/** Where a client's terms differ from the service's own. */
function termsOf({ name, address, number }: Business, service: string) {
  // Who has many invoices pays more for them.
  const fee = service.startsWith("GSTR") && number % 5 === 0 ? { fee: 3500 } : {};
  if (service === "GSTR-3B (QRMP)" && NORTH_AND_EAST.has(address.state)) return { ...fee, ...by(24) };
  const due = dueInRegister(name, service);
  return { ...fee, ...(due && by(until(due))) };
}

/** Those who have left take nothing any more. */
export function fillEnrollments({ records, day }: Demo): void {
  const services = new Map(records.list("services").map((service) => [service.name, service.id]));
  const clients = new Map(records.list("clients").map((client) => [client.businessName, client]));
  // What was due before the firm began with its tasks here is nothing to begin any more.
  const firstMonth = day(-DAYS_OF_TASKS).slice(0, 7);
  for (const business of clientBusinesses) {
    const client = clients.get(business.name);
    // In a firm of last month he may be deleted, as may a service.
    if (client?.status !== "Active") continue;
    // What was due in the month in which he came, somebody else has still filed.
    const since = monthFrom(client.createdAt, 1);
    for (const name of servicesOf(business)) {
      const serviceId = services.get(name);
      if (!serviceId) continue;
      records.write("clientServiceEnrollments", {
        id: randomUUID(),
        clientId: client.id,
        serviceId,
        enabled: true,
        activeFrom: `${[since, firstMonth].sort()[1]}-01`,
        ...termsOf(business, name),
      });
    }
  }
}
