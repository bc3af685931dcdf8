/** The part in a task for which somebody is rated. */
export const taskFeedbackRoles = ["Assignee", "Reviewer"] as const;
export type TaskFeedbackRole = (typeof taskFeedbackRoles)[number];
