import { type LeaveRequest, leaveRequestSchema } from "@/contract/leave";
import { shownAs, table } from "./table";

export type LeaveRecord = Omit<LeaveRequest, "employeeName" | "decidesHimself">;

export const leaveTables = {
  leave: table(shownAs<LeaveRecord>(leaveRequestSchema), {
    sight: { right: "attendanceLeave:view", people: ["userId"] },
    noun: "leave request",
    find: ["userId", "status"],
    // Whoever wants to know who is away reads only what hasn't ended before.
    order: "endDate",
    resource: "leave",
  }),
};
