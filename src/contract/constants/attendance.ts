export const attendanceStatuses = [
  "present",
  "late",
  "absent",
  "half_day",
  "on_leave",
  "holiday",
  "weekend",
] as const;
export type AttendanceStatus = (typeof attendanceStatuses)[number];

/** "self": the staff member punched in or out. "admin_override": an administrator changed the day. */
export const attendanceSources = ["self", "admin_override"] as const;

export const workLocations = ["office", "home", "unknown"] as const;
export type WorkLocation = (typeof workLocations)[number];

export const regularizationStatuses = ["pending", "approved", "rejected"] as const;
