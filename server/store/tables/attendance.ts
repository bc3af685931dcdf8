import { type AttendanceRecord, attendanceRecordSchema } from "@/contract/attendance";
import {
  type AttendanceRegularization,
  attendanceRegularizationSchema,
} from "@/contract/attendanceRegularization";
import { storedAs, table } from "./table";

/**
 * A day on which a staff member clocked in, or whose status an administrator has set. The status of all other days is
 * computed when it is requested.
 */
export interface AttendanceDay extends Omit<AttendanceRecord, "id" | "status" | "source"> {
  id: string;
  /** The status that an administrator has set, or null. */
  status: AttendanceRecord["status"] | null;
  source: NonNullable<AttendanceRecord["source"]>;
  /** According to the member's shift at the time of the clock-in. */
  isLate: boolean;
}

export type RegularizationRecord = Omit<AttendanceRegularization, "employeeName" | "decidesHimself">;

/** `userId` isn't a parent reference, so that attendance records remain when a staff member is deleted. */
const visibility = { right: "attendanceLeave:view", staffFields: ["userId"] } as const;

export const attendanceTables = {
  attendance: table(storedAs<AttendanceDay>(attendanceRecordSchema), {
    visibility,
    noun: "attendance",
    name: "date",
    indexes: ["userId"],
    order: "date",
    resource: "attendance",
  }),
  attendanceRegularization: table(storedAs<RegularizationRecord>(attendanceRegularizationSchema), {
    visibility,
    noun: "attendance correction",
    name: "date",
    indexes: ["userId", "status"],
    order: "-createdAt",
    resource: "attendance",
  }),
};
