import type { ServerContext } from "@server/api/defineHandlers";
import { createFirm } from "@server/business/firms";
import type { UnrestrictedFirm } from "@server/store/firm";
import type { TableName } from "@server/store/tables";
import type { StaffMember } from "@server/store/tables/team";
import { fillAgents } from "./agents";
import { fillAttendance } from "./attendance";
import { fillBillingOrgs } from "./billingOrgs";
import { sampleGstDatabase } from "./businesses";
import { fillClientGroups } from "./clientGroups";
import { fillClientPasswords } from "./clientPasswords";
import { fillClientRecords } from "./clientRecords";
import { fillClients } from "./clients";
import { fillConversations } from "./conversations";
import { fillDscs } from "./dsc";
import { fillEmailAccounts } from "./emailAccounts";
import { fillEnrollments } from "./enrollments";
import { onDay, workingDay } from "./holidays";
import { fillInvoices } from "./invoices";
import { fillLeads } from "./leads";
import { fillLeave } from "./leave";
import { fillLicenses } from "./licenses";
import { fillNotes } from "./notes";
import { fillNotices } from "./notices";
import { fillReimbursement } from "./reimbursement";
import { fillRoles } from "./roles";
import { fillSecretarial } from "./secretarial";
import { fillServices } from "./services";
import { fillSprintPlanner } from "./sprintPlanner";
import { fillStaff, OWNER } from "./staff";
import { fillTaskRecords } from "./taskRecords";
import { fillTasks } from "./tasks";
import { fillTimesheet } from "./timesheet";
import { fillTodos } from "./todos";

/** What fills the demo firm's tables: its people, and the days around today. */
export interface Demo {
  context: ServerContext;
  firmId: string;
  /** The firm's records, written without a trace in its log. */
  records: UnrestrictedFirm;
  /** The same records as that member saw and changed them at that instant: what he does stands in the log. */
  as: (name: string, instant: string) => UnrestrictedFirm;
  member: (name: string) => StaffMember;
  /** The day so many days from today, "2027-01-05". */
  day: (days: number) => string;
  /**
   * The instant at which clocks in India show that time on that day. If it was a day off, people did it on the last
   * working day before.
   */
  at: (days: number, time: string) => string;
}

/** Each fills what is still empty, so that a demo firm of last month gets what was built since. */
const fillers: { table: TableName; fill: (demo: Demo) => void }[] = [
  { table: "clients", fill: fillClients },
  { table: "clientGroups", fill: fillClientGroups },
  { table: "leads", fill: fillLeads },
  { table: "services", fill: fillServices },
  { table: "clientServiceEnrollments", fill: fillEnrollments },
  { table: "tasks", fill: fillTasks },
  { table: "taskChecklistItems", fill: fillTaskRecords },
  { table: "clientDocuments", fill: fillClientRecords },
  { table: "clientPasswords", fill: fillClientPasswords },
  { table: "dsc", fill: fillDscs },
  { table: "licenses", fill: fillLicenses },
  { table: "billingOrgs", fill: fillBillingOrgs },
  { table: "invoices", fill: fillInvoices },
  { table: "secretarialCompanies", fill: fillSecretarial },
  { table: "leave", fill: fillLeave },
  { table: "timesheet", fill: fillTimesheet },
  { table: "attendance", fill: fillAttendance },
  { table: "reimbursement", fill: fillReimbursement },
  { table: "sprintPlanner", fill: fillSprintPlanner },
  { table: "todos", fill: fillTodos },
  { table: "notes", fill: fillNotes },
  { table: "notices", fill: fillNotices },
  { table: "conversations", fill: fillConversations },
  { table: "emailAccounts", fill: fillEmailAccounts },
  { table: "agentRules", fill: fillAgents },
];

/** The firm that a newcomer signs in to, and others that wait for their review. */
export function createDemoFirm(context: ServerContext): void {
  const { store, clock } = context;
  store.runInTransaction(() => {
    const known = store.findInAllFirms("staff", { email: OWNER.email })[0];
    const owner = known ?? openFirm(context, "Iyer Qureshi & Co.", OWNER);
    const firmId = owner.firmId;
    const records = store.firm(firmId, { id: owner.id, now: clock.now });
    const member = (name: string) => records.list("staff").find(({ displayName }) => displayName === name)!;
    const day = (days: number) => clock.secondsFromNow((days + 5.5 / 24) * 24 * 60 * 60).slice(0, 10);
    const ids = new Map<string, string>();
    const idOf = (name: string) => {
      const id = ids.get(name) ?? member(name).id;
      ids.set(name, id);
      return id;
    };
    const demo: Demo = {
      context,
      firmId,
      records,
      member,
      as: (name, instant) => store.firm(firmId, { id: idOf(name), now: () => instant }),
      day,
      at: (days, time) => onDay(days < 0 ? workingDay(day(days), -1) : day(days), time),
    };
    if (!known) {
      fillRoles(demo);
      fillStaff(demo);
      createFirm(context, {
        name: "Menon Bhat LLP",
        owner: { name: "Kavita Menon", email: "kavita@menonbhat.example", mobile: "+919845011223" },
      });
    }
    // Samples are for this firm alone: others shall not take them for the truth.
    context.externalServices.getGstDatabase = (id) => (id === firmId ? sampleGstDatabase : undefined);
    for (const { table, fill } of fillers) {
      if (records.list(table).length > 0) continue;
      try {
        store.runInTransaction(() => fill(demo));
      } catch (error) {
        if (!known) throw error;
        // Somebody deleted or renamed what these build on. He shall get to his firm all the same.
        console.error(`The demo firm goes without ${table}.`, error);
      }
    }
  });
}

function openFirm(context: ServerContext, name: string, owner: typeof OWNER): StaffMember {
  const { firm, staff } = createFirm(context, { name, owner });
  context.store.server.write("firms", { ...firm, status: "active" });
  return staff;
}

/** Shows each message where the server was started, so that a newcomer finds the code. */
export function printServerMails(context: ServerContext): void {
  const { sendServerMail } = context;
  context.sendServerMail = async (message) => {
    await sendServerMail(message);
    const { to, subject, text } = message;
    process.stdout.write(`\n── Mail to ${to.join(", ")}: ${subject}\n${text}\n\n`);
  };
}
