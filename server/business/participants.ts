import { isAdminIn, maySignIn } from "@server/door/rights";
import type { WholeFirm } from "@server/store/firm";
import { normalEmail } from "@server/store/identifiers";
import { remembering } from "@server/store/remembering";
import type { RecordOf } from "@server/store/tables";
import { type ChatParticipantType, KAVLO } from "@/contract/choices/chat";

/** Somebody who takes part in a conversation. */
export interface Participant {
  id: string;
  type: ChatParticipantType;
  name: string;
}

/** Who it is, also once he has left. */
export function participant(firm: WholeFirm, id: string): Participant {
  if (id === KAVLO.id) return { ...KAVLO, type: "user" };
  const colleague = firm.names("staff").get(id);
  if (colleague !== undefined) return { id, type: "user", name: colleague };
  const contact = firm.names("clientContacts").get(id) ?? firm.names("clientGroupPortalContacts").get(id);
  return { id, type: "contact", name: contact ?? "" };
}

const A_FEW = 500;
/** The ids to look for. Of thousands it is quicker to read all there is. */
export const toLookFor = (clients: readonly RecordOf<"clients">[]): ReadonlySet<string> | undefined =>
  clients.length > A_FEW ? undefined : new Set(clients.map(({ id }) => id));

/** Who takes part in the group of each client: whoever works for him, the firm's Admins, then his people in the portal. */
export const participantsOf = (
  firm: WholeFirm,
  clients: readonly RecordOf<"clients">[],
): ReadonlyMap<string, Participant[]> =>
  clients.length > A_FEW ? firm.workedOut(inAllGroups) : inGroupsOf(firm, clients);

/** Every window of every Admin asks for it when a client changes. */
const inAllGroups = (firm: WholeFirm) => inGroupsOf(firm, firm.list("clients"));

function inGroupsOf(firm: WholeFirm, clients: readonly RecordOf<"clients">[]): Map<string, Participant[]> {
  const working = firm.list("staff").filter(maySignIn);
  const staff = new Map(working.map((member) => [member.id, asColleague(member)]));
  const admins = working.filter(isAdminIn(firm)).map(({ id }) => id);
  const clientId = toLookFor(clients);
  const assigned = gathered(
    firm.list("clientAssignees", { clientId }).map((each) => [each.clientId, each.userId]),
  );
  const contacts = portalContactsOf(firm, clientId);
  return new Map(
    clients.map(({ id, assignedTo = "" }) => {
      const userIds = new Set([...(assigned.get(id) ?? []), assignedTo, ...admins]);
      const users = [...userIds].flatMap((userId) => staff.get(userId) ?? []);
      return [id, [...users, ...(contacts.get(id) ?? []).map((contact) => asContact(contact))]];
    }),
  );
}

/** The clients in whose groups a member of the staff takes part. */
export function clientsOf(firm: WholeFirm, userId: string): RecordOf<"clients">[] {
  const member = firm.get("staff", userId);
  if (!member || !maySignIn(member)) return [];
  if (isAdminIn(firm)(member)) return firm.list("clients");
  const assigned = firm.list("clientAssignees", { userId }).map(({ clientId }) => clientId);
  const own = firm.list("clients", { assignedTo: userId }).map(({ id }) => id);
  return firm.list("clients", { id: new Set([...assigned, ...own]) });
}

const asColleague = remembering(
  ({ id, displayName: name }: RecordOf<"staff">): Participant => ({ id, type: "user", name }),
);
/** There may be ten thousand of them, so their names aren't looked up. */
const asContact = remembering(
  ({ id, firstName, lastName = "" }: PortalContact): Participant => ({
    id,
    type: "contact",
    name: `${firstName} ${lastName}`.trim(),
  }),
);

type PortalContact = RecordOf<"clientContacts"> | RecordOf<"clientGroupPortalContacts">;

/** Who may open the portal of each client: his own contacts and those of his group. */
export function portalContactsOf(
  firm: WholeFirm,
  clientId: ReadonlySet<string> | undefined,
): ReadonlyMap<string, PortalContact[]> {
  const own = firm.list("clientContacts", { clientId });
  const memberships = firm.list("clientGroupMembers", { clientId });
  const groupId = new Set(memberships.map((each) => each.groupId));
  const ofGroups = gathered(
    firm.list("clientGroupPortalContacts", { groupId }).map((each) => [each.groupId, each]),
  );
  const named = gathered<PortalContact>([
    ...own.map((each) => [each.clientId, each] as const),
    ...memberships.flatMap((each) =>
      (ofGroups.get(each.groupId) ?? []).map((contact) => [each.clientId, contact] as const),
    ),
  ]);
  return new Map([...named].map(([id, contacts]) => [id, peopleAmong(contacts)]));
}

const opensPortal = (contact: PortalContact) => !("hasPortalAccess" in contact) || contact.hasPortalAccess;
/** By it he signs in to the portal. */
export const addressOf = ({ email = "" }: PortalContact) => normalEmail(email);

/**
 * Those whom one of their records lets in. Each is known by his oldest, also where that one doesn't: he keeps his
 * conversations when it comes to do so.
 */
function peopleAmong(contacts: PortalContact[]): PortalContact[] {
  const letIn = new Set(contacts.filter(opensPortal).map(addressOf));
  const oldestLast = contacts
    .filter((each) => letIn.has(addressOf(each)))
    .sort((one, other) => (one.createdAt < other.createdAt ? 1 : -1));
  return [...new Map(oldestLast.map((each) => [addressOf(each), each])).values()];
}

function gathered<Value>(pairs: Iterable<readonly [string, Value]>): Map<string, Value[]> {
  const lists = new Map<string, Value[]>();
  for (const [key, value] of pairs) {
    const list = lists.get(key);
    if (list) list.push(value);
    else lists.set(key, [value]);
  }
  return lists;
}
