import { type ReimbursementRequest, reimbursementRequestSchema } from "@/contract/reimbursement";
import { storedAs, table } from "./table";

export type ReimbursementRecord = Omit<
  ReimbursementRequest,
  "employeeName" | "clientName" | "decidesHimself"
>;

export const reimbursementTables = {
  reimbursement: table(storedAs<ReimbursementRecord>(reimbursementRequestSchema), {
    references: { clientId: "clients" },
    visibility: { right: "attendanceLeave:view", staffFields: ["userId"] },
    noun: "claim",
    name: "category",
    indexes: ["userId", "status", "expenseDate"],
    order: "-createdAt",
    resource: "reimbursement",
  }),
};
