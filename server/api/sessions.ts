import { randomUUID } from "node:crypto";
import { Refusal } from "@server/store/refusal";
import { createToken, hashSecret } from "@server/store/secrets";
import type { Session } from "@server/store/tables/platform";
import { findSessionCaller } from "./authentication";
import type { ServerContext } from "./defineHandlers";

const DAY_SECONDS = 24 * 60 * 60;
/**
 * On a trusted device, a session ends this long after its last use. On other devices, it ends 12 hours after sign-in.
 */
const TRUSTED_SESSION_SECONDS = 30 * DAY_SECONDS;
const UNTRUSTED_SESSION_SECONDS = DAY_SECONDS / 2;
/**
 * How long older refresh tokens stay valid after a newer one was used, because requests may arrive in another order.
 */
const REPLACED_TOKEN_SECONDS = 60;

export interface TokenPair {
  accessToken: string;
  refreshToken: string;
}

export function startSession(
  context: ServerContext,
  account: Pick<Session, "userId" | "firmId" | "deviceId" | "trusted" | "isPortal">,
): TokenPair {
  const { store, clock } = context;
  return store.runInTransaction(() => {
    for (const { id, until } of store.server.list("sessions", { userId: account.userId })) {
      if (until <= clock.now()) deleteSession(context, id);
    }
    const session = store.server.write("sessions", {
      ...account,
      id: randomUUID(),
      startedAt: clock.now(),
      until: clock.secondsFromNow(account.trusted ? TRUSTED_SESSION_SECONDS : UNTRUSTED_SESSION_SECONDS),
    });
    return issueTokens(context, session);
  });
}

/** Staff members and clients' contacts use different endpoints, which don't accept each other's refresh tokens. */
type SessionKind = "firm" | "portal";

/**
 * Issues new tokens. The old refresh token stays valid until the new one is used, because the answer may get lost. If
 * the old one is used after that, it may have been stolen, so the whole session ends.
 */
export function refreshSession(
  context: ServerContext,
  refreshToken: string,
  sessionKind: SessionKind,
): TokenPair {
  const { store, clock } = context;
  const { server } = store;
  const session = findSessionByRefreshToken(context, refreshToken, sessionKind);
  const tokenId = hashSecret(refreshToken);
  const isTokenValid = (server.get("tokens", tokenId)?.until ?? "") > clock.now();
  if (session && !isTokenValid) deleteSession(context, session.id);
  if (!session || !isTokenValid || !findSessionCaller(context, session))
    throw new Refusal("unauthenticated", "Please sign in again.");
  return store.runInTransaction(() => {
    const graceEnd = clock.secondsFromNow(REPLACED_TOKEN_SECONDS);
    for (const token of server.list("tokens", { sessionId: session.id })) {
      const { id, kind, until, replaces } = token;
      if (until <= clock.now()) server.deletePermanently("tokens", id);
      // If the app has sent the same refresh token several times, it was issued new tokens each time. All of them stay
      // valid, because the server doesn't know which answers have reached the app.
      else if (kind === "refresh" && until > graceEnd && id !== tokenId && replaces !== tokenId)
        server.write("tokens", { ...token, until: graceEnd });
    }
    const until = session.trusted ? clock.secondsFromNow(TRUSTED_SESSION_SECONDS) : session.until;
    return issueTokens(context, server.write("sessions", { ...session, until }), tokenId);
  });
}

/** Accepts any refresh token of the session, even a replaced one. */
export function endSession(context: ServerContext, refreshToken: string, sessionKind: SessionKind): void {
  const session = findSessionByRefreshToken(context, refreshToken, sessionKind);
  if (session) deleteSession(context, session.id);
}

export function endUserSessions(
  context: Pick<ServerContext, "store"> & Partial<Pick<ServerContext, "live">>,
  userId: string,
): void {
  for (const session of context.store.server.list("sessions", { userId })) deleteSession(context, session.id);
}

/**
 * Ends the sessions of contacts who can't open the client portal any more. Otherwise these sessions would work again if
 * another person got the same e-mail address and access to the portal.
 */
export function endPortalSessionsWithoutAccess(context: ServerContext, firmId: string): void {
  for (const session of context.store.server.list("sessions", { firmId })) {
    if (session.isPortal && !findSessionCaller(context, session)) deleteSession(context, session.id);
  }
}

/**
 * Separates the session id from the secret in a refresh token. With the id, the session can be found even after the
 * token was deleted.
 */
const SECRET_SEPARATOR = ".";

function findSessionByRefreshToken(
  { store, clock }: ServerContext,
  refreshToken: string,
  sessionKind: SessionKind,
): Session | undefined {
  const { server } = store;
  const [id, secret] = refreshToken.split(SECRET_SEPARATOR);
  // Refresh tokens from older versions of the server contain no session id.
  const oldFormatToken = secret ? undefined : server.get("tokens", hashSecret(refreshToken));
  const session = server.get("sessions", oldFormatToken?.kind === "refresh" ? oldFormatToken.sessionId : id);
  const isSameKind = Boolean(session?.isPortal) === (sessionKind === "portal");
  return session && isSameKind && session.until > clock.now() ? session : undefined;
}

function issueTokens(
  { store, clock, settings }: ServerContext,
  session: Session,
  replaces?: string,
): TokenPair {
  const sessionId = session.id;
  const pair = { accessToken: createToken(), refreshToken: sessionId + SECRET_SEPARATOR + createToken() };
  const accessUntil = clock.secondsFromNow(settings.accessTokenSeconds);
  store.server.write("tokens", {
    id: hashSecret(pair.accessToken),
    sessionId,
    kind: "access",
    until: accessUntil,
  });
  store.server.write("tokens", {
    id: hashSecret(pair.refreshToken),
    sessionId,
    kind: "refresh",
    until: session.until,
    replaces,
  });
  return pair;
}

function deleteSession({ store, live }: Parameters<typeof endUserSessions>[0], sessionId: string): void {
  const { server } = store;
  server.runInTransaction(() => {
    for (const { id } of server.list("tokens", { sessionId })) server.deletePermanently("tokens", id);
    server.deletePermanently("sessions", sessionId);
  });
  live?.disconnect(sessionId);
}
