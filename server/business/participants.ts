import { canSignIn, createAdminCheck } from "@server/api/rights";
import type { UnrestrictedFirm } from "@server/store/firm";
import { normalizeEmail } from "@server/store/identifiers";
import { memoize } from "@server/store/memoize";
import type { RecordOf } from "@server/store/tables";
import { type ChatParticipantType, KAVLO_SENDER } from "@/contract/constants/chat";

export interface Participant {
  id: string;
  type: ChatParticipantType;
  name: string;
}

/** Finds deleted staff and contacts, too. */
export function findParticipant(firm: UnrestrictedFirm, id: string): Participant {
  if (id === KAVLO_SENDER.id) return { ...KAVLO_SENDER, type: "user" };
  const colleague = firm.namesById("staff").get(id);
  if (colleague !== undefined) return { id, type: "user", name: colleague };
  const contact =
    firm.namesById("clientContacts").get(id) ?? firm.namesById("clientGroupPortalContacts").get(id);
  return { id, type: "contact", name: contact ?? "" };
}

const MAX_CLIENTS_TO_SEARCH = 500;
/** Client ids for a query. Undefined if there are so many clients that reading everything is faster. */
export const clientIdFilter = (clients: readonly RecordOf<"clients">[]): ReadonlySet<string> | undefined =>
  clients.length > MAX_CLIENTS_TO_SEARCH ? undefined : new Set(clients.map(({ id }) => id));

/**
 * The participants of each client's group, by client id: assigned staff, the firm's Admins, then contacts with portal
 * access.
 */
export const listGroupParticipants = (
  firm: UnrestrictedFirm,
  clients: readonly RecordOf<"clients">[],
): ReadonlyMap<string, Participant[]> =>
  clients.length > MAX_CLIENTS_TO_SEARCH
    ? firm.memoized(computeAllGroupParticipants)
    : computeGroupParticipants(firm, clients);

/** `memoized` caches this result, because every Admin's windows ask for it whenever a client changes. */
const computeAllGroupParticipants = (firm: UnrestrictedFirm) =>
  computeGroupParticipants(firm, firm.list("clients"));

function computeGroupParticipants(
  firm: UnrestrictedFirm,
  clients: readonly RecordOf<"clients">[],
): Map<string, Participant[]> {
  const activeStaff = firm.list("staff").filter(canSignIn);
  const staffParticipants = new Map(activeStaff.map((member) => [member.id, toStaffParticipant(member)]));
  const admins = activeStaff.filter(createAdminCheck(firm)).map(({ id }) => id);
  const clientId = clientIdFilter(clients);
  const assigneesByClient = groupValuesByKey(
    firm.list("clientAssignees", { clientId }).map((each) => [each.clientId, each.userId]),
  );
  const contactsByClient = listPortalContacts(firm, clientId);
  return new Map(
    clients.map(({ id, assignedTo = "" }) => {
      const userIds = new Set([...(assigneesByClient.get(id) ?? []), assignedTo, ...admins]);
      const users = [...userIds].flatMap((userId) => staffParticipants.get(userId) ?? []);
      return [
        id,
        [...users, ...(contactsByClient.get(id) ?? []).map((contact) => toContactParticipant(contact))],
      ];
    }),
  );
}

/** The clients whose chat groups a staff member takes part in. */
export function listChatClients(firm: UnrestrictedFirm, userId: string): RecordOf<"clients">[] {
  const member = firm.get("staff", userId);
  if (!member || !canSignIn(member)) return [];
  if (createAdminCheck(firm)(member)) return firm.list("clients");
  const assigned = firm.list("clientAssignees", { userId }).map(({ clientId }) => clientId);
  const own = firm.list("clients", { assignedTo: userId }).map(({ id }) => id);
  return firm.list("clients", { id: new Set([...assigned, ...own]) });
}

const toStaffParticipant = memoize(
  ({ id, displayName: name }: RecordOf<"staff">): Participant => ({ id, type: "user", name }),
);
/** Takes the name from the record, because looking up the names of 10,000 contacts would be slow. */
const toContactParticipant = memoize(
  ({ id, firstName, lastName = "" }: PortalContact): Participant => ({
    id,
    type: "contact",
    name: `${firstName} ${lastName}`.trim(),
  }),
);

type PortalContact = RecordOf<"clientContacts"> | RecordOf<"clientGroupPortalContacts">;

/** The contacts who may open the portal, by client id: the client's own and those of its client groups. */
export function listPortalContacts(
  firm: UnrestrictedFirm,
  clientId: ReadonlySet<string> | undefined,
): ReadonlyMap<string, PortalContact[]> {
  const clientContacts = firm.list("clientContacts", { clientId });
  const memberships = firm.list("clientGroupMembers", { clientId });
  const groupId = new Set(memberships.map((each) => each.groupId));
  const contactsByGroup = groupValuesByKey(
    firm.list("clientGroupPortalContacts", { groupId }).map((each) => [each.groupId, each]),
  );
  const contactsByClient = groupValuesByKey<PortalContact>([
    ...clientContacts.map((each) => [each.clientId, each] as const),
    ...memberships.flatMap((each) =>
      (contactsByGroup.get(each.groupId) ?? []).map((contact) => [each.clientId, contact] as const),
    ),
  ]);
  return new Map([...contactsByClient].map(([id, contacts]) => [id, oneRecordPerPerson(contacts)]));
}

const canOpenPortal = (contact: PortalContact) => !("hasPortalAccess" in contact) || contact.hasPortalAccess;
export const portalEmailAddress = ({ email = "" }: PortalContact) => normalizeEmail(email);

/**
 * Returns one record for each person (e-mail address) with portal access. It is always the person's oldest record, even
 * if another one gives the access, because the person's messages are stored under its id.
 */
function oneRecordPerPerson(contacts: PortalContact[]): PortalContact[] {
  const permittedAddresses = new Set(contacts.filter(canOpenPortal).map(portalEmailAddress));
  const newestFirst = contacts
    .filter((each) => permittedAddresses.has(portalEmailAddress(each)))
    .sort((one, other) => (one.createdAt < other.createdAt ? 1 : -1));
  return [...new Map(newestFirst.map((each) => [portalEmailAddress(each), each])).values()];
}

function groupValuesByKey<Value>(pairs: Iterable<readonly [string, Value]>): Map<string, Value[]> {
  const lists = new Map<string, Value[]>();
  for (const [key, value] of pairs) {
    const list = lists.get(key);
    if (list) list.push(value);
    else lists.set(key, [value]);
  }
  return lists;
}
