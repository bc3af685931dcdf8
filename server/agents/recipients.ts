import { getFirmForMember } from "@server/api/recordAccess";
import { canSignIn, createAdminCheck } from "@server/api/rights";
import type { UnrestrictedFirm } from "@server/store/firm";
import { getSetting } from "@server/store/settings";
import type { AgentRuleRecord } from "@server/store/tables/agents";
import type { StaffMember } from "@server/store/tables/team";
import type { AgentRecipientRole } from "@/contract/constants/agents";
import { toIndianTime } from "@/rules/calendar/indianTime";
import { isLatePeriod } from "@/rules/services/schedule";
import type { Subject } from "./subjects";

interface Recipient {
  name: string;
  address: string;
}

/** Whoever adds the task of a past period is promised that its people won't hear of it. */
function isForTheRecord({ task }: Subject, triggerEvent: string): boolean {
  const isPast = task?.periodKey !== undefined && isLatePeriod(task, toIndianTime(task.createdAt).day);
  return isPast && ["task.created", "task.overdue"].includes(triggerEvent);
}

/** Whom an agent writes to, everybody once, and why it doesn't reach others. */
export function recipientsOf(
  firm: UnrestrictedFirm,
  { module, triggerEvent, recipientRoles }: AgentRuleRecord,
  subject: Subject,
): { people: Recipient[]; problems: string[] } {
  const { taskEmailEnabled, dscLicenseToUser } = getSetting(firm, "notification_chat");
  if (module === "task" && !taskEmailEnabled) {
    return { people: [], problems: ["Mails about tasks are switched off in the settings."] };
  }
  const problems: string[] = [];
  const people = new Map<string, Recipient>();
  const add = ({ name, address }: Recipient) => {
    const key = address.toLowerCase();
    if (!people.has(key)) people.set(key, { name, address });
  };
  const roles = new Set(recipientRoles);
  const isForClient = roles.delete("client");
  const isStaffSpared = roles.size > 0 && module !== "task" && !dscLicenseToUser;
  const silent = isForTheRecord(subject, triggerEvent)
    ? [...subject.assigneeIds, ...subject.reviewerIds]
    : [];
  const isTold = (member: StaffMember) => canSignIn(member) && !silent.includes(member.id);
  const working = isStaffSpared ? [] : firm.list("staff").filter(isTold);
  for (const role of roles) {
    for (const member of working.filter(hasRole(firm, role, module, subject))) {
      add({ name: member.displayName, address: member.email });
    }
  }
  if (isForClient) {
    const contacts = clientAddresses(firm, subject.clientId);
    if (contacts.length === 0) {
      problems.push(`${firm.nameOf("clients", subject.clientId)} has no e-mail address.`);
    }
    contacts.forEach(add);
  }
  // Where the client has his mail, all went as the firm wants it.
  if (isStaffSpared && people.size === 0) {
    problems.push("Mails to the staff about DSCs and licenses are switched off in the settings.");
  }
  return { people: [...people.values()], problems };
}

function hasRole(
  firm: UnrestrictedFirm,
  role: AgentRecipientRole,
  module: AgentRuleRecord["module"],
  { assigneeIds, reviewerIds, creatorId, clientId }: Subject,
): (member: StaffMember) => boolean {
  switch (role) {
    case "assignee":
      return ({ id }) => assigneeIds.includes(id);
    case "reviewer":
      return ({ id }) => reviewerIds.includes(id);
    case "creator":
      // He may have been taken off since, and see nothing of it any more.
      return (member) =>
        member.id === creatorId &&
        ([...assigneeIds, ...reviewerIds].includes(member.id) ||
          getFirmForMember(firm, member, `${module}:view`).get("clients", clientId) !== undefined);
    case "admin":
      return createAdminCheck(firm);
    case "manager": {
      const managers = firm.find("roles", { name: "Manager" });
      return ({ roleId }) => roleId === managers?.id;
    }
    default:
      return () => true;
  }
}

/** The contacts that the firm writes to. Where they have no address, the client's own. */
function clientAddresses(firm: UnrestrictedFirm, clientId: string): Recipient[] {
  const isForAll = getSetting(firm, "access_controls").emailContacts === "all";
  const found = firm.list("clientContacts", { clientId }).flatMap(({ id, email, isPrimary }) => {
    return email && (isForAll || isPrimary)
      ? [{ name: firm.nameOf("clientContacts", id), address: email }]
      : [];
  });
  if (found.length > 0) return found;
  const { email, contactName, businessName } = firm.getOrThrow("clients", clientId);
  return email ? [{ name: contactName ?? businessName, address: email }] : [];
}
