import { randomUUID } from "node:crypto";
import { setTimeout as wait } from "node:timers/promises";
import type { PageRequest } from "@/bridge/channels";
import { requestOtpInputSchema, verifyOtpInputSchema } from "@/contract/auth";
import type { Schema } from "@/contract/fields";
import { hasIdempotencyKey } from "@/contract/idempotency";
import { registerRequestOtpInputSchema, registerVerifyInputSchema } from "@/contract/organizations";
import { type Output, operationRegistry, type RendererInput } from "@/contract/registry";
import {
  fieldErrorsFrom,
  INVALID_PAYLOAD,
  type RpcError,
  type RpcFailure,
  rpcErr,
  rpcOk,
} from "@/contract/rpc";
import { maxWorkingTimeMs } from "@/contract/timeLimit";
import { handleRequest } from "./handleRequest";
import { type HttpClient, HttpClientError, type ServerAnswer } from "./httpClient";
import { registerNextItemsIpc, storeItemLines } from "./longLists";
import type { AuthSession } from "./session";
import { UnansweredChanges } from "./unansweredChanges";

interface DispatcherOptions {
  http: HttpClient;
  session: AuthSession;
  /** Resolves when the session of the last run has been read from the disk. */
  whenLoaded: Promise<void>;
  /** Not called for platform administrators, who belong to no firm and have no live connection. */
  startLiveConnection: (accessToken: string) => void;
}

interface RunningChanges {
  running: ReadonlySet<Promise<unknown>>;
  /** Resolves when all changes are answered and no other follows within MAX_CHANGE_GAP_MS. */
  waitForChanges: () => Promise<void>;
}

/** When the page changes many records one by one, the gaps between the requests are shorter than this. */
const MAX_CHANGE_GAP_MS = 300;

/** An error of the main process itself. `mapError` adds the request's id. */
const createLocalError = (error: Omit<RpcError, "requestId">) =>
  new HttpClientError({ ...error, requestId: "" });

function parsePayload<T>(schema: Pick<Schema<T>, "safeParse">, payload: unknown): T {
  const result = schema.safeParse(payload);
  if (result.success) return result.data;
  const fieldErrors = fieldErrorsFrom(result.error.issues);
  throw createLocalError({ code: "validation_failed", message: INVALID_PAYLOAD, fieldErrors });
}

export function mapError(error: unknown, requestId: string): RpcFailure {
  if (error instanceof HttpClientError) {
    return rpcErr({ ...error.error, requestId: error.error.requestId || requestId });
  }
  console.error(requestId, error);
  return rpcErr({ code: "server_error", message: "An unexpected error occurred.", requestId });
}

/**
 * Runs session operations in the main process, and all others on the API server. Returns the running changes,
 * which must be answered before the app quits.
 */
