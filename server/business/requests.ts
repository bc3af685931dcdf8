import type { StaffRequest } from "@server/api/defineHandlers";
import { canSignIn, getGrantedScope, getStaffRights, resolveScope } from "@server/api/rights";
import type { Firm } from "@server/store/firm";
import { Refusal } from "@server/store/refusal";
import type { RecordOf } from "@server/store/tables";

type RequestTable = "attendanceRegularization" | "leave" | "reimbursement";

export function getPendingRequestOrThrow<Table extends RequestTable>(
  { firm, caller }: StaffRequest,
  table: Table,
  id: string,
): RecordOf<Table> {
  const request = firm.getOrThrow(table, id);
  refuseSelfApproval(firm, caller.id, request.userId);
  if (request.status !== "pending") {
    throw new Refusal("conflict", `This request is already ${request.status}.`);
  }
  return request;
}

export function refuseSelfApproval(firm: Firm, callerId: string, userId: string): void {
  if (callerId !== userId || canApproveOwnRequests(firm, userId)) return;
  throw new Refusal(
    "forbidden",
    "You can't approve or reject your own requests, or change your own attendance. Ask a colleague who can do this.",
  );
}

/** Only the firm's owner may approve their own requests, and only while no other member could. */
export function canApproveOwnRequests({ unrestricted }: Firm, userId: string): boolean {
  if (!unrestricted.get("staff", userId)?.isOwner) return false;
  return !unrestricted.list("staff").some((member) => {
    const scope =
      canSignIn(member) && getGrantedScope(getStaffRights(unrestricted, member), "attendanceLeave:approve");
    if (!scope || member.id === userId) return false;
    const people = resolveScope(unrestricted, scope, member.id);
    return people === "all" || people.has(userId);
  });
}

/** Shows the app that a member may approve their own pending request. */
export const selfApprovalField = (firm: Firm, { status, userId }: { status: string; userId: string }) =>
  status === "pending" && canApproveOwnRequests(firm, userId) ? { decidesHimself: true } : {};
