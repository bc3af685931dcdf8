export const TODO_PRIORITIES = ["low", "medium", "high"] as const;
export type TodoPriority = (typeof TODO_PRIORITIES)[number];

export const TODO_STATUSES = ["open", "completed", "deleted"] as const;
export type TodoStatus = (typeof TODO_STATUSES)[number];

export const TODO_RECURRENCE_FREQUENCIES = [
  "daily",
  "weekly",
  "monthly",
  "quarterly",
  "half_yearly",
  "yearly",
  "every_2_years",
  "every_3_years",
] as const;
export type TodoRecurrenceFrequency = (typeof TODO_RECURRENCE_FREQUENCIES)[number];

export const TODO_RECURRENCE_ENDS_TYPES = ["never", "on_date", "after_n"] as const;
export type TodoRecurrenceEndsType = (typeof TODO_RECURRENCE_ENDS_TYPES)[number];

/** "recurring_master" lists the recurring to-dos themselves, not their occurrences. */
export const TODO_FILTERS = ["my", "important", "recurring_master", "completed", "deleted"] as const;
