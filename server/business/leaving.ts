import type { MemberRequest } from "@server/door/answers";
import { checkRightsChange, grantedTo, maySignIn, needSettingsManager } from "@server/door/rights";
import { endSessionsOf } from "@server/door/sessions";
import { Refusal, refuseField } from "@server/store/refusal";
import type { Staff } from "@server/store/tables/team";
import { isConverted } from "@/rules/leads/pipeline";
import { isOpen } from "@/rules/tasks/isOpen";
import { disconnectMailboxes } from "./mailboxes";
import { needPeople, newsOfPeople, peopleOf, tellAssigned, titleOf } from "./tasks";
import { stopTimers } from "./timers";

/** Shuts a member out at once, in all his windows. What he is timing is logged. */
export function shutOut<T>(request: MemberRequest, member: Staff, change: () => T): T {
  const { firm, caller, clock } = request;
  if (member.id === caller.id) {
    throw new Refusal("forbidden", "Nobody deactivates or deletes himself. Ask a colleague who may.");
  }
  checkRightsChange(request, { staff: [member], before: grantedTo(firm, member), after: new Map() });
  return firm.together(() => {
    stopTimers(firm, clock.now(), ({ userId }) => userId === member.id);
    const result = change();
    needSettingsManager(firm);
    disconnectMailboxes(firm.whole, request.outside, member.id);
    endSessionsOf(request, member.id);
    return result;
  });
}

/** Gives what a member still works on to somebody else, or to nobody. What is done stays his. */
export function handOver({ firm, live }: MemberRequest, member: Staff, toId?: string): void {
  if (toId === member.id) refuseField("reassignToUserId", "Choose somebody else.");
  const [to] = toId ? needPeople(firm, [toId]).map((id) => firm.need("staff", id)) : [];
  const { whole } = firm;
  const exchanged = (ids: string[]) => [
    ...new Set(ids.flatMap((id) => (id === member.id ? (to?.id ?? []) : id))),
  ];
  const told = (what: string) => ({
    summary: to
      ? `gave ${what} from ${member.displayName} to ${to.displayName}`
      : `took ${member.displayName} off ${what}`,
  });

  const tasks = new Map(
    [
      ...whole.list("tasks", { assigneeIds: member.id }),
      ...whole.list("tasks", { reviewerIds: member.id }),
    ].map((task) => [task.id, task]),
  );
  const given = [...tasks.values()].filter(isOpen).map((task) => {
    const people = { assigneeIds: exchanged(task.assigneeIds), reviewerIds: exchanged(task.reviewerIds) };
    const metadata = newsOfPeople(task, people);
    whole.edit("tasks", task.id, people, { ...told(`the task ${titleOf(firm, task)}`), metadata });
    return { task, to: to && !peopleOf(task).has(to.id) ? [to.id] : [] };
  });
  tellAssigned(live, firm, given);

  for (const { id, businessName } of whole.list("clients", { assignedTo: member.id })) {
    whole.edit("clients", id, { assignedTo: to?.id ?? null }, told(`the client ${businessName}`));
  }
  // A firm's people may see only their own leads: nobody would follow up on his.
  for (const lead of whole.list("leads", { assignedTo: member.id })) {
    if (isConverted(lead)) continue;
    whole.edit("leads", lead.id, { assignedTo: to?.id ?? null }, told(`the lead ${lead.contactPersonName}`));
  }
  for (const { id, clientId, role } of whole.list("clientAssignees", { userId: member.id })) {
    const isThere =
      to && whole.list("clientAssignees", { clientId, userId: to.id }).some((other) => other.role === role);
    const summary = told(`the client ${firm.nameOf("clients", clientId)}`);
    if (to && !isThere) whole.edit("clientAssignees", id, { userId: to.id }, summary);
    else whole.remove("clientAssignees", id, summary);
  }
  // His leader goes on seeing the work of those who reported to him; if he has left too, it is the next one above.
  const leaderAbove = ({ employee }: Staff): string | null => {
    const leader = employee?.reportingTo && whole.get("staff", employee.reportingTo);
    return leader ? (maySignIn(leader) ? leader.id : leaderAbove(leader)) : null;
  };
  const leaderId = leaderAbove(member);
  for (const other of whole.list("staff")) {
    if (other.employee?.reportingTo !== member.id) continue;
    const employee = { ...other.employee, reportingTo: leaderId };
    whole.write("staff", { ...other, employee });
  }
}
