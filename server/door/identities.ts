import { Refusal } from "@server/store/refusal";
import type { Administrator, Recipient } from "@server/store/tables/platform";
import type { Staff } from "@server/store/tables/team";
import type { Desk } from "./answers";
import { maySignIn } from "./rights";

const isMobile = (identifier: string) => /^\+\d*$/.test(identifier);

/** Those whose firms entered them with this address or number. Any firm can enter anything. */
const enteredWith = ({ store }: Desk, identifier: string): Staff[] =>
  store.inEveryFirm("staff", isMobile(identifier) ? { mobile: identifier } : { email: identifier });

/** Who has entered codes for an address or number, the last one first. */
const proofsOf = ({ store }: Desk, identifier: string): Recipient[] =>
  store.server
    .list("signInCodes", { identifier })
    .flatMap(({ used, recipients }) => (used ? recipients : []));

/** Who has an address or number for himself: whoever may sign in, and has entered a code that went there. */
export function takenBy(desk: Desk, identifier: string): Staff | Administrator | undefined {
  const administrator = desk.store.server.find("administrators", { email: identifier });
  if (administrator) return administrator;
  const members = new Map(enteredWith(desk, identifier).map((member) => [member.id, member]));
  return proofsOf(desk, identifier)
    .flatMap(({ userId, to }) => (to === identifier && members.get(userId)) || [])
    .find(maySignIn);
}

/**
 * Who gets a code for an address or number, and where: its holder, or else everybody who is entered with it. Whoever
 * wrote a number into a colleague's record may have it himself, so her first code for it goes to her e-mail address.
 */
export function recipientsFor(desk: Desk, identifier: string): Recipient[] {
  const holder = takenBy(desk, identifier);
  if (holder) {
    return [{ userId: holder.id, firmId: "firmId" in holder ? holder.firmId : null, to: identifier }];
  }
  const entered = enteredWith(desk, identifier);
  if (entered.length === 0) {
    const what = isMobile(identifier) ? "mobile number" : "e-mail address";
    throw new Refusal(
      "not_found",
      `Nobody is registered with this ${what}. Check it, or register your firm.`,
    );
  }
  const working = entered.filter(maySignIn);
  if (working.length === 0) throw deactivated();
  const sure = new Set(proofsOf(desk, identifier).map(({ userId }) => userId));
  return working.map(({ id, firmId, email }) => ({
    userId: id,
    firmId,
    to: sure.has(id) ? identifier : email,
  }));
}

/** Whom a code signs in. */
export function accountOf({ store, clock }: Desk, { userId, firmId }: Recipient): Staff | Administrator {
  if (firmId === null) return store.server.need("administrators", userId);
  const member = store.firm(firmId, { id: userId, now: clock.now }).get("staff", userId);
  if (!member || !maySignIn(member)) throw deactivated();
  return member;
}

const deactivated = () =>
  new Refusal("forbidden", "This account has been deactivated. Ask your firm's administrator.");
