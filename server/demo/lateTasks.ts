interface LateTask {
  service: string;
  /** The assignee's comment on the task. */
  reason: string;
}

/** The demo firm's only overdue returns, by client. */
export const LATE_TASKS: Record<string, LateTask> = {
  "Aarohan Textiles Private Limited": {
    service: "MGT-7 Annual Return",
    reason:
      "The numbers of Ketan Jariwala's and Meghna Shroff's shares overlap, so the list of shareholders can't be right. Vikram looks for the certificates, and we file as soon as he has them.",
  },
  "Hooghly Jute Bags Private Limited": {
    service: "TDS Return 26Q",
    reason:
      "Two contractors still owe us their PANs. Without them the department asks for 20 % instead of 2.",
  },
  "Lakshya Learning Rooms Private Limited": {
    service: "PF Return (ECR)",
    reason:
      "Three new teachers have no UAN yet, and the portal takes no return without it. Aadhaar copies asked for.",
  },
};
