import { listClientStaffIds } from "@server/business/tasks";
import type { UnrestrictedFirm } from "@server/store/firm";
import type { AgentRuleRecord, PendingAgentMail } from "@server/store/tables/agents";
import type { TaskRecord } from "@server/store/tables/tasks";
import { expiryStatus } from "@/rules/expiry/expiryStatus";

/** The task, DSC or license that an agent writes about. */
export interface WatchedRecord {
  clientId: string;
  /** Such as "GSTR-3B - Jul 2026" or "DSC of Meera Pillai". */
  name: string;
  status: string;
  /** The expiry date of a DSC or license. */
  dueDate?: string;
  /** If the agent was triggered because members were removed from a task, these are the removed members. */
  assigneeIds: readonly string[];
  reviewerIds: readonly string[];
  creatorId: string | null;
  createdAt: string;
  /** Undefined for a DSC or license. */
  task?: TaskRecord;
}

/** Returns undefined if the record was deleted. */
export function findWatchedRecord(
  firm: UnrestrictedFirm,
  { module }: Pick<AgentRuleRecord, "module">,
  { recordId, takenOff }: PendingAgentMail,
  today: string,
): WatchedRecord | undefined {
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
  const dscOrLicense = module === "dsc" ? firm.get("dsc", recordId) : firm.get("licenses", recordId);
  if (!dscOrLicense) return undefined;
  const { clientId, expiryDate, createdAt } = dscOrLicense;
  return {
    clientId,
    createdAt,
    name: "holderName" in dscOrLicense ? `DSC of ${dscOrLicense.holderName}` : dscOrLicense.licenseName,
    status: expiryStatus(expiryDate, today),
    dueDate: expiryDate,
    assigneeIds: listClientStaffIds(firm, clientId, "Assignee"),
    reviewerIds: listClientStaffIds(firm, clientId, "Auditor"),
    creatorId: firm.getCreatorId(module === "dsc" ? "dsc" : "licenses", recordId),
  };
}
