import type { StaffRequest } from "@server/api/defineHandlers";
import {
  canSignIn,
  checkHasSettingsManager,
  checkRightsChange,
  getRoleAndOverrideRights,
} from "@server/api/rights";
import { endUserSessions } from "@server/api/sessions";
import { Refusal, refuseField } from "@server/store/refusal";
import type { StaffMember } from "@server/store/tables/team";
import { isConverted } from "@/rules/leads/pipeline";
import { isOpen } from "@/rules/tasks/isOpen";
import { disconnectMailboxes } from "./mailboxes";
import { checkActiveMemberIds, notifyAssignees, taskMemberChanges, taskMemberIds, taskTitle } from "./tasks";
import { stopTimers } from "./timers";

/**
 * Runs `deactivateOrDelete` for a member, and ends all of the member's sessions. Running timers are stopped and their
 * time is logged.
 */
export function revokeAccess<T>(request: StaffRequest, member: StaffMember, deactivateOrDelete: () => T): T {
  const { firm, caller, clock } = request;
  if (member.id === caller.id) {
    throw new Refusal(
      "forbidden",
      "You can't deactivate or delete yourself. Ask a colleague who can do this.",
    );
  }
  checkRightsChange(request, {
    staff: [member],
    before: getRoleAndOverrideRights(firm, member),
    after: new Map(),
  });
  return firm.runInTransaction(() => {
    stopTimers(firm, clock.now(), ({ userId }) => userId === member.id);
    const result = deactivateOrDelete();
    checkHasSettingsManager(firm);
    disconnectMailboxes(firm.unrestricted, request.externalServices, member.id);
    endUserSessions(request, member.id);
    return result;
  });
}

/**
 * Gives a member's open tasks, leads and clients to another member, or to nobody without `toId`. Completed tasks stay
 * with the member.
 */
export function reassignWork({ firm, live }: StaffRequest, member: StaffMember, toId?: string): void {
  if (toId === member.id) refuseField("reassignToUserId", "Choose another person.");
  const [newMember] = toId
    ? checkActiveMemberIds(firm, [toId]).map((id) => firm.getOrThrow("staff", id))
    : [];
  const { unrestricted } = firm;
  const replaceMember = (ids: string[]) => [
    ...new Set(ids.flatMap((id) => (id === member.id ? (newMember?.id ?? []) : id))),
  ];
  const logSummary = (workItem: string) => ({
    summary: newMember
      ? `reassigned ${workItem} from ${member.displayName} to ${newMember.displayName}`
      : `removed ${member.displayName} from ${workItem}`,
  });

  const tasks = new Map(
    [
      ...unrestricted.list("tasks", { assigneeIds: member.id }),
      ...unrestricted.list("tasks", { reviewerIds: member.id }),
    ].map((task) => [task.id, task]),
  );
  const reassignedTasks = [...tasks.values()].filter(isOpen).map((task) => {
    const people = {
      assigneeIds: replaceMember(task.assigneeIds),
      reviewerIds: replaceMember(task.reviewerIds),
    };
    const metadata = taskMemberChanges(task, people);
    unrestricted.edit("tasks", task.id, people, {
      ...logSummary(`the task ${taskTitle(firm, task)}`),
      metadata,
    });
    return { task, to: newMember && !taskMemberIds(task).has(newMember.id) ? [newMember.id] : [] };
  });
  notifyAssignees(live, firm, reassignedTasks);

  for (const { id, businessName } of unrestricted.list("clients", { assignedTo: member.id })) {
    unrestricted.edit(
      "clients",
      id,
      { assignedTo: newMember?.id ?? null },
      logSummary(`the client ${businessName}`),
    );
  }
  // A lead that stays with the former member could be forgotten, because other staff members may not see it.
  for (const lead of unrestricted.list("leads", { assignedTo: member.id })) {
    if (isConverted(lead)) continue;
    unrestricted.edit(
      "leads",
      lead.id,
      { assignedTo: newMember?.id ?? null },
      logSummary(`the lead ${lead.contactPersonName}`),
    );
  }
  for (const { id, clientId, role } of unrestricted.list("clientAssignees", { userId: member.id })) {
    const isAlreadyAssigned =
      newMember &&
      unrestricted
        .list("clientAssignees", { clientId, userId: newMember.id })
        .some((other) => other.role === role);
    const summary = logSummary(`the client ${firm.nameOf("clients", clientId)}`);
    if (newMember && !isAlreadyAssigned)
      unrestricted.edit("clientAssignees", id, { userId: newMember.id }, summary);
    else unrestricted.remove("clientAssignees", id, summary);
  }
  // Staff who reported to this member will report to the next active manager above.
  const activeManagerAbove = ({ employee }: StaffMember): string | null => {
    const manager = employee?.reportingTo && unrestricted.get("staff", employee.reportingTo);
    return manager ? (canSignIn(manager) ? manager.id : activeManagerAbove(manager)) : null;
  };
  const newManagerId = activeManagerAbove(member);
  for (const other of unrestricted.list("staff")) {
    if (other.employee?.reportingTo !== member.id) continue;
    const employee = { ...other.employee, reportingTo: newManagerId };
    unrestricted.write("staff", { ...other, employee });
  }
}
