import { formatRupees } from "@server/business/rupees";
import type { ReimbursementStatus } from "@/contract/constants/reimbursement";
import type { DemoFirm } from "./demoFirm";

type ClaimRow = [
  name: string,
  daysAgo: number,
  category: string,
  amount: number,
  description: string,
  status: ReimbursementStatus,
  isForClient?: boolean,
];

const CLAIMS: ClaimRow[] = [
  ["Sameer Dutta", 3, "Travel", 1250, "Cab to the client's godown and back", "pending", true],
  ["Tanvi Menon", 2, "Office supplies", 486.5, "Toner for the compliance desk", "pending"],
  ["Joseph Baptista", 12, "Meals", 940, "Dinner during the stock count", "approved", true],
  ["Pooja Shetty", 19, "Travel", 320, "Metro to the registrar's office", "paid", true],
  ["Imran Shaikh", 26, "Meals", 2150, "Team lunch", "rejected"],
];

export function fillReimbursement({
  recordsAs,
  records,
  getStaffMember,
  dayFromToday,
  timestampAt,
}: DemoFirm): void {
  const clients = records.list("clients");
  for (const [
    index,
    [name, daysAgo, category, amount, description, status, isForClient],
  ] of CLAIMS.entries()) {
    const { id } = recordsAs(name, timestampAt(-daysAgo, "09:50")).add("reimbursement", {
      userId: getStaffMember(name).id,
      clientId: isForClient ? clients[index].id : null,
      category,
      amount,
      expenseDate: dayFromToday(-daysAgo - 1),
      description,
      receiptRef: null,
      status: "pending",
      approvedBy: null,
      approvedAt: null,
      rejectionReason: null,
    });
    if (status === "pending") continue;
    const manager = getStaffMember("Nisha Kulkarni");
    const decidedAt = timestampAt(1 - daysAgo, "10:15");
    const decision =
      status === "rejected"
        ? { rejectionReason: "The firm pays for team lunches directly." }
        : { approvedBy: manager.id, approvedAt: decidedAt };
    const logEntry = {
      happened: status,
      summary: `${status} a claim of ${name} for ${formatRupees(amount)}`,
    };
    recordsAs(manager.displayName, decidedAt).edit("reimbursement", id, { status, ...decision }, logEntry);
  }
}
