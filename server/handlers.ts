import type { OperationId } from "@/contract/registry";
import type { Handler } from "./api/defineHandlers";
import { agentFireLog } from "./handlers/agentFireLog";
import { agentMessageTemplates } from "./handlers/agentMessageTemplates";
import { agentRules } from "./handlers/agentRules";
import { attendance } from "./handlers/attendance";
import { attendanceRegularization } from "./handlers/attendanceRegularization";
import { auditLog } from "./handlers/auditLog";
import { auth } from "./handlers/auth";
import { bankAccounts } from "./handlers/bankAccounts";
import { billingOrgs } from "./handlers/billingOrgs";
import { chat } from "./handlers/chat";
import { clientAgreements } from "./handlers/clientAgreements";
import { clientAssignees } from "./handlers/clientAssignees";
import { clientAuth } from "./handlers/clientAuth";
import { clientContacts } from "./handlers/clientContacts";
import { clientDocuments } from "./handlers/clientDocuments";
import { clientGroups } from "./handlers/clientGroups";
import { clientNotes } from "./handlers/clientNotes";
import { clientPasswords } from "./handlers/clientPasswords";
import { clientServiceEnrollments } from "./handlers/clientServiceEnrollments";
import { clients } from "./handlers/clients";
import { dsc } from "./handlers/dsc";
import { emailAccounts } from "./handlers/emailAccounts";
import { emailMessages } from "./handlers/emailMessages";
import { gstin } from "./handlers/gstin";
import { invoiceFollowUps } from "./handlers/invoiceFollowUps";
import { invoices } from "./handlers/invoices";
import { invoiceTaskLinks } from "./handlers/invoiceTaskLinks";
import { invoiceUserLinks } from "./handlers/invoiceUserLinks";
import { leads } from "./handlers/leads";
import { leave } from "./handlers/leave";
import { licenses } from "./handlers/licenses";
import { notes } from "./handlers/notes";
import { notices } from "./handlers/notices";
import { organizations } from "./handlers/organizations";
import { passwordMasters } from "./handlers/passwordMasters";
import { payments } from "./handlers/payments";
import { permissionOverrides } from "./handlers/permissionOverrides";
import { platformAdmin } from "./handlers/platformAdmin";
import { portal } from "./handlers/portal";
import { portalChat } from "./handlers/portalChat";
import { recurringInvoiceTemplates } from "./handlers/recurringInvoiceTemplates";
import { reimbursement } from "./handlers/reimbursement";
import { roles } from "./handlers/roles";
import { salesAnalytics } from "./handlers/salesAnalytics";
import { secretarialCompanies } from "./handlers/secretarialCompanies";
import { secretarialDocuments } from "./handlers/secretarialDocuments";
import { secretarialRecords } from "./handlers/secretarialRecords";
import { secretarialReportPdf } from "./handlers/secretarialReportPdf";
import { secretarialTemplates } from "./handlers/secretarialTemplates";
import { serviceCategories } from "./handlers/serviceCategories";
import { services } from "./handlers/services";
import { settings } from "./handlers/settings";
import { sprintPlanner } from "./handlers/sprintPlanner";
import { sync } from "./handlers/sync";
import { taskAttachments } from "./handlers/taskAttachments";
import { taskChecklistItems } from "./handlers/taskChecklistItems";
import { taskComments } from "./handlers/taskComments";
import { taskDocumentRequests } from "./handlers/taskDocumentRequests";
import { taskExpenses } from "./handlers/taskExpenses";
import { taskFeedback } from "./handlers/taskFeedback";
import { tasks } from "./handlers/tasks";
import { team } from "./handlers/team";
import { timesheet } from "./handlers/timesheet";
import { todos } from "./handlers/todos";
import { vault } from "./handlers/vault";

/** The handlers of all operations. A missing one doesn't compile. */
export const handlers: Record<OperationId, Handler> = {
  ...agentFireLog,
  ...agentMessageTemplates,
  ...agentRules,
  ...attendance,
  ...attendanceRegularization,
  ...auditLog,
  ...auth,
  ...bankAccounts,
  ...billingOrgs,
  ...chat,
  ...clientAgreements,
  ...clientAssignees,
  ...clientAuth,
  ...clientContacts,
  ...clientDocuments,
  ...clientGroups,
  ...clientNotes,
  ...clientPasswords,
  ...clients,
  ...clientServiceEnrollments,
  ...dsc,
  ...emailAccounts,
  ...emailMessages,
  ...gstin,
  ...invoiceFollowUps,
  ...invoices,
  ...invoiceTaskLinks,
  ...invoiceUserLinks,
  ...leads,
  ...leave,
  ...licenses,
  ...notes,
  ...notices,
  ...organizations,
  ...passwordMasters,
  ...payments,
  ...permissionOverrides,
  ...platformAdmin,
  ...portal,
  ...portalChat,
  ...recurringInvoiceTemplates,
  ...reimbursement,
  ...roles,
  ...salesAnalytics,
  ...secretarialCompanies,
  ...secretarialDocuments,
  ...secretarialRecords,
  ...secretarialReportPdf,
  ...secretarialTemplates,
  ...serviceCategories,
  ...services,
  ...settings,
  ...sprintPlanner,
  ...sync,
  ...taskAttachments,
  ...taskChecklistItems,
  ...taskComments,
  ...taskDocumentRequests,
  ...taskExpenses,
  ...taskFeedback,
  ...tasks,
  ...team,
  ...timesheet,
  ...todos,
  ...vault,
};
