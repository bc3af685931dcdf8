import { formatRupees } from "@server/business/rupees";
import type { ReimbursementStatus } from "@/contract/constants/reimbursement";
import type { Demo } from "./demoFirm";

type Claim = [
  name: string,
  daysAgo: number,
  category: string,
  amount: number,
  description: string,
  status: ReimbursementStatus,
  isForClient?: boolean,
];

const CLAIMS: Claim[] = [
  ["Sameer Dutta", 3, "Travel", 1250, "Cab to the client's godown and back", "pending", true],
  ["Tanvi Menon", 2, "Office supplies", 486.5, "Toner for the compliance desk", "pending"],
  ["Joseph Baptista", 12, "Meals", 940, "Dinner during the stock count", "approved", true],
  ["Pooja Shetty", 19, "Travel", 320, "Metro to the registrar's office", "paid", true],
  ["Imran Shaikh", 26, "Meals", 2150, "Team lunch", "rejected"],
];

export function fillReimbursement({ as, records, member, day, at }: Demo): void {
  const clients = records.list("clients");
  for (const [
    index,
    [name, daysAgo, category, amount, description, status, isForClient],
  ] of CLAIMS.entries()) {
    const { id } = as(name, at(-daysAgo, "09:50")).add("reimbursement", {
      userId: member(name).id,
      clientId: isForClient ? clients[index].id : null,
      category,
      amount,
      expenseDate: day(-daysAgo - 1),
      description,
      receiptRef: null,
      status: "pending",
      approvedBy: null,
      approvedAt: null,
      rejectionReason: null,
    });
    if (status === "pending") continue;
    const manager = member("Nisha Kulkarni");
    const decidedAt = at(1 - daysAgo, "10:15");
    const decision =
      status === "rejected"
        ? { rejectionReason: "The firm pays for team lunches directly." }
        : { approvedBy: manager.id, approvedAt: decidedAt };
    const told = { happened: status, summary: `${status} a claim of ${name} for ${formatRupees(amount)}` };
    as(manager.displayName, decidedAt).edit("reimbursement", id, { status, ...decision }, told);
  }
}
