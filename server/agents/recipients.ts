import { limitFirmToMember } from "@server/api/recordAccess";
import { canSignIn, createAdminCheck } from "@server/api/rights";
import type { UnrestrictedFirm } from "@server/store/firm";
import { getSetting } from "@server/store/settings";
import type { AgentRuleRecord } from "@server/store/tables/agents";
import type { StaffMember } from "@server/store/tables/team";
import type { AgentRecipientRole } from "@/contract/constants/agents";
import { toIndianTime } from "@/rules/calendar/indianTime";
import { isLatePeriod } from "@/rules/services/schedule";
import type { WatchedRecord } from "./watchedRecords";

interface Recipient {
  name: string;
  address: string;
}

/**
 * Whether assignees and reviewers get no mail, because the task was added for a past period. The dialog that adds such
 * a task says so.
 */
function skipsTaskMembers({ task }: WatchedRecord, triggerEvent: string): boolean {
  const isForPastPeriod =
    task?.periodKey !== undefined && isLatePeriod(task, toIndianTime(task.createdAt).day);
  return isForPastPeriod && ["task.created", "task.overdue"].includes(triggerEvent);
}

/** Returns everybody to whom an agent writes, without duplicates, and the reasons why others get no mail. */
export function findRecipients(
  firm: UnrestrictedFirm,
  { module, triggerEvent, recipientRoles }: AgentRuleRecord,
  record: WatchedRecord,
): { recipients: Recipient[]; problems: string[] } {
  const { taskEmailEnabled, dscLicenseToUser } = getSetting(firm, "notification_chat");
  if (module === "task" && !taskEmailEnabled) {
    return { recipients: [], problems: ["Mails about tasks are switched off in the settings."] };
  }
  const problems: string[] = [];
  const recipients = new Map<string, Recipient>();
  const addRecipient = ({ name, address }: Recipient) => {
    const key = address.toLowerCase();
    if (!recipients.has(key)) recipients.set(key, { name, address });
  };
  const staffRoles = new Set(recipientRoles);
  const includesClient = staffRoles.delete("client");
  const isStaffMailDisabled = staffRoles.size > 0 && module !== "task" && !dscLicenseToUser;
  const skippedIds = skipsTaskMembers(record, triggerEvent)
    ? [...record.assigneeIds, ...record.reviewerIds]
    : [];
  const canGetMail = (member: StaffMember) => canSignIn(member) && !skippedIds.includes(member.id);
  const staff = isStaffMailDisabled ? [] : firm.list("staff").filter(canGetMail);
  for (const role of staffRoles) {
    for (const member of staff.filter(createRoleCheck(firm, role, module, record))) {
      addRecipient({ name: member.displayName, address: member.email });
    }
  }
  if (includesClient) {
    const contacts = listClientRecipients(firm, record.clientId);
    if (contacts.length === 0) {
      problems.push(`${firm.nameOf("clients", record.clientId)} has no e-mail address.`);
    }
    contacts.forEach(addRecipient);
  }
  // If the client gets the mail, it isn't a problem that the firm has disabled mails to its staff.
  if (isStaffMailDisabled && recipients.size === 0) {
    problems.push("Mails to the staff about DSCs and licenses are switched off in the settings.");
  }
  return { recipients: [...recipients.values()], problems };
}

/** Returns a function that checks whether a staff member has a recipient role for this record. */
function createRoleCheck(
  firm: UnrestrictedFirm,
  role: AgentRecipientRole,
  module: AgentRuleRecord["module"],
  { assigneeIds, reviewerIds, creatorId, clientId }: WatchedRecord,
): (member: StaffMember) => boolean {
  switch (role) {
    case "assignee":
      return ({ id }) => assigneeIds.includes(id);
    case "reviewer":
      return ({ id }) => reviewerIds.includes(id);
    case "creator":
      // The creator may have lost access to the record.
      return (member) =>
        member.id === creatorId &&
        ([...assigneeIds, ...reviewerIds].includes(member.id) ||
          limitFirmToMember(firm, member, `${module}:view`).get("clients", clientId) !== undefined);
    case "admin":
      return createAdminCheck(firm);
    case "manager": {
      const managerRole = firm.find("roles", { name: "Manager" });
      return ({ roleId }) => roleId === managerRole?.id;
    }
    default:
      return () => true;
  }
}

/**
 * The client's primary contact, or all contacts if the firm's settings say so. If none of them has an e-mail address,
 * the client's own one is used.
 */
function listClientRecipients(firm: UnrestrictedFirm, clientId: string): Recipient[] {
  const includesAllContacts = getSetting(firm, "access_controls").emailContacts === "all";
  const contacts = firm.list("clientContacts", { clientId }).flatMap(({ id, email, isPrimary }) => {
    return email && (includesAllContacts || isPrimary)
      ? [{ name: firm.nameOf("clientContacts", id), address: email }]
      : [];
  });
  if (contacts.length > 0) return contacts;
  const { email, contactName, businessName } = firm.getOrThrow("clients", clientId);
  return email ? [{ name: contactName ?? businessName, address: email }] : [];
}
