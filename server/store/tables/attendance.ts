import { type AttendanceRecord, attendanceRecordSchema } from "@/contract/attendance";
import {
  type AttendanceRegularization,
  attendanceRegularizationSchema,
} from "@/contract/attendanceRegularization";
import { shownAs, table } from "./table";

/** A day that somebody punched or an administrator set. What nothing is stored for is worked out when it is asked for. */
export interface AttendanceDay extends Omit<AttendanceRecord, "id" | "status" | "source"> {
  id: string;
  /** Only what an administrator has set. */
  status: AttendanceRecord["status"] | null;
  source: NonNullable<AttendanceRecord["source"]>;
  /** By the shift as it was at the punch-in. */
  isLate: boolean;
}

export type RegularizationRecord = Omit<AttendanceRegularization, "employeeName" | "decidesHimself">;

/** These stay when somebody leaves: his days belong to the firm's books. */
const sight = { right: "attendanceLeave:view", people: ["userId"] } as const;

export const attendanceTables = {
  attendance: table(shownAs<AttendanceDay>(attendanceRecordSchema), {
    sight,
    noun: "attendance",
    name: "date",
    find: ["userId"],
    order: "date",
    resource: "attendance",
  }),
  attendanceRegularization: table(shownAs<RegularizationRecord>(attendanceRegularizationSchema), {
    sight,
    noun: "correction of attendance",
    name: "date",
    find: ["userId", "status"],
    order: "-createdAt",
    resource: "attendance",
  }),
};
