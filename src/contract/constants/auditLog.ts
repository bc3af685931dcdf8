import type { GrantableModule } from "./permissions";

/**
 * The modules of the activity log. `records` are the types of record that belong to a module. To read their entries,
 * users need the "view" right on the module `viewedWith`.
 */
export const ACTIVITY_MODULES = {
  Tasks: {
    viewedWith: "task",
    records: [
      "task",
      "tasks",
      "taskAttachments",
      "taskChecklistItems",
      "taskComments",
      "taskDocumentRequests",
      "taskExpenses",
      "taskFeedback",
    ],
  },
  "Sprint Planner": {
    viewedWith: "sprintPlanner",
    records: ["sprintPlanner"],
  },
  Clients: {
    viewedWith: "clients",
    records: [
      "client",
      "clients",
      "clientContact",
      "clientContacts",
      "clientDocument",
      "clientDocuments",
      "clientAssignees",
      "clientServiceEnrollments",
      "notes",
    ],
  },
  "Client Groups": {
    viewedWith: "clientGroups",
    records: ["clientGroup", "clientGroups", "clientGroupCategory", "clientGroupCategories"],
  },
  Leads: {
    viewedWith: "leads",
    records: ["lead", "leads"],
  },
  Services: {
    viewedWith: "services",
    records: ["service", "services", "serviceCategory", "serviceCategories"],
  },
  DSC: {
    viewedWith: "dsc",
    records: ["dsc"],
  },
  Licenses: {
    viewedWith: "license",
    records: ["license", "licenses"],
  },
  Passwords: {
    viewedWith: "passwords",
    records: ["clientPassword", "clientPasswords", "passwordMaster", "passwordMasters", "secret", "vault"],
  },
  Invoices: {
    viewedWith: "invoices",
    records: [
      "invoice",
      "invoices",
      "payment",
      "payments",
      "recurringInvoiceTemplate",
      "recurringInvoiceTemplates",
      "invoiceFollowUps",
      "invoiceTaskLinks",
      "invoiceUserLinks",
      "billingOrg",
      "billingOrgs",
      "bankAccount",
      "bankAccounts",
    ],
  },
  Team: {
    viewedWith: "team",
    records: ["staff", "employee", "team", "permissions", "permissionOverrides", "roles"],
  },
  "Attendance & Leave": {
    viewedWith: "attendanceLeave",
    records: ["attendance", "attendanceRegularization", "leave"],
  },
  Reimbursement: {
    viewedWith: "attendanceLeave",
    records: ["reimbursement"],
  },
  Timesheet: {
    viewedWith: "timesheet",
    records: ["timesheet"],
  },
  Email: {
    viewedWith: "email",
    records: ["emailAccount", "emailAccounts", "emailMessage", "emailMessages"],
  },
  Chat: {
    viewedWith: "chat",
    records: ["chat"],
  },
  "To-Do": {
    viewedWith: "todo",
    records: ["todos"],
  },
  Agents: {
    viewedWith: "agents",
    records: ["agentRule", "agentRules", "agentMessageTemplate", "agentMessageTemplates"],
  },
  Notices: {
    viewedWith: "noticeManagement",
    records: ["notice", "notices"],
  },
  Settings: {
    viewedWith: "settings",
    records: ["settings", "tenant", "organizations"],
  },
  Account: {
    viewedWith: "team",
    records: ["auth"],
  },
} as const satisfies Record<string, { viewedWith: GrantableModule; records: readonly string[] }>;
