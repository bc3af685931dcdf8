import type { StaffRequest } from "@server/api/defineHandlers";
import { limitFirmToRight } from "@server/api/recordAccess";
import type { Firm } from "@server/store/firm";
import { Refusal } from "@server/store/refusal";
import { getSetting } from "@server/store/settings";
import type { RecordOf } from "@server/store/tables";
import { isOpen } from "@/rules/tasks/isOpen";
import { taskMemberIds } from "./tasks";

const PASSWORD_MODULES = { clientPasswords: "passwords", dsc: "dsc" } as const;

/**
 * Finds a record whose password the caller may read. That needs the right "reveal", or "view" if the firm doesn't mask
 * passwords. The caller may read the passwords of clients whom this right covers, and of clients for whom a colleague
 * has given them an open task.
 */
export function getRevealableRecordOrThrow<N extends keyof typeof PASSWORD_MODULES>(
  request: StaffRequest,
  table: N,
  id: string,
): RecordOf<N> {
  const { passwordMasking } = getSetting(request.firm, "access_controls");
  const firm = limitFirmToRight(request, `${PASSWORD_MODULES[table]}:${passwordMasking ? "reveal" : "view"}`);
  const storedRecord = firm.unrestricted.get(table, id);
  if (storedRecord && hasTaskFromColleague(firm, request.caller.id, storedRecord.clientId))
    return storedRecord;
  const record = firm.getOrThrow(table, id);
  if (firm.isEditable(table, record)) return record;
  throw new Refusal(
    "forbidden",
    "You can't see the passwords of this client. Ask a colleague to assign you to the client.",
  );
}

const hasTaskFromColleague = ({ unrestricted }: Firm, userId: string, clientId: string): boolean =>
  unrestricted
    .list("tasks", { clientId })
    .some(
      (task) =>
        isOpen(task) &&
        taskMemberIds(task).has(userId) &&
        unrestricted.getTaskAssignerId(task.id, userId) !== userId,
    );
