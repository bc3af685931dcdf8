/** "lwp" is leave without pay. */
export const leaveTypes = ["casual", "sick", "earned", "lwp"] as const;
export type LeaveType = (typeof leaveTypes)[number];

export const leaveStatuses = ["pending", "approved", "rejected", "cancelled"] as const;
export type LeaveStatus = (typeof leaveStatuses)[number];
