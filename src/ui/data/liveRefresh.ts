import type { QueryFilters } from "@tanstack/react-query";
import type { LiveResource } from "@/contract/choices/liveResources";
import { markOld, refresh, refreshOld } from "./refresh";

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
  "invoice-follow-ups": ["invoiceLinks", "invoices"],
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

const underRoots = (isMeant: (root: string) => boolean): QueryFilters => ({
  predicate: ({ queryKey }) => isMeant(String(queryKey[0])),
});

let isScheduled = false;
/** How many rows of changes this window is making. */
let rows = 0;

function refreshSoon(): void {
  if (isScheduled) return;
  isScheduled = true;
  setTimeout(() => {
    isScheduled = false;
    if (rows > 0 || refreshOld()) refreshSoon();
  }, DEBOUNCE_MS);
}

/** Loads again what shows the changed resource, together with all that changes in the next moment. */
export function scheduleLiveRefresh(resource: string): void {
  const roots = isKnown(resource) && [...AFFECTED[resource], ...ALWAYS];
  markOld(underRoots((root) => (roots ? roots.includes(root) : !NEVER_BROAD.includes(root))));
  refreshSoon();
}

/** The first roots of all rows: each is some resource's own. */
const LEADING = new Set(Object.values(AFFECTED).map(([root]) => root));

/**
 * Shows a change that this window made. The resource's own lists load at once, and the promise waits for them; what
 * else the change may show in follows together with what the server tells of.
 */
export function showChange(resource: LiveResource): Promise<void> {
  scheduleLiveRefresh(resource);
  const [first, ...others] = AFFECTED[resource];
  const own = [first, ...others.filter((root) => !LEADING.has(root))];
  return refresh(underRoots((root) => own.includes(root)));
}

/** Shows many changes that this window makes in a row: once, at their end. */
export async function showChangesOnce(resource: LiveResource, make: () => Promise<void>): Promise<void> {
  rows += 1;
  try {
    await make();
  } finally {
    rows -= 1;
  }
  await showChange(resource);
}
