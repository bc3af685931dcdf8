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
import { timestampOnDay, toWorkingDay } from "./holidays";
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

/** Passed to the functions that fill the demo firm's tables. */
export interface DemoFirm {
  context: ServerContext;
  firmId: string;
  /** Use `write` to add records without entries in the audit log. */
  records: UnrestrictedFirm;
  /**
   * The same records, changed by a staff member at a certain time. The audit log's entries contain this name and time.
   */
  recordsAs: (staffName: string, timestamp: string) => UnrestrictedFirm;
  getStaffMember: (name: string) => StaffMember;
  /** Returns a date such as "2027-01-05". `days` is negative for past days. */
  dayFromToday: (days: number) => string;
  /**
   * Returns the timestamp of a time in India, `days` from today. If a past day was a day off, the last working day
   * before it is used.
   */
  timestampAt: (days: number, time: string) => string;
}

/**
 * Each function runs if its table is empty. So an existing demo firm also gets the data of tables that were added to
 * Kavlo later. The order matters, because many functions use the records of earlier ones.
 */
const tableFillers: { table: TableName; fill: (demo: DemoFirm) => void }[] = [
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

/**
 * Creates the demo firm, and a second firm that waits for approval. In an existing demo firm, fills the empty tables.
 */
export function createDemoFirm(context: ServerContext): void {
  const { store, clock } = context;
  store.runInTransaction(() => {
    const existingOwner = store.findInAllFirms("staff", { email: OWNER.email })[0];
    const owner = existingOwner ?? createActiveFirm(context, "Iyer Qureshi & Co.", OWNER);
    const firmId = owner.firmId;
    const records = store.firm(firmId, { id: owner.id, now: clock.now });
    const getStaffMember = (name: string) =>
      records.list("staff").find(({ displayName }) => displayName === name)!;
    const dayFromToday = (days: number) =>
      clock.secondsFromNow((days + 5.5 / 24) * 24 * 60 * 60).slice(0, 10);
    const staffIds = new Map<string, string>();
    const getStaffId = (name: string) => {
      const id = staffIds.get(name) ?? getStaffMember(name).id;
      staffIds.set(name, id);
      return id;
    };
    const demo: DemoFirm = {
      context,
      firmId,
      records,
      getStaffMember,
      recordsAs: (staffName, timestamp) =>
        store.firm(firmId, { id: getStaffId(staffName), now: () => timestamp }),
      dayFromToday,
      timestampAt: (days, time) =>
        timestampOnDay(days < 0 ? toWorkingDay(dayFromToday(days), -1) : dayFromToday(days), time),
    };
    if (!existingOwner) {
      fillRoles(demo);
      fillStaff(demo);
      createFirm(context, {
        name: "Menon Bhat LLP",
        owner: { name: "Kavita Menon", email: "kavita@menonbhat.example", mobile: "+919845011223" },
      });
    }
    // Other firms must not get the invented GST registrations.
    context.externalServices.getGstDatabase = (id) => (id === firmId ? sampleGstDatabase : undefined);
    for (const { table, fill } of tableFillers) {
      if (records.list(table).length > 0) continue;
      try {
        store.runInTransaction(() => fill(demo));
      } catch (error) {
        if (!existingOwner) throw error;
        // A user may have deleted or renamed records that this table needs. The firm must still open without it.
        console.error(
          `The demo firm has no data in "${table}", because other records were changed or deleted.`,
          error,
        );
      }
    }
  });
}

/** Creates a firm that is already approved. */
function createActiveFirm(context: ServerContext, name: string, owner: typeof OWNER): StaffMember {
  const { firm, staff } = createFirm(context, { name, owner });
  context.store.server.write("firms", { ...firm, status: "active" });
  return staff;
}

/** Also prints each mail in the terminal, so that new developers find their sign-in codes. */
export function printServerMails(context: ServerContext): void {
  const { sendServerMail } = context;
  context.sendServerMail = async (mail) => {
    await sendServerMail(mail);
    const { to, subject, text } = mail;
    process.stdout.write(`\n── Mail to ${to.join(", ")}: ${subject}\n${text}\n\n`);
  };
}
