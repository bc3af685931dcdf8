/**
 * The keys are the resources that a "data.changed" event can name. The values are the first parts of the query keys to
 * refresh, starting with the resource's own.
 */
export const AFFECTED = {
  // `salesAnalytics` counts revenue for the staff members who are assigned to the task.
  tasks: ["tasks", "sprintPlanner", "clients", "clientGroups", "invoiceLinks", "timesheet", "salesAnalytics"],
  "task-attachments": ["taskAttachments", "tasks", "taskExpenses"],
  "task-checklist-items": ["taskChecklistItems", "tasks"],
  "task-comments": ["taskComments", "tasks"],
  "task-document-requests": ["taskDocumentRequests", "tasks", "clientDocuments"],
  "task-expenses": ["taskExpenses", "tasks", "invoices", "salesAnalytics"],
  "task-feedback": ["taskFeedback", "tasks"],
  leads: ["leads", "clients"],
  clients: [
    "clients",
    "clientGroups",
    "tasks",
    "invoices",
    "payments",
    "leads",
    "clientServiceEnrollments",
    "secretarialCompanies",
    "agentRules",
    // The following queries contain the client's name.
    "clientPasswords",
    "dsc",
    "licenses",
    "reimbursement",
    "salesAnalytics",
    "sprintPlanner",
    "timesheet",
    "todos",
    "clientAssignees",
    "clientContacts",
  ],
  "client-groups": ["clientGroups", "clientGroupCategories", "clients"],
  "client-contacts": ["clientContacts", "clients"],
  "client-assignees": ["clientAssignees", "clients", "tasks"],
  "client-notes": ["clientNotes"],
  "client-passwords": ["clientPasswords", "passwordMasters"],
  "client-documents": ["clientDocuments", "taskDocumentRequests"],
  "client-agreements": ["clientAgreements"],
  "client-agreement-attachments": ["clientAgreements"],
  "client-service-enrollments": ["clientServiceEnrollments", "clients", "tasks"],
  services: [
    "services",
    "serviceCategories",
    "tasks",
    // A service sets the expense budget of its tasks.
    "taskExpenses",
    // The following queries contain the service's name.
    "salesAnalytics",
    "sprintPlanner",
  ],
  invoices: ["invoices", "invoiceLinks", "payments", "tasks", "clients", "clientGroups", "salesAnalytics"],
  payments: ["payments", "invoices", "clients", "clientGroups", "salesAnalytics"],
  "invoice-follow-ups": ["invoiceLinks", "invoices"],
  "invoice-task-links": ["invoiceLinks", "invoices", "tasks"],
  "invoice-user-links": ["invoiceLinks", "invoices"],
  "recurring-invoice-templates": ["recurringInvoiceTemplates", "invoices"],
  "billing-organizations": [
    "billingOrgs",
    "invoices",
    "payments",
    "clients",
    "clientGroups",
    "salesAnalytics",
  ],
  // If a bank account is deleted, its documents use another account.
  "bank-accounts": [
    "bankAccounts",
    "billingOrgs",
    "invoices",
    "recurringInvoiceTemplates",
    "clients",
    "clientGroups",
    "payments",
    "salesAnalytics",
  ],
  leave: ["leave", "attendance", "team", "employees"],
  attendance: ["attendance", "attendanceRegularization", "team", "employees"],
  reimbursement: ["reimbursement", "salesAnalytics"],
  timesheet: ["timesheet", "tasks", "salesAnalytics"],
  // `salesAnalytics` calculates the cost of tasks from the hourly cost of each staff member.
  team: [
    "team",
    "employees",
    "salesAnalytics",
    "attendance",
    "timesheet",
    "services",
    "notices",
    "clientAssignees",
    "clientNotes",
    "invoiceLinks",
    "leave",
    "sprintPlanner",
    "taskExpenses",
    "taskFeedback",
    "tasks",
    "todos",
  ],
  // Only data that users with the right see in full. For data that users see in part, the server sends further events
  // when a role changes.
  roles: ["team", "employees", "services", "notices", "clientAssignees"],
  todos: ["todos"],
  notices: ["notices"],
  notes: ["notes"],
  dsc: ["dsc"],
  /** Not part of `secretarial`, because loading the companies again also loads all their letterheads. */
  "secretarial-companies": ["secretarialCompanies"],
  secretarial: ["secretarial"],
  licenses: ["licenses"],
  "sprint-planner": ["sprintPlanner"],
  "agent-rules": ["agentRules"],
  "agent-message-templates": ["agentMessageTemplates"],
  // Attendance depends on the shifts and holidays, and leave balances depend on the leave policy.
  settings: [
    "settings",
    "serviceCategories",
    "clientGroupCategories",
    "passwordMasters",
    "attendance",
    "leave",
  ],
  /** For changes to the list of conversations. Messages have their own events. */
  chat: ["chat"],
  "portal/documents": ["clientDocuments", "taskDocumentRequests", "tasks"],
  "portal/task-document-requests": ["taskDocumentRequests", "tasks", "clientDocuments"],
  "portal/profile": ["clients", "clientContacts"],
  "portal/invoices": ["invoices", "payments"],
} as const satisfies Record<string, readonly string[]>;
export type LiveResource = keyof typeof AFFECTED;
/** The query keys that every "data.changed" event refreshes, by their first part. */
export const ALWAYS_AFFECTED = ["home", "registers", "auditLog"] as const;

/** Sent as the resource of a "data.changed" event when staff members can see other records than before. */
export const SIGHT = "sight";
