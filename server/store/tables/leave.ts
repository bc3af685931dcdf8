import { type LeaveRequest, leaveRequestSchema } from "@/contract/leave";
import { storedAs, table } from "./table";

export type LeaveRecord = Omit<LeaveRequest, "employeeName" | "decidesHimself">;

export const leaveTables = {
  leave: table(storedAs<LeaveRecord>(leaveRequestSchema), {
    visibility: { right: "attendanceLeave:view", staffFields: ["userId"] },
    noun: "leave request",
    indexes: ["userId", "status"],
    // Sorted by the end date, so that finding out who is on leave needs only requests that haven't ended yet.
    order: "endDate",
    resource: "leave",
  }),
};
