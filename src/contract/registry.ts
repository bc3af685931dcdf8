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
/** The operations with the method POST. */
export type MutationId = {
  [Id in OperationId]: AllOperations[Id]["method"] extends "POST" ? Id : never;
}[OperationId];
/** What the caller sends, such as `Input<"clients.create">`. */
export type Input<Id extends OperationId> = InputOf<AllOperations[Id]>;
/** What the server's handler gets: the validated input, with defaults filled in. */
export type ParsedInput<Id extends OperationId> = ParsedInputOf<AllOperations[Id]>;
export type Output<Id extends OperationId> = OutputOf<AllOperations[Id]>;

export interface OperationDefinition extends Operation {
  id: OperationId;
}
/** Only checks the type of `definition`. */
const defineOperation = (definition: OperationDefinition): OperationDefinition => definition;

// Without the cast, the compiler compares each schema with the most general one, which takes half of its time for this
// file.
const operationEntries = Object.entries(operations as unknown as Operations);
/** All operations by their id. This is a map, so that an id like "constructor" finds nothing. */
export const operationRegistry: ReadonlyMap<string, OperationDefinition> = new Map(
  operationEntries.map(([id, operation]) => [id, defineOperation({ id: id as OperationId, ...operation })]),
);

type InputWithoutDevice<Id extends OperationId> = Omit<Input<Id>, "deviceId" | "deviceName">;
/**
 * The operations that the main process handles itself. It adds the device, and doesn't give the tokens to the renderer.
 */
interface MainProcessOperations {
  "auth.requestOtp": { input: InputWithoutDevice<"auth.requestOtp">; output: Output<"auth.requestOtp"> };
  "auth.verifyOtp": { input: InputWithoutDevice<"auth.verifyOtp">; output: { user: AuthenticatedUser } };
  "auth.refresh": { input: Input<"auth.me">; output: { authenticated: boolean } };
  /**
   * If the server can't be reached, the answer is the cached user, with `isAsLastKnown`. `isConnected` keeps the
   * existing live connection instead of opening a new one.
   */
  "auth.me": { input: { isConnected?: boolean }; output: AuthenticatedUser & { isAsLastKnown?: boolean } };
  "auth.logout": { input: Input<"auth.me">; output: Output<"auth.logout"> };
  "organizations.registerRequestOtp": {
    input: InputWithoutDevice<"organizations.registerRequestOtp">;
    output: Output<"organizations.registerRequestOtp">;
  };
  "organizations.registerVerify": {
    input: InputWithoutDevice<"organizations.registerVerify">;
    output: { user: AuthenticatedUser };
  };
}
/** The input of an operation in the renderer. It differs from `Input` for `MainProcessOperations`. */
export type RendererInput<Id extends OperationId> = Id extends keyof MainProcessOperations
  ? MainProcessOperations[Id]["input"]
  : Input<Id>;
export type RendererOutput<Id extends OperationId> = Id extends keyof MainProcessOperations
  ? MainProcessOperations[Id]["output"]
  : Output<Id>;
