import type { UnrestrictedFirm } from "@server/store/firm";
import { hashSecret } from "@server/store/secrets";
import type { Session } from "@server/store/tables/platform";
import type { StaffFilter } from "@server/store/visibility";
import type { PlatformRequest, ServerContext, StaffRequest } from "./defineHandlers";
import { findPortalCaller, type PortalCaller } from "./portal";
import { canSignIn, getStaffRights } from "./rights";

export type StaffCaller = Pick<StaffRequest, "firmRecord" | "caller" | "rights" | "sessionId"> & {
  firm: UnrestrictedFirm;
  /** Cached results of `readFilter`, by table and right. */
  staffFilters: Map<string, StaffFilter>;
};
export type Caller = Pick<PlatformRequest, "administrator"> | StaffCaller | PortalCaller;

/**
 * Finds the caller of an access token. Callers are cached until the records that define them change, because after each
 * change all windows send many requests.
 */
export class Authenticator {
  readonly #cachedCallers = new Map<string, { caller: Caller; validUntil: string }>();
  /** Its `isUnchanged` becomes false when a record changes that was read to find the cached callers. */
  #serverRecords: UnrestrictedFirm;

  constructor(private readonly context: ServerContext) {
    this.#serverRecords = context.store.server;
  }

  /** Returns undefined if the token is missing, expired or revoked. */
  findCaller(authorization = ""): Caller | undefined {
    const { context } = this;
    const now = context.clock.now();
    if (!this.#serverRecords.isUnchanged) {
      this.#cachedCallers.clear();
      this.#serverRecords = context.store.server;
    }
    const cached = this.#cachedCallers.get(authorization);
    if (cached && cached.validUntil > now && isCachedCallerValid(cached.caller)) return cached.caller;

    const token = authorization.match(/^Bearer (.+)$/)?.[1];
    const tokenRecord = token ? this.#serverRecords.get("tokens", hashSecret(token)) : undefined;
    if (tokenRecord?.kind !== "access" || tokenRecord.until <= now) return undefined;
    const session = this.#serverRecords.get("sessions", tokenRecord.sessionId);
    const caller = session && findSessionCaller(context, session, this.#serverRecords);
    if (!caller) return undefined;
    const validUntil = [tokenRecord.until, session.until].sort()[0];
    this.#cachedCallers.set(authorization, { caller, validUntil });
    return caller;
  }
}

const isCachedCallerValid = (caller: Caller) => "administrator" in caller || caller.firm.isUnchanged;

/** Returns undefined if the session has expired, or if the account is deactivated or deleted. */
export function findSessionCaller(
  { store, clock }: ServerContext,
  session: Session,
  serverRecords: UnrestrictedFirm = store.server,
): Caller | undefined {
  if (session.until <= clock.now()) return undefined;
  if (session.firmId === null) {
    const administrator = serverRecords.get("administrators", session.userId);
    return administrator && { administrator };
  }
  const firmRecord = serverRecords.get("firms", session.firmId);
  const firm = store.firm(session.firmId, { id: session.userId, now: clock.now });
  if (session.isPortal)
    return firmRecord?.status === "active" ? findPortalCaller(firm, session.userId) : undefined;
  const caller = firm.get("staff", session.userId);
  if (!firmRecord || !caller || !canSignIn(caller)) return undefined;
  const rights = getStaffRights(firm, caller);
  return { firm, firmRecord, caller, rights, sessionId: session.id, staffFilters: new Map() };
}
