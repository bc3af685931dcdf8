import { agentFireLogOperations } from "./agentFireLog";
import { agentMessageTemplateOperations } from "./agentMessageTemplates";
import { agentRuleOperations } from "./agentRules";
import { attendanceOperations } from "./attendance";
import { attendanceRegularizationOperations } from "./attendanceRegularization";
import { auditLogOperations } from "./auditLog";
import { type AuthenticatedUser, authOperations } from "./auth";
import { bankAccountOperations } from "./bankAccounts";
import { billingOrgOperations } from "./billingOrgs";
import { chatOperations } from "./chat";
import { clientAgreementOperations } from "./clientAgreements";
import { clientAssigneeOperations } from "./clientAssignees";
import { clientAuthOperations } from "./clientAuth";
import { clientContactOperations } from "./clientContacts";
import { clientDocumentOperations } from "./clientDocuments";
import { clientGroupOperations } from "./clientGroups";
import { clientNoteOperations } from "./clientNotes";
import { clientPasswordOperations } from "./clientPasswords";
import { clientServiceEnrollmentOperations } from "./clientServiceEnrollments";
import { clientOperations } from "./clients";
import { dscOperations } from "./dsc";
import { emailAccountOperations } from "./emailAccounts";
import { emailMessageOperations } from "./emailMessages";
import { gstinOperations } from "./gstin";
import { invoiceFollowUpOperations } from "./invoiceFollowUps";
import { invoiceOperations } from "./invoices";
import { invoiceTaskLinkOperations } from "./invoiceTaskLinks";
import { invoiceUserLinkOperations } from "./invoiceUserLinks";
import { leadOperations } from "./leads";
import { leaveOperations } from "./leave";
import { licenseOperations } from "./licenses";
import { noteOperations } from "./notes";
import { noticeOperations } from "./notices";
import type { InputOf, Operation, Operations, OutputOf, ParsedInputOf } from "./operation";
import { organizationOperations } from "./organizations";
import { passwordMasterOperations } from "./passwordMasters";
import { paymentOperations } from "./payments";
import { permissionOverrideOperations } from "./permissionOverrides";
import { platformAdminOperations } from "./platformAdmin";
import { portalOperations } from "./portal";
import { portalChatOperations } from "./portalChat";
import { recurringInvoiceTemplateOperations } from "./recurringInvoiceTemplates";
import { reimbursementOperations } from "./reimbursement";
import { roleOperations } from "./roles";
import { salesAnalyticsOperations } from "./salesAnalytics";
import { secretarialCompanyOperations } from "./secretarialCompanies";
import { secretarialDocumentOperations } from "./secretarialDocuments";
import { secretarialRecordOperations } from "./secretarialRecords";
import { secretarialReportPdfOperations } from "./secretarialReportPdf";
import { secretarialTemplateOperations } from "./secretarialTemplates";
import { serviceCategoryOperations } from "./serviceCategories";
import { serviceOperations } from "./services";
import { settingsOperations } from "./settings";
import { sprintPlannerOperations } from "./sprintPlanner";
import { syncOperations } from "./sync";
import { taskAttachmentOperations } from "./taskAttachments";
import { taskChecklistItemOperations } from "./taskChecklistItems";
import { taskCommentOperations } from "./taskComments";
import { taskDocumentRequestOperations } from "./taskDocumentRequests";
import { taskExpenseOperations } from "./taskExpenses";
import { taskFeedbackOperations } from "./taskFeedback";
import { taskOperations } from "./tasks";
import { teamOperations } from "./team";
import { timesheetOperations } from "./timesheet";
import { todoOperations } from "./todos";
import { vaultOperations } from "./vault";

