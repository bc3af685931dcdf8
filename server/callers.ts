import type { Desk, MemberRequest, PlatformRequest } from "./answers";
import type { WholeFirm } from "./firm";
import { maySignIn, rightsOf } from "./rights";
import { hashOf } from "./secrets";
import type { Session } from "./tables/platform";

export type Member = Pick<MemberRequest, "firmRecord" | "caller" | "rights" | "sessionId"> & {
  firm: WholeFirm;
};
export type Caller = Pick<PlatformRequest, "administrator"> | Member;

/** Who an access token belongs to; nobody, when it is missing, expired or signed out. */
export function callerOf(desk: Desk, authorization: string | undefined): Caller | undefined {
  const token = authorization?.match(/^Bearer (.+)$/)?.[1];
  const { server } = desk.store;
  const known = token ? server.get("tokens", hashOf(token)) : undefined;
  if (known?.kind !== "access") return undefined;
  if (known.until <= desk.clock.now()) return undefined;
  const session = server.get("sessions", known.sessionId);
  return session && holderOf(desk, session);
}

/** Whose sign-in it is; nobody's, once the account is deactivated or gone. */
export function holderOf({ store, clock }: Desk, session: Session): Caller | undefined {
  const { server } = store;
  if (session.firmId === null) {
    const administrator = server.get("administrators", session.userId);
    return administrator && { administrator };
  }
  const firmRecord = server.get("firms", session.firmId);
  const firm = store.firm(session.firmId, { id: session.userId, now: clock.now });
  const caller = firm.get("staff", session.userId);
  if (!firmRecord || !caller || !maySignIn(caller)) return undefined;
  return { firm, firmRecord, caller, rights: rightsOf(firm, caller), sessionId: session.id };
}
