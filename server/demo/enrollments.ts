import { randomUUID } from "node:crypto";
import { type Business, clientBusinesses } from "./businesses";
import type { Demo } from "./demoFirm";
import { DAYS_OF_TASKS } from "./tasks";

/** What a client takes, by who he is. Of the last, only some do: one in so many. */
function servicesOf({ entity, registration, number }: Business): string[] {
  const some = (oneIn: number, ...services: string[]) => (number % oneIn === 0 ? services : []);
  if (entity.includes("Compan")) {
    return [
      "GSTR-1",
      "GSTR-3B",
      "TDS Challan 281",
      "TDS Return 26Q",
      "Income Tax Return – Company",
      "Statutory Audit",
      "AOC-4 Financial Statements",
      "MGT-7 Annual Return",
      ...some(3, "PF Return (ECR)", "ESI Contribution", "Payroll Processing"),
      ...some(4, "Internal Audit"),
    ];
  }
  if (entity === "Trust") return ["Tax Audit (3CD)", ...some(2, "TDS Return 24Q")];
  if (!registration) return ["Income Tax Return – Individual", ...some(2, "Advance Tax Instalment")];
  return [
    "GSTR-1 (QRMP)",
    ...some(2, "TDS Return 26Q"),
    ...some(3, "Bookkeeping"),
    "Income Tax Return – Individual",
  ];
}

/** The newest client, whose first filing is still to be begun. */
const NEWEST = clientBusinesses.length - 1;

export function fillEnrollments({ records, day }: Demo): void {
  const services = new Map(records.list("services").map((service) => [service.name, service]));
  const clients = new Map(records.list("clients").map((client) => [client.businessName, client]));
  // What was due before the firm began with its tasks here is nothing to begin any more.
  const firstMonth = day(31 - DAYS_OF_TASKS).slice(0, 7);
  const enroll = (business: Business, serviceName: string, more: object) => {
    const client = clients.get(business.name);
    const service = services.get(serviceName);
    // In a firm of last month either may be deleted.
    if (!client || !service) return;
    const since = client.createdAt.slice(0, 7);
    const activeFrom = `${service.frequency === "Yearly" || since > firstMonth ? since : firstMonth}-01`;
    records.write("clientServiceEnrollments", {
      id: randomUUID(),
      clientId: client.id,
      serviceId: service.id,
      enabled: true,
      activeFrom,
      ...more,
    });
  };
  for (const [index, business] of clientBusinesses.entries()) {
    if (index === NEWEST) {
      const activeFrom = `${day(0).slice(0, 7)}-01`;
      enroll(business, "GSTR-3B", { activeFrom, startDay: 1, targetDueDay: 20 });
      continue;
    }
    for (const service of servicesOf(business)) {
      // Who has many invoices pays more for them.
      enroll(business, service, service.startsWith("GSTR") && business.number % 5 === 0 ? { fee: 3500 } : {});
    }
  }
}
