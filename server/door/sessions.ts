import { randomUUID } from "node:crypto";
import { Refusal } from "@server/store/refusal";
import { hashOf, newToken } from "@server/store/secrets";
import type { Session } from "@server/store/tables/platform";
import type { Desk } from "./answers";
import { holderOf } from "./callers";

const DAY_SECONDS = 24 * 60 * 60;
/** A trusted device stays signed in this long after its last use; any other until the working day is over. */
const TRUSTED_SECONDS = 30 * DAY_SECONDS;
const UNTRUSTED_SECONDS = DAY_SECONDS / 2;
/** Requests may overtake each other, so what a used token has replaced lives on for a moment. */
const REPLACED_LIVES_SECONDS = 60;

export interface TokenPair {
  accessToken: string;
  refreshToken: string;
}

export function startSession(
  desk: Desk,
  who: Pick<Session, "userId" | "firmId" | "deviceId" | "trusted" | "isPortal">,
): TokenPair {
  const { store, clock } = desk;
  return store.together(() => {
    for (const { id, until } of store.server.list("sessions", { userId: who.userId })) {
      if (until <= clock.now()) forgetSession(desk, id);
    }
    const session = store.server.write("sessions", {
      ...who,
      id: randomUUID(),
      startedAt: clock.now(),
      until: clock.in(who.trusted ? TRUSTED_SECONDS : UNTRUSTED_SECONDS),
    });
    return issueTokens(desk, session);
  });
}

/** Which of the two a refresh token is brought to. Neither knows those of the other. */
type Door = "firm" | "portal";

/**
 * A new pair for a refresh token, which holds until the new one is used: the answer may be lost on its way. Whoever comes
 * with it after that isn't alone, so the whole sign-in ends: who stole it would stay signed in for good.
 */
export function refreshSession(desk: Desk, refreshToken: string, door: Door): TokenPair {
  const { store, clock } = desk;
  const { server } = store;
  const session = sessionOf(desk, refreshToken, door);
  const brought = hashOf(refreshToken);
  const isCurrent = (server.get("tokens", brought)?.until ?? "") > clock.now();
  if (session && !isCurrent) forgetSession(desk, session.id);
  if (!session || !isCurrent || !holderOf(desk, session))
    throw new Refusal("unauthenticated", "Please sign in again.");
  return store.together(() => {
    const soon = clock.in(REPLACED_LIVES_SECONDS);
    for (const token of server.list("tokens", { sessionId: session.id })) {
      const { id, kind, until, replaces } = token;
      if (until <= clock.now()) server.forget("tokens", id);
      // Of several answers to the same token, it isn't known which one has arrived.
      else if (kind === "refresh" && until > soon && id !== brought && replaces !== brought)
        server.write("tokens", { ...token, until: soon });
    }
    const until = session.trusted ? clock.in(TRUSTED_SECONDS) : session.until;
    return issueTokens(desk, server.write("sessions", { ...session, until }), brought);
  });
}

/** Ends a whole sign-in, whichever of its refresh tokens is brought. */
export function endSession(desk: Desk, refreshToken: string, door: Door): void {
  const session = sessionOf(desk, refreshToken, door);
  if (session) forgetSession(desk, session.id);
}

export function endSessionsOf(desk: Pick<Desk, "store"> & Partial<Pick<Desk, "live">>, userId: string): void {
  for (const session of desk.store.server.list("sessions", { userId })) forgetSession(desk, session.id);
}

/** Ends the sign-ins of contacts whom the client portal has closed to. Should it open again, an old one may be somebody else's. */
export function endClosedPortals(desk: Desk, firmId: string): void {
  for (const session of desk.store.server.list("sessions", { firmId })) {
    if (session.isPortal && !holderOf(desk, session)) forgetSession(desk, session.id);
  }
}

/** Stands between a session's id and the secret in a refresh token: so the token tells what it was for once it is forgotten. */
const BEFORE_SECRET = ".";

function sessionOf({ store, clock }: Desk, refreshToken: string, door: Door): Session | undefined {
  const { server } = store;
  const [id, secret] = refreshToken.split(BEFORE_SECRET);
  // An older server gave out secrets alone.
  const known = secret ? undefined : server.get("tokens", hashOf(refreshToken));
  const session = server.get("sessions", known?.kind === "refresh" ? known.sessionId : id);
  const isOfDoor = Boolean(session?.isPortal) === (door === "portal");
  return session && isOfDoor && session.until > clock.now() ? session : undefined;
}

function issueTokens({ store, clock, settings }: Desk, session: Session, replaces?: string): TokenPair {
  const sessionId = session.id;
  const pair = { accessToken: newToken(), refreshToken: sessionId + BEFORE_SECRET + newToken() };
  const accessUntil = clock.in(settings.accessTokenSeconds);
  store.server.write("tokens", {
    id: hashOf(pair.accessToken),
    sessionId,
    kind: "access",
    until: accessUntil,
  });
  store.server.write("tokens", {
    id: hashOf(pair.refreshToken),
    sessionId,
    kind: "refresh",
    until: session.until,
    replaces,
  });
  return pair;
}

function forgetSession({ store, live }: Parameters<typeof endSessionsOf>[0], sessionId: string): void {
  const { server } = store;
  server.together(() => {
    for (const { id } of server.list("tokens", { sessionId })) server.forget("tokens", id);
    server.forget("sessions", sessionId);
  });
  live?.disconnect(sessionId);
}
