import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { createServer, type IncomingMessage } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, afterEach, beforeEach, expect, test, vi } from "vitest";
import { IDEMPOTENCY_KEY_HEADER } from "@/contract/idempotency";
import { HttpClient, toQueryString } from "./httpClient";
import { AuthSession } from "./session";
import { TokenStore } from "./tokenStore";

const system = vi.hoisted(() => ({ folder: "", backend: "gnome_libsecret", isLocked: false }));
vi.mock("electron", () => ({
  app: { getPath: () => system.folder, whenReady: async () => {} },
  net: { fetch: (...request: Parameters<typeof fetch>) => fetch(...request) },
  safeStorage: {
    isAsyncEncryptionAvailable: async () => true,
    getSelectedStorageBackend: () => system.backend,
    encryptStringAsync: async (text: string) => Buffer.from(text).reverse(),
    decryptStringAsync: async (encrypted: Buffer) => {
      if (system.isLocked) throw new Error("Decryption is temporarily unavailable");
      return { result: Buffer.from(encrypted).reverse().toString() };
    },
  },
}));
// Skips the pauses between attempts to open the key store.
vi.mock("node:timers/promises", () => ({ setTimeout: async () => {} }));

const server = createServer(async (request, response) => {
  const { status = 200, body } = await answer(request);
  response.writeHead(status).end(typeof body === "string" ? body : JSON.stringify(body));
});
let answer: (request: IncomingMessage) => Promise<{ status?: number; body: unknown }>;
await new Promise<void>((resolve) => server.listen(0, resolve));
const baseUrl = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;

const onSessionEnded = vi.fn();
async function createSession() {
  const tokenStore = new TokenStore();
  await tokenStore.whenLoaded;
  const session = new AuthSession({ tokenStore, http: () => http, onSessionEnded: onSessionEnded });
  const http: HttpClient = new HttpClient({
    baseUrl,
    getAccessToken: () => session.getAccessToken(),
    renewAccessToken: (refusedToken) => session.renewAccessToken(refusedToken),
    createSessionCheck: () => session.createSessionCheck(),
  });
  return { tokenStore, session, http };
}

beforeEach(() => {
  system.folder = mkdtempSync(join(tmpdir(), "kavlo-session-"));
  Object.assign(system, { backend: "gnome_libsecret", isLocked: false });
  onSessionEnded.mockClear();
});
afterEach(() => rmSync(system.folder, { recursive: true }));
afterAll(() => server.close());

const createRefusal = (code: string) => ({
  status: 401,
  body: { ok: false, error: { code, message: "No." } },
});

test("simultaneous requests with an expired token share one refresh", async () => {
  let validToken = "second";
  let refreshes = 0;
  answer = async ({ url, headers }) => {
    if (url === "/v1/auth/refresh") {
      refreshes++;
      return { body: { ok: true, data: { accessToken: validToken, refreshToken: `r-${validToken}` } } };
    }
    if (headers.authorization !== `Bearer ${validToken}`) return createRefusal("unauthenticated");
    return { body: { ok: true, data: [url, headers[IDEMPOTENCY_KEY_HEADER]].join("") } };
  };
  const { session, http, tokenStore } = await createSession();
  session.setSession("first", "r-first");
  const read = (path: string) => http.get(path, { auth: true });
  const change = http.post("/c", {}, { auth: true, idempotencyKey: "-7" });
  expect(await Promise.all([read("/a"), read("/b"), change])).toEqual(["/a", "/b", "/c-7"]);
  expect(refreshes).toBe(1);
  expect(tokenStore.getRefreshToken()).toBe("r-second");

  // A request with the old token gets the new one without another refresh.
  expect(await session.renewAccessToken("first")).toBe("second");
  expect(refreshes).toBe(1);

  // After a restart there is no access token, so the refresh token must get a new one.
  await tokenStore.runningWrite;
  validToken = "third";
  const restarted = await createSession();
  expect(restarted.session.deviceId).toBe(session.deviceId);
  expect(await restarted.http.get("/a", { auth: true })).toBe("/a");
});

test("only a refused refresh token ends the session; other errors are passed on", async () => {
  const full = { code: "server_error", message: "The disk is full.", requestId: "7" };
  answer = async ({ url }) =>
    url === "/v1/auth/refresh"
      ? { status: 500, body: { ok: false, error: full } }
      : createRefusal("unauthenticated");
  const { session, tokenStore, http } = await createSession();
  session.setSession("first", "r-first");
  await expect(http.get("/a", { auth: true })).rejects.toMatchObject({ error: full });
  expect(await session.refreshAccessToken()).toBeNull();
  expect(session.isAuthenticated).toBe(true);

  onSessionEnded.mockClear();
  answer = async () => createRefusal("unauthenticated");
  expect(await session.refreshAccessToken()).toBeNull();
  expect(session.isAuthenticated).toBe(false);
  expect(onSessionEnded).toHaveBeenCalledOnce();
  await tokenStore.runningWrite;
  expect((await createSession()).session.isAuthenticated).toBe(false);
});

test("signing out takes effect immediately, and late answers don't change the next session", async () => {
  const replies: (() => void)[] = [];
  const brought: string[] = [];
  answer = async (request) => {
    brought.push(Buffer.concat(await request.toArray()).toString());
    await new Promise<void>((resolve) => replies.push(resolve));
    return { body: { ok: true, data: { accessToken: "late", refreshToken: "r-late" } } };
  };
  const { session, tokenStore } = await createSession();
  session.setSession("first", "r-first");
  await tokenStore.runningWrite;
  const refreshing = session.refreshAccessToken();
  const signingOut = session.logout();
  expect(session.isAuthenticated).toBe(false);
  // The session file is already deleted, so that the user stays signed out if the app quits now.
  expect(readdirSync(system.folder)).not.toContain("session.bin");

  session.setSession("other", "r-other");
  await vi.waitFor(() => expect(replies).toHaveLength(2));
  for (const reply of replies) reply();
  expect(await refreshing).toBeNull();
  await signingOut;
  expect(brought).toEqual(Array(2).fill(JSON.stringify({ refreshToken: "r-first" })));
  expect(session.getAccessToken()).toBe("other");
  expect(tokenStore.getRefreshToken()).toBe("r-other");
});

