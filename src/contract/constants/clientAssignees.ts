export const clientAssigneeRoles = ["Assignee", "Auditor"] as const;
export type ClientAssigneeRole = (typeof clientAssigneeRoles)[number];
