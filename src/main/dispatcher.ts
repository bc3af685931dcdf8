import { randomUUID } from "node:crypto";
import { setTimeout as wait } from "node:timers/promises";
import type { PageRequest } from "@/bridge/channels";
import { requestOtpInputSchema, verifyOtpInputSchema } from "@/contract/auth";
import type { Shape } from "@/contract/fields";
import { registerRequestOtpInputSchema, registerVerifyInputSchema } from "@/contract/organizations";
import { type Output, operationRegistry, type PageInput } from "@/contract/registry";
import { hasKey } from "@/contract/repeats";
import {
  fieldErrorsFrom,
  INVALID_PAYLOAD,
  type RpcError,
  type RpcFailure,
  rpcErr,
  rpcOk,
} from "@/contract/rpc";
import { workingTimeFor } from "@/contract/timeLimit";
import { handle } from "./handle";
import { type HttpClient, HttpClientError, type LongAnswer } from "./httpClient";
import { keepLines, registerLongLists } from "./longLists";
import type { AuthSession } from "./session";
import { UnansweredChanges } from "./unansweredChanges";

interface DispatcherOptions {
  http: HttpClient;
  session: AuthSession;
  /** Settles once the session of the last run is known. */
  loaded: Promise<void>;
  /** Opens the live connection of a firm's member. */
  onMemberKnown: (accessToken: string) => void;
}

interface Changes {
  /** Those on their way to the server. */
  running: ReadonlySet<Promise<unknown>>;
  /** Settles once none is, and no other follows. */
  allMade: () => Promise<void>;
}

/** Many records are changed one after another: within this time the next change follows. */
const NEXT_CHANGE_WITHIN_MS = 300;

/** A refusal by the host itself. */
const refused = (error: Omit<RpcError, "requestId">) => new HttpClientError({ ...error, requestId: "" });

function parse<T>(schema: Pick<Shape<T>, "safeParse">, payload: unknown): T {
  const result = schema.safeParse(payload);
  if (result.success) return result.data;
  const fieldErrors = fieldErrorsFrom(result.error.issues);
  throw refused({ code: "validation_failed", message: INVALID_PAYLOAD, fieldErrors });
}

export function mapError(error: unknown, requestId: string): RpcFailure {
  if (error instanceof HttpClientError) {
    return rpcErr({ ...error.error, requestId: error.error.requestId || requestId });
  }
  console.error(requestId, error);
  return rpcErr({ code: "server_error", message: "An unexpected error occurred.", requestId });
}

/**
 * Answers the page's operations: those of the session itself, all others through the API server. Gives back the changes
 * among them, which must come to their end before the app does.
 */
