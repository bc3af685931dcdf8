import { Refusal } from "@server/store/refusal";
import type { Administrator, Recipient } from "@server/store/tables/platform";
import type { Staff } from "@server/store/tables/team";
import type { Desk } from "./answers";
import { maySignIn } from "./rights";

type Records = Pick<Desk, "store">;

const isMobile = (identifier: string) => /^\+\d*$/.test(identifier);

/** Those whose firms entered them with this address or number. Any firm can enter anything. */
const enteredWith = ({ store }: Records, identifier: string): Staff[] =>
  store.inEveryFirm("staff", isMobile(identifier) ? { mobile: identifier } : { email: identifier });

/** Who has entered codes for an address or number, the last one first. */
const proofsOf = ({ store }: Records, identifier: string): Recipient[] =>
  store.server
    .list("signInCodes", { identifier })
    .flatMap(({ used, recipients }) => (used ? recipients : []));

/** Whether somebody's firm waits for its review, or was rejected: anybody can register one. */
const isUnapproved = ({ store }: Records, { firmId }: Pick<Staff, "firmId">): boolean => {
  const status = store.server.get("firms", firmId)?.status;
  return status === "pending_approval" || status === "rejected";
};

/** Who of these has entered a code that went to the address or number itself. */
function holderAmong(desk: Records, identifier: string, members: readonly Staff[]): Staff | undefined {
  const byId = new Map(members.map((member) => [member.id, member]));
  const proven = proofsOf(desk, identifier).find(({ userId, to }) => to === identifier && byId.has(userId));
  return proven && byId.get(proven.userId);
}

const administratorAt = ({ store }: Records, identifier: string): Administrator | undefined =>
  store.server.find("administrators", { email: identifier });

/** Who has an address or number for himself: whoever may sign in, and has entered a code that went there. */
export const holderOf = (desk: Records, identifier: string): Staff | Administrator | undefined =>
  administratorAt(desk, identifier) ??
  holderAmong(desk, identifier, enteredWith(desk, identifier).filter(maySignIn));

/** Whether a firm may enter somebody with it no more. Those of firms that aren't approved take nothing from it. */
export const isTaken = (desk: Desk, identifier: string): boolean =>
  !!administratorAt(desk, identifier) ||
  !!holderAmong(
    desk,
    identifier,
    enteredWith(desk, identifier).filter((member) => maySignIn(member) && !isUnapproved(desk, member)),
  );

/**
 * Who gets a code for an address or number, and where: its holder, or else everybody who is entered with it. Whoever
 * wrote a number into a colleague's record may have it himself, so her first code for it goes to her e-mail address, and
 * so does each one while others are entered with it as well.
 */
export function recipientsFor(desk: Desk, identifier: string): Recipient[] {
  const administrator = administratorAt(desk, identifier);
  if (administrator) return [{ userId: administrator.id, firmId: null, to: identifier }];
  const entered = enteredWith(desk, identifier);
  if (entered.length === 0) {
    const what = isMobile(identifier) ? "mobile number" : "e-mail address";
    throw new Refusal(
      "not_found",
      `Nobody is registered with this ${what}. Check it, ask your firm to add you under Team, or register your firm.`,
    );
  }
  const working = entered.filter(maySignIn);
  if (working.length === 0) throw deactivated();
  const approved = working.filter((member) => !isUnapproved(desk, member));
  const holder = holderAmong(desk, identifier, approved.length > 0 ? approved : working);
  // A relay carries no texts: over one a code for a mobile number goes to its owner's e-mail address.
  const isReached = !isMobile(identifier) || !desk.settings.mailRelay;
  if (holder) {
    return [{ userId: holder.id, firmId: holder.firmId, to: isReached ? identifier : holder.email }];
  }
  // A founder whom a stranger's firm has entered still finds his own by his address.
  const meant = isMobile(identifier) && approved.length > 0 ? approved : working;
  const sure = new Set(proofsOf(desk, identifier).map(({ userId }) => userId));
  return meant.map(({ id, firmId, email }) => ({
    userId: id,
    firmId,
    to: isReached && meant.length === 1 && sure.has(id) ? identifier : email,
  }));
}

/** Whom a code signs in. One that is on its way to an address or number that was taken from him doesn't any more. */
export function accountOf({ store, clock }: Desk, { userId, firmId, to }: Recipient): Staff | Administrator {
  if (firmId === null) return store.server.need("administrators", userId);
  const member = store.firm(firmId, { id: userId, now: clock.now }).get("staff", userId);
  if (!member || !maySignIn(member)) throw deactivated();
  if (to !== member.email && to !== member.mobile) throw codeIsOver();
  return member;
}

/** Why a code is refused that would have been right once. */
export const codeIsOver = () =>
  new Refusal("validation_failed", "This code no longer works. Ask for a new one.");

const deactivated = () =>
  new Refusal("forbidden", "This account has been deactivated. Ask your firm's administrator.");