const operations = {
  ...agentFireLogOperations,
  ...agentMessageTemplateOperations,
  ...agentRuleOperations,
  ...attendanceOperations,
  ...attendanceRegularizationOperations,
  ...auditLogOperations,
  ...authOperations,
  ...bankAccountOperations,
  ...billingOrgOperations,
  ...chatOperations,
  ...clientAgreementOperations,
  ...clientAssigneeOperations,
  ...clientAuthOperations,
  ...clientContactOperations,
  ...clientDocumentOperations,
  ...clientGroupOperations,
  ...clientNoteOperations,
  ...clientOperations,
  ...clientPasswordOperations,
  ...clientServiceEnrollmentOperations,
  ...dscOperations,
  ...emailAccountOperations,
  ...emailMessageOperations,
  ...gstinOperations,
  ...invoiceFollowUpOperations,
  ...invoiceOperations,
  ...invoiceTaskLinkOperations,
  ...invoiceUserLinkOperations,
  ...leadOperations,
  ...leaveOperations,
  ...licenseOperations,
  ...noteOperations,
  ...noticeOperations,
  ...organizationOperations,
  ...passwordMasterOperations,
  ...paymentOperations,
  ...permissionOverrideOperations,
  ...platformAdminOperations,
  ...portalChatOperations,
  ...portalOperations,
  ...recurringInvoiceTemplateOperations,
  ...reimbursementOperations,
  ...roleOperations,
  ...salesAnalyticsOperations,
  ...secretarialCompanyOperations,
  ...secretarialDocumentOperations,
  ...secretarialRecordOperations,
  ...secretarialReportPdfOperations,
  ...secretarialTemplateOperations,
  ...serviceCategoryOperations,
  ...serviceOperations,
  ...settingsOperations,
  ...sprintPlannerOperations,
  ...syncOperations,
  ...taskAttachmentOperations,
  ...taskChecklistItemOperations,
  ...taskCommentOperations,
  ...taskDocumentRequestOperations,
  ...taskExpenseOperations,
  ...taskFeedbackOperations,
  ...taskOperations,
  ...teamOperations,
  ...timesheetOperations,
  ...todoOperations,
  ...vaultOperations,
};
type AllOperations = typeof operations;

export type OperationId = keyof AllOperations;
/** The operations that don't only read. */
export type ChangeId = {
  [Id in OperationId]: AllOperations[Id]["method"] extends "POST" ? Id : never;
}[OperationId];
/** What a caller sends, such as `Input<"clients.create">`. */
export type Input<Id extends OperationId> = InputOf<AllOperations[Id]>;
/** What the server's handler gets: the input after validation, defaults filled in. */
export type ParsedInput<Id extends OperationId> = ParsedInputOf<AllOperations[Id]>;
export type Output<Id extends OperationId> = OutputOf<AllOperations[Id]>;

export interface OperationDefinition extends Operation {
  id: OperationId;
}
const defineOperation = (definition: OperationDefinition): OperationDefinition => definition;

// The cast spares the compiler a comparison of every shape with the widest one, half of its time here.
const entries = Object.entries(operations as unknown as Operations);
/** Every operation of the API server by its id. A map, so that an id like "constructor" finds nothing. */
export const operationRegistry: ReadonlyMap<string, OperationDefinition> = new Map(
  entries.map(([id, operation]) => [id, defineOperation({ id: id as OperationId, ...operation })]),
);

type WithoutDevice<Id extends OperationId> = Omit<Input<Id>, "deviceId" | "deviceName">;
/** Where the host answers the page itself: it adds the device, and keeps the tokens to itself. */
interface HostAnswers {
  "auth.requestOtp": { input: WithoutDevice<"auth.requestOtp">; output: Output<"auth.requestOtp"> };
  "auth.verifyOtp": { input: WithoutDevice<"auth.verifyOtp">; output: { user: AuthenticatedUser } };
  "auth.refresh": { input: Input<"auth.me">; output: { authenticated: boolean } };
  /** Without the server, he is who he was when it last said so. A page that says it is connected keeps its connection. */
  "auth.me": { input: { isConnected?: boolean }; output: AuthenticatedUser & { isAsLastKnown?: boolean } };
  "auth.logout": { input: Input<"auth.me">; output: Output<"auth.logout"> };
  "organizations.registerRequestOtp": {
    input: WithoutDevice<"organizations.registerRequestOtp">;
    output: Output<"organizations.registerRequestOtp">;
  };
  "organizations.registerVerify": {
    input: WithoutDevice<"organizations.registerVerify">;
    output: { user: AuthenticatedUser };
  };
}
/** What the page sends, and gets, for an operation. */
export type PageInput<Id extends OperationId> = Id extends keyof HostAnswers
  ? HostAnswers[Id]["input"]
  : Input<Id>;
export type PageOutput<Id extends OperationId> = Id extends keyof HostAnswers
  ? HostAnswers[Id]["output"]
  : Output<Id>;