export function registerRpcHandler({ http, session, loaded, onMemberKnown }: DispatcherOptions): Changes {
  const changes = new Set<Promise<unknown>>();
  let newestChange: Promise<unknown> | undefined;
  /** Each save replaces the whole document, so an older one must not arrive last. */
  let notesSaved: Promise<unknown> | undefined;
  const unanswered = new UnansweredChanges();

  const withDevice = (payload: unknown) => ({
    ...(typeof payload === "object" ? payload : undefined),
    deviceId: session.deviceId,
  });

  /** Both ways of signing in: the tokens stay here, the page learns who the user is. */
  async function signIn(path: string, input: { trustDevice: boolean }) {
    const isSameSession = session.watch();
    const { accessToken, refreshToken, user } = await http.post<Output<"auth.verifyOtp">>(path, input);
    if (!isSameSession()) {
      throw refused({ code: "session_expired", message: "Somebody else signed in or out meanwhile." });
    }
    session.setSession(accessToken, refreshToken, input.trustDevice);
    session.setCachedProfile(user);
    if (!user.isSuperAdmin) onMemberKnown(accessToken);
    return { user };
  }

  async function me({ isConnected }: PageInput<"auth.me">) {
    const isSameSession = session.watch();
    try {
      const profile = await http.get<Output<"auth.me">>("/v1/auth/me", { auth: true });
      if (!isSameSession()) throw refused({ code: "unauthenticated", message: "Please sign in." });
      session.setCachedProfile(profile);
      const accessToken = session.getAccessToken();
      if (accessToken && !profile.isSuperAdmin && !isConnected) onMemberKnown(accessToken);
      return profile;
    } catch (error) {
      // Had the server refused the session, it would have ended by now. Whatever else went wrong may pass.
      const cached = isSameSession() && session.getCachedProfile();
      if (!cached) throw error;
      // The connection gets a token of its own as soon as the server is back.
      if (!cached.isSuperAdmin && !isConnected) onMemberKnown(session.getAccessToken() ?? "");
      return { ...cached, isAsLastKnown: true };
    }
  }

  /** What concerns the session. The host keeps the device and the tokens. */
  const own: Record<string, ((payload: unknown) => unknown) | undefined> = {
    "auth.requestOtp": (payload) =>
      http.post("/v1/auth/otp/request", parse(requestOtpInputSchema, withDevice(payload))),
    "auth.verifyOtp": (payload) =>
      signIn("/v1/auth/otp/verify", parse(verifyOtpInputSchema, withDevice(payload))),
    "organizations.registerRequestOtp": (payload) =>
      http.post(
        "/v1/organizations/register/request-otp",
        parse(registerRequestOtpInputSchema, withDevice(payload)),
      ),
    "organizations.registerVerify": (payload) =>
      signIn("/v1/organizations/register/verify", parse(registerVerifyInputSchema, withDevice(payload))),
    "auth.refresh": async () => ({ authenticated: (await session.refreshAccessToken()) !== null }),
    "auth.logout": async () => {
      await session.logout(Promise.allSettled(changes));
      return {};
    },
    "auth.me": (payload) => me(payload as PageInput<"auth.me">),
  };

  async function run({ op, payload, form, ...rest }: PageRequest): Promise<LongAnswer> {
    if (Object.hasOwn(own, op)) return rpcOk(await own[op]!(payload));
    const operation = operationRegistry.get(op);
    if (!operation) throw refused({ code: "not_found", message: `Unknown operation: ${op}` });
    const input = parse(operation.input, payload);
    const { method, path, requiresAuth: auth } = operation;
    if (op !== "notes.save") {
      const change = { op, input, userId: session.getCachedProfile()?.id, form };
      return unanswered.send(change, (key = hasKey(operation) ? randomUUID() : undefined) =>
        http.request(method, path, input, { auth, key, workingTime: workingTimeFor(op), ...rest }),
      );
    }
    // The server needs no key for them. With one, a lost answer is asked for again.
    const saving = http.request(method, path, input, { auth, key: randomUUID(), after: notesSaved });
    notesSaved = saving.catch(() => {});
    return saving;
  }

  function runToItsEnd(request: PageRequest): Promise<LongAnswer> {
    const running = run(request);
    if (operationRegistry.get(request.op)?.method === "GET") return running;
    const change = running.catch(() => {}).finally(() => changes.delete(change));
    changes.add(change);
    newestChange = change;
    return running;
  }

  async function allMade(): Promise<void> {
    let newest: typeof newestChange;
    do {
      newest = newestChange;
      await Promise.all(changes);
      await wait(NEXT_CHANGE_WITHIN_MS);
    } while (newest !== newestChange);
  }

  registerLongLists();
  handle(
    "rpc:invoke",
    async (request) => {
      const requestId = randomUUID();
      if (typeof request?.op !== "string") {
        return rpcErr({ code: "validation_failed", message: "Malformed RPC request.", requestId });
      }
      await loaded;
      try {
        return keepLines(await runToItsEnd(request));
      } catch (error) {
        return mapError(error, requestId);
      }
    },
    () => rpcErr({ code: "forbidden", message: "Unauthorized sender.", requestId: randomUUID() }),
  );
  return { running: changes, allMade };
}
