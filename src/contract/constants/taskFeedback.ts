/** The role in the task for which a staff member is rated. */
export const taskFeedbackRoles = ["Assignee", "Reviewer"] as const;
export type TaskFeedbackRole = (typeof taskFeedbackRoles)[number];
