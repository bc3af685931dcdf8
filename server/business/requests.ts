import type { MemberRequest } from "@server/door/answers";
import { maySignIn, rightsOf, scopeOf, staffWithin } from "@server/door/rights";
import type { Firm } from "@server/store/firm";
import { Refusal } from "@server/store/refusal";
import type { RecordOf } from "@server/store/tables";

type Requests = "attendanceRegularization" | "leave" | "reimbursement";

/** What a colleague asks for and nobody has decided yet. */
export function needPending<Table extends Requests>(
  { firm, caller }: MemberRequest,
  table: Table,
  id: string,
): RecordOf<Table> {
  const request = firm.need(table, id);
  refuseOwn(firm, caller.id, request.userId);
  if (request.status !== "pending") {
    throw new Refusal("conflict", `This request is already ${request.status}.`);
  }
  return request;
}

export function refuseOwn(firm: Firm, callerId: string, userId: string): void {
  if (callerId !== userId || decidesHimself(firm, userId)) return;
  throw new Refusal(
    "forbidden",
    "Nobody decides his own attendance, leave and claims. Ask a colleague who may.",
  );
}

/** Whether a member decides on what he asks for: the firm's owner does, while nobody else may. */
export function decidesHimself({ whole }: Firm, userId: string): boolean {
  if (!whole.get("staff", userId)?.isOwner) return false;
  return !whole.list("staff").some((member) => {
    const scope = maySignIn(member) && scopeOf(rightsOf(whole, member), "attendanceLeave:approve");
    if (!scope || member.id === userId) return false;
    const people = staffWithin(whole, scope, member.id);
    return people === "all" || people.has(userId);
  });
}

/** What a waiting request tells the page of that. */
export const shownDecider = (firm: Firm, { status, userId }: { status: string; userId: string }) =>
  status === "pending" && decidesHimself(firm, userId) ? { decidesHimself: true } : {};
