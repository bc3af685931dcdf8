import type { OperationId } from "@/contract/registry";
import { agentFireLog } from "./areas/agentFireLog";
import { agentMessageTemplates } from "./areas/agentMessageTemplates";
import { agentRules } from "./areas/agentRules";
import { attendance } from "./areas/attendance";
import { attendanceRegularization } from "./areas/attendanceRegularization";
import { auditLog } from "./areas/auditLog";
import { auth } from "./areas/auth";
import { bankAccounts } from "./areas/bankAccounts";
import { billingOrgs } from "./areas/billingOrgs";
import { chat } from "./areas/chat";
import { clientAgreements } from "./areas/clientAgreements";
import { clientAssignees } from "./areas/clientAssignees";
import { clientAuth } from "./areas/clientAuth";
import { clientContacts } from "./areas/clientContacts";
import { clientDocuments } from "./areas/clientDocuments";
import { clientGroups } from "./areas/clientGroups";
import { clientNotes } from "./areas/clientNotes";
import { clientPasswords } from "./areas/clientPasswords";
import { clientServiceEnrollments } from "./areas/clientServiceEnrollments";
import { clients } from "./areas/clients";
import { dsc } from "./areas/dsc";
import { emailAccounts } from "./areas/emailAccounts";
import { emailMessages } from "./areas/emailMessages";
import { gstin } from "./areas/gstin";
import { invoiceFollowUps } from "./areas/invoiceFollowUps";
import { invoices } from "./areas/invoices";
import { invoiceTaskLinks } from "./areas/invoiceTaskLinks";
import { invoiceUserLinks } from "./areas/invoiceUserLinks";
import { leads } from "./areas/leads";
import { leave } from "./areas/leave";
import { licenses } from "./areas/licenses";
import { notes } from "./areas/notes";
import { notices } from "./areas/notices";
import { organizations } from "./areas/organizations";
import { passwordMasters } from "./areas/passwordMasters";
import { payments } from "./areas/payments";
import { permissionOverrides } from "./areas/permissionOverrides";
import { platformAdmin } from "./areas/platformAdmin";
import { portal } from "./areas/portal";
import { portalChat } from "./areas/portalChat";
import { recurringInvoiceTemplates } from "./areas/recurringInvoiceTemplates";
import { reimbursement } from "./areas/reimbursement";
import { roles } from "./areas/roles";
import { salesAnalytics } from "./areas/salesAnalytics";
import { secretarialCompanies } from "./areas/secretarialCompanies";
import { secretarialDocuments } from "./areas/secretarialDocuments";
import { secretarialRecords } from "./areas/secretarialRecords";
import { secretarialReportPdf } from "./areas/secretarialReportPdf";
import { secretarialTemplates } from "./areas/secretarialTemplates";
import { serviceCategories } from "./areas/serviceCategories";
import { services } from "./areas/services";
import { settings } from "./areas/settings";
import { sprintPlanner } from "./areas/sprintPlanner";
import { sync } from "./areas/sync";
import { taskAttachments } from "./areas/taskAttachments";
import { taskChecklistItems } from "./areas/taskChecklistItems";
import { taskComments } from "./areas/taskComments";
import { taskDocumentRequests } from "./areas/taskDocumentRequests";
import { taskExpenses } from "./areas/taskExpenses";
import { taskFeedback } from "./areas/taskFeedback";
import { tasks } from "./areas/tasks";
import { team } from "./areas/team";
import { timesheet } from "./areas/timesheet";
import { todos } from "./areas/todos";
import { vault } from "./areas/vault";
import type { Answer } from "./door/answers";

/** The answers of every area. An operation without one doesn't compile. */
export const areas: Record<OperationId, Answer> = {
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
