import type { LiveResource } from "@/contract/choices/liveResources";
import { refresh } from "./queryClient";

/** What of the cache a change may show in: the first parts of its keys. */
const AFFECTED: Record<LiveResource, readonly string[]> = {
  tasks: ["tasks", "sprintPlanner", "clients", "invoiceLinks", "timesheet"],
  "task-attachments": ["taskAttachments", "tasks"],
  "task-checklist-items": ["taskChecklistItems", "tasks"],
  "task-comments": ["taskComments", "tasks"],
  "task-document-requests": ["taskDocumentRequests", "tasks", "clientDocuments"],
  "task-expenses": ["taskExpenses", "tasks", "invoices"],
  "task-feedback": ["taskFeedback", "tasks"],
  leads: ["leads", "clients"],
  clients: ["clients", "clientGroups", "tasks", "invoices", "leads"],
  "client-groups": ["clientGroups", "clientGroupCategories", "clients"],
  "client-contacts": ["clientContacts", "clients"],
  "client-assignees": ["clientAssignees", "clients", "tasks"],
  "client-notes": ["clientNotes"],
  "client-passwords": ["clientPasswords", "passwordMasters"],
  "client-documents": ["clientDocuments"],
  "client-agreements": ["clientAgreements"],
  "client-agreement-attachments": ["clientAgreements"],
  "client-service-enrollments": ["clientServiceEnrollments", "clients", "tasks"],
  services: ["services", "serviceCategories", "tasks", "clientServiceEnrollments"],
  invoices: ["invoices", "invoiceLinks", "payments", "tasks", "clients", "salesAnalytics"],
  payments: ["payments", "invoices", "salesAnalytics"],
  "invoice-follow-ups": ["invoices"],
  "invoice-task-links": ["invoiceLinks", "invoices", "tasks"],
  "invoice-user-links": ["invoiceLinks", "invoices"],
  "recurring-invoice-templates": ["recurringInvoiceTemplates", "invoices"],
  "billing-organizations": ["billingOrgs"],
  "bank-accounts": ["bankAccounts", "billingOrgs"],
  leave: ["leave", "attendance", "team", "employees"],
  attendance: ["attendance", "attendanceRegularization", "team", "employees"],
  reimbursement: ["reimbursement"],
  timesheet: ["timesheet", "tasks"],
  team: ["team", "employees"],
  roles: ["team", "employees"],
  todos: ["todos"],
  notices: ["notices"],
  notes: ["notes"],
  dsc: ["dsc"],
  secretarial: ["secretarial"],
  licenses: ["licenses"],
  "sprint-planner": ["sprintPlanner"],
  "agent-rules": ["agentRules"],
  "agent-message-templates": ["agentMessageTemplates"],
  settings: ["settings", "serviceCategories", "clientGroupCategories", "passwordMasters"],
  "portal/documents": ["clientDocuments", "taskDocumentRequests", "tasks"],
  "portal/task-document-requests": ["taskDocumentRequests", "tasks", "clientDocuments"],
  "portal/profile": ["clients", "clientContacts"],
  "portal/invoices": ["invoices", "payments"],
};
const ALWAYS = ["home", "registers", "auditLog"];
/** Chat has events of its own, and reading a mailbox is slow. */
const NEVER_BROAD = ["chat", "emailMessages", "emailThread", "emailFolderCounts", "emailAccounts"];
const DEBOUNCE_MS = 400;

const isKnown = (resource: string): resource is LiveResource => Object.hasOwn(AFFECTED, resource);

/** What has changed since the timer was started. */
let batch: Set<string> | undefined;

function refreshBatch(changed: Set<string>): void {
  const roots = new Set([
    ...ALWAYS,
    ...[...changed].filter(isKnown).flatMap((resource) => AFFECTED[resource]),
  ]);
  const isBroad = ![...changed].every(isKnown);
  refresh({
    predicate: ({ queryKey }) => {
      const root = String(queryKey[0]);
      return isBroad ? !NEVER_BROAD.includes(root) : roots.has(root);
    },
  });
}

/** Loads again what shows the changed resource, together with all that changes in the next moment. */
export function scheduleLiveRefresh(resource: string): void {
  if (batch) {
    batch.add(resource);
    return;
  }
  const changed = new Set([resource]);
  batch = changed;
  setTimeout(() => {
    batch = undefined;
    refreshBatch(changed);
  }, DEBOUNCE_MS);
}