test("the last changes reach the server in order, and before the sign-out", async () => {
  const asked: [url: string, as: string][] = [];
  answer = async ({ url = "", headers }) => {
    asked.push([url, headers.authorization ?? ""]);
    return { body: { ok: true, data: {} } };
  };
  const { session, http } = await createSession();
  session.setSession("first", "r-first");
  let end = () => {};
  const before = new Promise<void>((resolve) => {
    end = resolve;
  });
  const saving = http.post("/notes", {}, { auth: true, waitFor: before });
  const signingOut = session.logout(saving);
  await http.get("/meanwhile");
  end();
  await signingOut;
  expect(asked).toEqual([
    ["/meanwhile", ""],
    ["/notes", "Bearer first"],
    ["/v1/auth/logout", ""],
  ]);
});

test("a change without an answer is retried once with the same key, but not after a sign-out", async () => {
  const keys: unknown[] = [];
  answer = async ({ url, headers, socket }) => {
    if (url === "/c") keys.push(headers[IDEMPOTENCY_KEY_HEADER]);
    if (keys.length === 3) session.logout();
    socket.destroy();
    return { body: null };
  };
  const { session, http } = await createSession();
  session.setSession("first", "r-first");
  const change = (idempotencyKey: string) =>
    http.post("/c", {}, { auth: true, idempotencyKey }).catch(({ error }) => error.code);
  expect(await change("7")).toBe("offline");
  expect(await change("8")).toBe("offline");
  expect(keys).toEqual(["7", "7", "8"]);
});

test("without a key store no session file is written, and with a locked one the file stays unchanged", async () => {
  answer = async () => ({ body: { ok: true, data: {} } });
  system.backend = "basic_text";
  const { session, tokenStore } = await createSession();
  session.setSession("first", "r-first");
  await tokenStore.runningWrite;
  expect(readdirSync(system.folder)).toEqual([]);

  system.backend = "gnome_libsecret";
  system.isLocked = true;
  const file = join(system.folder, "session.bin");
  writeFileSync(file, "sealed");
  const { session: unsealed } = await createSession();
  unsealed.setSession("second", "r-second");
  await unsealed.logout();
  expect(readFileSync(file, "utf8")).toBe("sealed");
});

test("the time limit of an upload grows with its size", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"] });
  answer = () => new Promise(() => {});
  const { http } = await createSession();
  for (const [bytes, seconds] of [
    [10, 15],
    [9_400_000, 100],
  ]) {
    const given = vi.fn();
    const sending = http.post("/v1/files", "x".repeat(bytes)).catch(given);
    await vi.advanceTimersByTimeAsync((seconds - 1) * 1000);
    expect(given).not.toHaveBeenCalled();
    await vi.advanceTimersByTimeAsync(1000);
    await sending;
    expect(given.mock.lastCall![0]).toMatchObject({ error: { code: "offline" } });
  }
  vi.useRealTimers();
});

test('an answer has no time limit while data arrives, and is "offline" when it stops', async () => {
  const { http } = await createSession();
  let line!: ReadableStreamDefaultController<Uint8Array>;
  const start = (started: typeof line) => {
    line = started;
  };
  vi.stubGlobal("fetch", async (_url: string, { signal }: RequestInit) => {
    const response = new Response(new ReadableStream<Uint8Array>({ start }));
    signal!.addEventListener("abort", () => line.error(signal!.reason));
    return response;
  });
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const write = async (text: string) => {
    line.enqueue(new TextEncoder().encode(text));
    await vi.advanceTimersByTimeAsync(14_000);
  };
  const slow = http.get("/v1/tasks");
  await vi.advanceTimersByTimeAsync(0);
  for (const text of ['{"ok":', "true,", '"data"', ":[1]}"]) await write(text);
  line.close();
  expect(await slow).toEqual([1]);

  const cut = http.get("/v1/tasks").catch(({ error }) => error);
  await vi.advanceTimersByTimeAsync(0);
  await write('{"ok":');
  await vi.advanceTimersByTimeAsync(1000);
  expect(await cut).toMatchObject({ code: "offline" });
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test.each([
  { body: "<html></html>", status: 500, code: "server_error", requestId: "unknown" },
  { body: { message: "Bad gateway" }, status: 502, code: "offline", requestId: "network-error" },
  { body: { ok: false }, status: 200, code: "server_error", requestId: "unknown" },
  { body: null, status: 200, code: "server_error", requestId: "unknown" },
  {
    body: { ok: false, error: { code: "conflict", message: "Taken.", requestId: "7" } },
    status: 200,
    code: "conflict",
    requestId: "7",
  },
])("the answer $body with status $status is an error", async ({ body, status, code, requestId }) => {
  answer = async () => ({ status, body });
  const { http } = await createSession();
  await expect(http.post("/v1/clients")).rejects.toMatchObject({ error: { code, requestId } });
});

test("a query string omits null and undefined", () => {
  expect(toQueryString({ limit: 50, q: "a b", cursor: null, sort: undefined, history: true })).toBe(
    "?limit=50&q=a+b&history=true",
  );
  expect(toQueryString({ cursor: null })).toBe("");
});
