import { defineHandlers, type StaffRequest } from "@server/api/defineHandlers";
import { getPendingRequestOrThrow, selfApprovalField } from "@server/business/requests";
import { formatRupees } from "@server/business/rupees";
import { checkDates } from "@server/store/clock";
import type { Firm } from "@server/store/firm";
import { getSetting } from "@server/store/settings";
import type { ReimbursementRecord } from "@server/store/tables/reimbursement";
import type { ReimbursementRequest, reimbursementOperations } from "@/contract/reimbursement";

const describe = (firm: Firm, claim: ReimbursementRecord): ReimbursementRequest => ({
  ...claim,
  ...selfApprovalField(firm, claim),
  employeeName: firm.namesById("staff").get(claim.userId) ?? null,
  clientName: firm.namesById("clients").get(claim.clientId ?? "") ?? null,
});

function decideOnClaim(
  request: StaffRequest,
  { id, userId, category, amount }: ReimbursementRecord,
  decision: Partial<ReimbursementRecord> & { status: "approved" | "rejected" },
): ReimbursementRequest {
  const { firm, caller, live } = request;
  const { status } = decision;
  const claimant = firm.nameOf("staff", userId);
  const logDetails = {
    happened: status,
    summary: `${status} a claim of ${claimant} for ${formatRupees(amount)}`,
  };
  const decided = firm.edit("reimbursement", id, decision, logDetails);
  if (userId !== caller.id && getSetting(firm, "notification_chat").reimbursementToUser) {
    live.sendNotification([userId], {
      kind: "reimbursement.decided",
      title: `Claim ${status}`,
      body: `${caller.displayName} ${status} your claim of ${formatRupees(amount)} for ${category}.`,
      target: { kind: "home" },
    });
  }
  return describe(firm, decided);
}

/** Reimbursement has no rights of its own. The right to approve leave includes the right to approve claims. */
export const reimbursement = defineHandlers<typeof reimbursementOperations>({
  "reimbursement.create": {
    right: "anyStaff",
    run: ({ firm, caller, clock }, claim) => {
      checkDates({ expenseDate: claim.expenseDate }, clock.today());
      const emptyFields = { clientId: null, description: null, receiptRef: null };
      const undecided = {
        status: "pending",
        approvedBy: null,
        approvedAt: null,
        rejectionReason: null,
      } as const;
      return describe(
        firm,
        firm.add("reimbursement", { ...emptyFields, ...claim, ...undecided, userId: caller.id }),
      );
    },
  },
  "reimbursement.approve": {
    right: "attendanceLeave:approve",
    run: (request, { id }) => {
      const { caller, clock } = request;
      const approval = { status: "approved", approvedBy: caller.id, approvedAt: clock.now() } as const;
      return decideOnClaim(request, getPendingRequestOrThrow(request, "reimbursement", id), approval);
    },
  },
  "reimbursement.reject": {
    right: "attendanceLeave:approve",
    run: (request, { id, reason = null }) =>
      decideOnClaim(request, getPendingRequestOrThrow(request, "reimbursement", id), {
        status: "rejected",
        rejectionReason: reason,
      }),
  },
  "reimbursement.list": {
    right: "anyStaff",
    run: ({ firm }, { id: userId, status }) => {
      const claims = firm.list("reimbursement", { userId, status });
      return { items: claims.map((claim) => describe(firm, claim)) };
    },
  },
});
