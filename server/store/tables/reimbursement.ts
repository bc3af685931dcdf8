import { type ReimbursementRequest, reimbursementRequestSchema } from "@/contract/reimbursement";
import { shownAs, table } from "./table";

export type ReimbursementRecord = Omit<
  ReimbursementRequest,
  "employeeName" | "clientName" | "decidesHimself"
>;

export const reimbursementTables = {
  reimbursement: table(shownAs<ReimbursementRecord>(reimbursementRequestSchema), {
    refers: { clientId: "clients" },
    sight: { right: "attendanceLeave:view", people: ["userId"] },
    noun: "claim",
    name: "category",
    find: ["userId", "status", "expenseDate"],
    order: "-createdAt",
    resource: "reimbursement",
  }),
};
