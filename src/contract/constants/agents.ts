export const agentModules = ["task", "dsc", "license"] as const;
export type AgentModule = (typeof agentModules)[number];

/** Only "published" agents run. A "paused" agent was published and then switched off. */
export const agentStatuses = ["draft", "published", "paused"] as const;

export const agentFireStatuses = ["success", "partial", "failed", "skipped"] as const;
export type AgentFireStatus = (typeof agentFireStatuses)[number];

interface TriggerEvent {
  id: string;
  label: string;
}

export const TASK_TRIGGER_EVENTS: readonly TriggerEvent[] = [
  { id: "task.created", label: "Task Created" },
  { id: "task.unassigned", label: "Task Unassigned from a User" },
  { id: "task.commentTagged", label: "Tagged in a Comment" },
  { id: "task.nameOrDescriptionUpdated", label: "Task Name/Description Updated" },
  { id: "task.dueDateChanged", label: "Due Date Changed" },
  { id: "task.priorityChanged", label: "Priority Changed" },
  { id: "task.statusChanged", label: "Status Changed (e.g., Pending → In Progress)" },
  { id: "task.completed", label: "Task Completed" },
  { id: "task.overdue", label: "Task Overdue" },
];

export const AGENT_TRIGGER_EVENTS_BY_MODULE: Record<AgentModule, readonly TriggerEvent[]> = {
  task: TASK_TRIGGER_EVENTS,
  dsc: [{ id: "dsc.expiringSoon", label: "DSC Expiring Soon" }],
  license: [{ id: "license.expiringSoon", label: "License Expiring Soon" }],
};

export const AGENT_RECIPIENT_ROLES = [
  { id: "assignee", label: "Assignee", scope: "internal" },
  { id: "reviewer", label: "Reviewer", scope: "internal" },
  { id: "creator", label: "Creator", scope: "internal" },
  { id: "admin", label: "Admin", scope: "internal" },
  { id: "manager", label: "Manager", scope: "internal" },
  { id: "allTeamMembers", label: "All Team Members", scope: "internal" },
  { id: "client", label: "Client", scope: "external" },
] as const;
export type AgentRecipientRole = (typeof AGENT_RECIPIENT_ROLES)[number]["id"];

/** Variables for message texts. The texts contain them in double braces, such as "{{task_name}}". */
export const AGENT_MESSAGE_VARIABLES = [
  { token: "task_id", label: "Task ID" },
  { token: "task_name", label: "Task Name" },
  { token: "recipient_name", label: "Recipient Name" },
  { token: "assignee_name", label: "Assignee Name" },
  { token: "client_name", label: "Client Name" },
  { token: "service_name", label: "Service Name" },
  { token: "priority", label: "Priority" },
  { token: "status", label: "Status" },
  { token: "task_status", label: "Task Status" },
  { token: "reviewer", label: "Reviewer" },
  { token: "reviewer_name", label: "Reviewer Name" },
  { token: "sender_name", label: "Sender Name" },
  { token: "sub_status", label: "Sub Status" },
  { token: "task_sub_status", label: "Task Sub Status" },
  { token: "subtask_name", label: "Subtask Name" },
  { token: "subtask_status", label: "Subtask Status" },
  { token: "total_hours", label: "Total Hours" },
  { token: "sub_task", label: "Sub Task" },
  { token: "timesheet_amount", label: "Timesheet Amount" },
  { token: "particulars", label: "Particulars" },
  { token: "transaction_type", label: "Transaction Type" },
  { token: "paid_by", label: "Paid By" },
  { token: "expense_date", label: "Expense Date" },
  { token: "assignee_email", label: "Assignee Email" },
  { token: "assignee_phone", label: "Assignee Phone" },
  { token: "reviewer_email", label: "Reviewer Email" },
  { token: "created_by", label: "Created By" },
  { token: "creation_date", label: "Creation Date" },
  { token: "due_date", label: "Due Date" },
  { token: "description", label: "Description" },
  { token: "your_name", label: "Your Name" },
  { token: "firm_name", label: "Firm Name" },
  { token: "primary_contact_name", label: "Primary Contact Name" },
  { token: "task_due_date", label: "Task Due Date" },
  { token: "task_start_date", label: "Task Start Date" },
  { token: "your_firm_name", label: "Your Firm Name" },
  { token: "task_title", label: "Task Title (alias of Task Name)" },
  { token: "start_date", label: "Start Date (alias of Task Start Date)" },
  { token: "total_time", label: "Total Time (alias of Total Hours)" },
  { token: "total_expense", label: "Total Expense (alias of expense amount)" },
  { token: "task_priority", label: "Task Priority (alias of Priority)" },
  { token: "commented_by", label: "Commented By (alias of Sender Name)" },
  { token: "comment", label: "Comment" },
  { token: "file_name", label: "File Name" },
  { token: "compliance_period", label: "Compliance Period" },
  { token: "filed_date", label: "Filed Date" },
  { token: "filing_reference_no", label: "Filing Reference No" },
  { token: "filing_period", label: "Filing Period" },
] as const;
export type AgentMessageToken = (typeof AGENT_MESSAGE_VARIABLES)[number]["token"];
