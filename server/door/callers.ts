import type { WholeFirm } from "@server/store/firm";
import { hashOf } from "@server/store/secrets";
import type { People } from "@server/store/sight";
import type { Session } from "@server/store/tables/platform";
import type { Desk, MemberRequest, PlatformRequest } from "./answers";
import { type Guest, guestOf } from "./portal";
import { maySignIn, rightsOf } from "./rights";

export type Member = Pick<MemberRequest, "firmRecord" | "caller" | "rights" | "sessionId"> & {
  firm: WholeFirm;
  /** Whose records he sees, for the tables that were asked for so far, each with the right that says so. */
  sight: Map<string, People>;
};
export type Caller = Pick<PlatformRequest, "administrator"> | Member | Guest;

/**
 * Who the access tokens belong to. When something changes, every window asks many times in a row, so whoever was found
 * is remembered until something changes that made him who he is.
 */
export class Callers {
  readonly #known = new Map<string, { caller: Caller; until: string }>();
  /** The server's own records, with what was read of them to find all who are known. */
  #server: WholeFirm;

  constructor(private readonly desk: Desk) {
    this.#server = desk.store.server;
  }

  /** Nobody, when the token is missing, expired or signed out. */
  find(authorization = ""): Caller | undefined {
    const { desk } = this;
    const now = desk.clock.now();
    if (!this.#server.isUnchanged) {
      this.#known.clear();
      this.#server = desk.store.server;
    }
    const known = this.#known.get(authorization);
    if (known && known.until > now && isUnchanged(known.caller)) return known.caller;

    const token = authorization.match(/^Bearer (.+)$/)?.[1];
    const stored = token ? this.#server.get("tokens", hashOf(token)) : undefined;
    if (stored?.kind !== "access" || stored.until <= now) return undefined;
    const session = this.#server.get("sessions", stored.sessionId);
    const caller = session && holderOf(desk, session, this.#server);
    if (!caller) return undefined;
    const until = [stored.until, session.until].sort()[0];
    this.#known.set(authorization, { caller, until });
    return caller;
  }
}

const isUnchanged = (caller: Caller) => "administrator" in caller || caller.firm.isUnchanged;

/** Whose sign-in it is; nobody's, once it has ended, or the account is deactivated or gone. */
export function holderOf(
  { store, clock }: Desk,
  session: Session,
  server: WholeFirm = store.server,
): Caller | undefined {
  if (session.until <= clock.now()) return undefined;
  if (session.firmId === null) {
    const administrator = server.get("administrators", session.userId);
    return administrator && { administrator };
  }
  const firmRecord = server.get("firms", session.firmId);
  const firm = store.firm(session.firmId, { id: session.userId, now: clock.now });
  if (session.isPortal) return firmRecord?.status === "active" ? guestOf(firm, session.userId) : undefined;
  const caller = firm.get("staff", session.userId);
  if (!firmRecord || !caller || !maySignIn(caller)) return undefined;
  const rights = rightsOf(firm, caller);
  return { firm, firmRecord, caller, rights, sessionId: session.id, sight: new Map() };
}
