import { listClientStaffIds } from "@server/business/tasks";
import type { UnrestrictedFirm } from "@server/store/firm";
import type { AgentRuleRecord, Firing } from "@server/store/tables/agents";
import type { TaskRecord } from "@server/store/tables/tasks";
import { expiryStatus } from "@/rules/expiry/expiryStatus";

/** What an agent writes about. */
export interface Subject {
  clientId: string;
  /** What it is called: "GSTR-3B - Jul 2026", "DSC of Meera Pillai". */
  name: string;
  status: string;
  dueDate?: string;
  assigneeIds: readonly string[];
  reviewerIds: readonly string[];
  creatorId: string | null;
  createdAt: string;
  task?: TaskRecord;
}

/** Nothing once the record is deleted. */
export function subjectOf(
  firm: UnrestrictedFirm,
  { module }: Pick<AgentRuleRecord, "module">,
  { recordId, takenOff }: Firing,
  today: string,
): Subject | undefined {
  if (module === "task") {
    const task = firm.get("tasks", recordId);
    return (
      task && {
        ...task,
        task,
        dueDate: task.targetDate,
        assigneeIds: takenOff ?? task.assigneeIds,
        creatorId: firm.getCreatorId("tasks", recordId),
      }
    );
  }
  const held = module === "dsc" ? firm.get("dsc", recordId) : firm.get("licenses", recordId);
  if (!held) return undefined;
  const { clientId, expiryDate, createdAt } = held;
  return {
    clientId,
    createdAt,
    name: "holderName" in held ? `DSC of ${held.holderName}` : held.licenseName,
    status: expiryStatus(expiryDate, today),
    dueDate: expiryDate,
    assigneeIds: listClientStaffIds(firm, clientId, "Assignee"),
    reviewerIds: listClientStaffIds(firm, clientId, "Auditor"),
    creatorId: firm.getCreatorId(module === "dsc" ? "dsc" : "licenses", recordId),
  };
}
