/**
 * What a "data.changed" event may name, each with what of the page's cache the change may show in: the first parts of its
 * keys, its own lists before all others.
 */
export const AFFECTED = {
  // Who does a task decides whose revenue it is.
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
    // These say what he is called.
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
    // A service sets the budget of its tasks' expenses.
    "taskExpenses",
    // These say what it is called.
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
  // Another account takes the place of a removed one.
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
  // What a task has cost goes by what its people cost.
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
  // These are seen by right alone. What is seen by whose it is, the server tells of when a right changes.
  roles: ["team", "employees", "services", "notices", "clientAssignees"],
  todos: ["todos"],
  notices: ["notices"],
  notes: ["notes"],
  dsc: ["dsc"],
  /** Apart from their registers: all their letterheads load again with them. */
  "secretarial-companies": ["secretarialCompanies"],
  secretarial: ["secretarial"],
  licenses: ["licenses"],
  "sprint-planner": ["sprintPlanner"],
  "agent-rules": ["agentRules"],
  "agent-message-templates": ["agentMessageTemplates"],
  // Shifts and holidays decide who is late or away, and the leave policy what is left to take.
  settings: [
    "settings",
    "serviceCategories",
    "clientGroupCategories",
    "passwordMasters",
    "attendance",
    "leave",
  ],
  /** Who takes part in which client's group. Messages have events of their own. */
  chat: ["chat"],
  "portal/documents": ["clientDocuments", "taskDocumentRequests", "tasks"],
  "portal/task-document-requests": ["taskDocumentRequests", "tasks", "clientDocuments"],
  "portal/profile": ["clients", "clientContacts"],
  "portal/invoices": ["invoices", "payments"],
} as const satisfies Record<string, readonly string[]>;
export type LiveResource = keyof typeof AFFECTED;
export const ALWAYS = ["home", "registers", "auditLog"] as const;

/** Told like a changed resource when members may see other records than before. */
export const SIGHT = "sight";