export function registerRpcHandler({
  http,
  session,
  whenLoaded,
  startLiveConnection,
}: DispatcherOptions): RunningChanges {
  const changes = new Set<Promise<unknown>>();
  let newestChange: Promise<unknown> | undefined;
  /** Each save replaces all notes, so it must wait for the last one. */
  let lastNotesSave: Promise<unknown> | undefined;
  const unansweredChanges = new UnansweredChanges();

  const addDeviceId = (payload: unknown) => ({
    ...(typeof payload === "object" ? payload : undefined),
    deviceId: session.deviceId,
  });

  /** The page gets the user, but never the tokens. */
  async function signIn(path: string, input: { trustDevice: boolean }) {
    const isSameSession = session.createSessionCheck();
    const { accessToken, refreshToken, user } = await http.post<Output<"auth.verifyOtp">>(path, input);
    if (!isSameSession()) {
      throw createLocalError({
        code: "session_expired",
        message: "Another user has signed in or out on this computer. Sign in again.",
      });
    }
    session.setSession(accessToken, refreshToken, input.trustDevice);
    session.setCachedProfile(user);
    if (!user.isSuperAdmin) startLiveConnection(accessToken);
    return { user };
  }

  async function fetchProfile({ isConnected }: RendererInput<"auth.me">) {
    const isSameSession = session.createSessionCheck();
    try {
      const profile = await http.get<Output<"auth.me">>("/v1/auth/me", { auth: true });
      if (!isSameSession()) throw createLocalError({ code: "unauthenticated", message: "Please sign in." });
      session.setCachedProfile(profile);
      const accessToken = session.getAccessToken();
      if (accessToken && !profile.isSuperAdmin && !isConnected) startLiveConnection(accessToken);
      return profile;
    } catch (error) {
      // If the server had refused the session, `isSameSession` would be false. Other failures may be temporary, so
      // the cached profile is used.
      const cached = isSameSession() && session.getCachedProfile();
      if (!cached) throw error;
      // Without a token, the live connection gets one itself when the server can be reached again.
      if (!cached.isSuperAdmin && !isConnected) startLiveConnection(session.getAccessToken() ?? "");
      return { ...cached, isAsLastKnown: true };
    }
  }

  /** The operations that need the device id or the tokens, which only the main process has. */
  const sessionOperations: Record<string, ((payload: unknown) => unknown) | undefined> = {
    "auth.requestOtp": (payload) =>
      http.post("/v1/auth/otp/request", parsePayload(requestOtpInputSchema, addDeviceId(payload))),
    "auth.verifyOtp": (payload) =>
      signIn("/v1/auth/otp/verify", parsePayload(verifyOtpInputSchema, addDeviceId(payload))),
    "organizations.registerRequestOtp": (payload) =>
      http.post(
        "/v1/organizations/register/request-otp",
        parsePayload(registerRequestOtpInputSchema, addDeviceId(payload)),
      ),
    "organizations.registerVerify": (payload) =>
      signIn(
        "/v1/organizations/register/verify",
        parsePayload(registerVerifyInputSchema, addDeviceId(payload)),
      ),
    "auth.refresh": async () => ({ authenticated: (await session.refreshAccessToken()) !== null }),
    "auth.logout": async () => {
      await session.logout(Promise.allSettled(changes));
      return {};
    },
    "auth.me": (payload) => fetchProfile(payload as RendererInput<"auth.me">),
  };

  async function runOperation({ op, payload, form, ...rest }: PageRequest): Promise<ServerAnswer> {
    if (Object.hasOwn(sessionOperations, op)) return rpcOk(await sessionOperations[op]!(payload));
    const operation = operationRegistry.get(op);
    if (!operation) throw createLocalError({ code: "not_found", message: `Unknown operation: ${op}` });
    const input = parsePayload(operation.input, payload);
    const { method, path, requiresAuth: auth } = operation;
    if (op !== "notes.save") {
      const change = { op, input, userId: session.getCachedProfile()?.id, form };
      return unansweredChanges.sendChange(
        change,
        (idempotencyKey = hasIdempotencyKey(operation) ? randomUUID() : undefined) =>
          http.request(method, path, input, {
            auth,
            idempotencyKey,
            workingTimeMs: maxWorkingTimeMs(op),
            ...rest,
          }),
      );
    }
    // The server ignores this key, but HttpClient retries only requests that have one.
    const saving = http.request(method, path, input, {
      auth,
      idempotencyKey: randomUUID(),
      waitFor: lastNotesSave,
    });
    lastNotesSave = saving.catch(() => {});
    return saving;
  }

  function runAndTrackChange(request: PageRequest): Promise<ServerAnswer> {
    const running = runOperation(request);
    if (operationRegistry.get(request.op)?.method === "GET") return running;
    const change = running.catch(() => {}).finally(() => changes.delete(change));
    changes.add(change);
    newestChange = change;
    return running;
  }

  async function waitForChanges(): Promise<void> {
    let newest: typeof newestChange;
    do {
      newest = newestChange;
      await Promise.all(changes);
      await wait(MAX_CHANGE_GAP_MS);
    } while (newest !== newestChange);
  }

  registerNextItemsIpc();
  handleRequest(
    "rpc:invoke",
    async (request) => {
      const requestId = randomUUID();
      if (typeof request?.op !== "string") {
        return rpcErr({ code: "validation_failed", message: "Malformed RPC request.", requestId });
      }
      await whenLoaded;
      try {
        return storeItemLines(await runAndTrackChange(request));
      } catch (error) {
        return mapError(error, requestId);
      }
    },
    () => rpcErr({ code: "forbidden", message: "Unauthorized sender.", requestId: randomUUID() }),
  );
  return { running: changes, waitForChanges };
}
