import type { MemberRequest } from "@server/door/answers";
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
  refuseOwn(caller.id, request.userId);
  if (request.status !== "pending") {
    throw new Refusal("conflict", `This request is already ${request.status}.`);
  }
  return request;
}

export function refuseOwn(callerId: string, userId: string): void {
  if (callerId !== userId) return;
  throw new Refusal(
    "forbidden",
    "Nobody decides his own attendance, leave and claims. Ask a colleague who may.",
  );
}
