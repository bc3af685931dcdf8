import { Refusal } from "@server/store/refusal";
import type { Administrator, CodeRecipient } from "@server/store/tables/platform";
import type { StaffMember } from "@server/store/tables/team";
import type { ServerContext } from "./defineHandlers";
import { canSignIn } from "./rights";

type StoreContext = Pick<ServerContext, "store">;

const isMobileNumber = (identifier: string) => /^\+\d*$/.test(identifier);

/**
 * Staff members of all firms with this e-mail address or mobile number. It may not be theirs, because a firm can enter
 * anything.
 */
const listStaffByIdentifier = ({ store }: StoreContext, identifier: string): StaffMember[] =>
  store.findInAllFirms("staff", isMobileNumber(identifier) ? { mobile: identifier } : { email: identifier });

/** The recipients who have used a code for this address or number, latest first. */
const listRecipientsOfUsedCodes = ({ store }: StoreContext, identifier: string): CodeRecipient[] =>
  store.server
    .list("signInCodes", { identifier })
    .flatMap(({ used, recipients }) => (used ? recipients : []));

/** Whether the member's firm is waiting for approval or was rejected. Anybody can register such a firm. */
const isInUnapprovedFirm = ({ store }: StoreContext, { firmId }: Pick<StaffMember, "firmId">): boolean => {
  const status = store.server.get("firms", firmId)?.status;
  return status === "pending_approval" || status === "rejected";
};

/** The member who last used a code that was sent to this address or number itself. */
function findVerifiedMember(
  context: StoreContext,
  identifier: string,
  members: readonly StaffMember[],
): StaffMember | undefined {
  const byId = new Map(members.map((member) => [member.id, member]));
  const verifiedRecipient = listRecipientsOfUsedCodes(context, identifier).find(
    ({ userId, to }) => to === identifier && byId.has(userId),
  );
  return verifiedRecipient && byId.get(verifiedRecipient.userId);
}

const findAdministratorByEmail = ({ store }: StoreContext, identifier: string): Administrator | undefined =>
  store.server.find("administrators", { email: identifier });

/**
 * The account to which an e-mail address or mobile number belongs: a platform administrator, or an active staff member
 * who has used a code that was sent there.
 */
export const findVerifiedAccount = (
  context: StoreContext,
  identifier: string,
): StaffMember | Administrator | undefined =>
  findAdministratorByEmail(context, identifier) ??
  findVerifiedMember(context, identifier, listStaffByIdentifier(context, identifier).filter(canSignIn));

/**
 * Whether an address or number belongs to somebody, so that firms can't add another person with it. Staff of unapproved
 * firms don't count, because otherwise anybody could reserve addresses by registering a firm.
 */
export const isIdentifierTaken = (context: ServerContext, identifier: string): boolean =>
  !!findAdministratorByEmail(context, identifier) ||
  !!findVerifiedMember(
    context,
    identifier,
    listStaffByIdentifier(context, identifier).filter(
      (member) => canSignIn(member) && !isInUnapprovedFirm(context, member),
    ),
  );

/**
 * Who gets a sign-in code for an address or number, and where it is sent: to the member who has confirmed it with a
 * code or, if there is none, to all staff members with this address or number. A code for a mobile number is sent to
 * the member's e-mail address until they have confirmed the number, and while others have the same number. Otherwise a
 * colleague who enters their own number for a member could sign in as that member.
 */
export function findCodeRecipients(context: ServerContext, identifier: string): CodeRecipient[] {
  const administrator = findAdministratorByEmail(context, identifier);
  if (administrator) return [{ userId: administrator.id, firmId: null, to: identifier }];
  const matchingStaff = listStaffByIdentifier(context, identifier);
  if (matchingStaff.length === 0) {
    const identifierKind = isMobileNumber(identifier) ? "mobile number" : "e-mail address";
    throw new Refusal(
      "not_found",
      `No user is registered with this ${identifierKind}. Check it, ask your firm to add you under Team, or register your firm.`,
    );
  }
  const activeStaff = matchingStaff.filter(canSignIn);
  if (activeStaff.length === 0) throw createDeactivatedAccountRefusal();
  const approvedStaff = activeStaff.filter((member) => !isInUnapprovedFirm(context, member));
  const verifiedMember = findVerifiedMember(
    context,
    identifier,
    approvedStaff.length > 0 ? approvedStaff : activeStaff,
  );
  // The server can't send text messages. Without a mail relay, it sends nothing, and saves all codes in the outbox folder.
  const canSendToIdentifier = !isMobileNumber(identifier) || !context.settings.mailRelay;
  if (verifiedMember) {
    return [
      {
        userId: verifiedMember.id,
        firmId: verifiedMember.firmId,
        to: canSendToIdentifier ? identifier : verifiedMember.email,
      },
    ];
  }
  // With a mobile number, members of unapproved firms get a code only if no approved firm has a member with this
  // number. With an e-mail address, they always get one: a person who has just registered a firm must be able to sign
  // in to it, even if another firm has added the same address.
  const possibleOwners = isMobileNumber(identifier) && approvedStaff.length > 0 ? approvedStaff : activeStaff;
  const verifiedUserIds = new Set(listRecipientsOfUsedCodes(context, identifier).map(({ userId }) => userId));
  return possibleOwners.map(({ id, firmId, email }) => ({
    userId: id,
    firmId,
    to: canSendToIdentifier && possibleOwners.length === 1 && verifiedUserIds.has(id) ? identifier : email,
  }));
}

/**
 * The account that a used code signs in. Refuses a code that was sent to an address or number which the member no
 * longer has.
 */
export function getRecipientAccountOrThrow(
  { store, clock }: ServerContext,
  { userId, firmId, to }: CodeRecipient,
): StaffMember | Administrator {
  if (firmId === null) return store.server.getOrThrow("administrators", userId);
  const member = store.firm(firmId, { id: userId, now: clock.now }).get("staff", userId);
  if (!member || !canSignIn(member)) throw createDeactivatedAccountRefusal();
  if (to !== member.email && to !== member.mobile) throw createExpiredCodeRefusal();
  return member;
}

export const createExpiredCodeRefusal = () =>
  new Refusal("validation_failed", "This code no longer works. Ask for a new one.");

const createDeactivatedAccountRefusal = () =>
  new Refusal("forbidden", "This account has been deactivated. Ask your firm's administrator.");
