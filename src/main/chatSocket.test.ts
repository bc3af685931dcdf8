import type { AddressInfo } from "node:net";
import type { BrowserWindow } from "electron";
import { Server } from "socket.io";
import { afterAll, afterEach, beforeEach, expect, test, vi } from "vitest";
import { ChatSocketClient } from "./chatSocket";
import { setMainWindow } from "./mainWindow";

vi.mock("electron", async () => ({ net: await import("@stand-in/webSocket") }));

const server = new Server(0);
const namespace = server.of("/chat");
const { port } = (server as unknown as { httpServer: { address: () => AddressInfo } }).httpServer.address();
/** What the server does with the next connections. It accepts all later ones. */
let receptions: ("refuse" | "sendAway")[] = [];
let tokens: unknown[] = [];
namespace.use((socket, next) => {
  tokens.push(socket.handshake.auth.token);
  next(receptions[0] === "refuse" ? new Error(receptions.shift()) : undefined);
});
namespace.on("connection", (socket) => {
  if (receptions.shift()) socket.disconnect();
  else socket.emit("event", { type: "of a later version" });
});

const send = vi.fn();
const page = { isDestroyed: () => false, webContents: { isDestroyed: () => false, send } };
setMainWindow(page as unknown as BrowserWindow);

const session = {
  isAuthenticated: true,
  getAccessToken: vi.fn<() => string | null>(() => "held"),
  refreshAccessToken: vi.fn<() => Promise<string | null>>(),
};
const client = new ChatSocketClient({ baseUrl: `http://127.0.0.1:${port}`, session });

let refreshedAfter: number[] = [];
beforeEach(() => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"] });
  receptions = [];
  tokens = [];
  refreshedAfter = [];
  send.mockClear();
  let last = Date.now();
  session.refreshAccessToken.mockReset().mockImplementation(async () => {
    refreshedAfter.push(Math.round((Date.now() - last) / 1000));
    last = Date.now();
    return "renewed";
  });
});
afterEach(() => {
  client.stop();
  vi.useRealTimers();
});
afterAll(() => server.close());

/** More event loop turns than a handshake needs. Counting turns keeps the tests reliable on a busy machine. */
const TURNS = 60;
/** Advances the fake clock in steps, and lets the sockets work after each one. */
async function advanceClock(seconds: number) {
  for (let step = 0; step < seconds * 10; step++) {
    for (let turn = 0; turn < TURNS; turn++) await new Promise(setImmediate);
    await vi.advanceTimersByTimeAsync(100);
  }
}

test.each([
  { name: "the server ends each connection", receptions: ["sendAway", "sendAway"], waits: [1, 1] },
  { name: "the server refuses the handshake", receptions: ["refuse", "refuse", "refuse"], waits: [1, 2, 4] },
] as const)("reconnects with a new token when $name", async ({ receptions: given, waits }) => {
  receptions = [...given];
  client.start("given");
  await advanceClock(9);
  expect(refreshedAfter).toEqual(waits);
  expect(tokens).toHaveLength(waits.length + 1);
  // The main process forwards event types that it doesn't know.
  expect(send).toHaveBeenLastCalledWith("chat:event", { type: "of a later version" });
  const losses = send.mock.calls.filter(([, { type }]) => type === "connection.lost");
  expect(losses).toHaveLength(given.filter((reception) => reception === "sendAway").length);
});

test("retries while the server gives no new token, as long as the session lasts", async () => {
  const renew = session.refreshAccessToken.getMockImplementation()!;
  session.refreshAccessToken.mockImplementation(async () => {
    await renew();
    return refreshedAfter.length < 4 ? null : "renewed";
  });
  receptions = ["sendAway"];
  client.start("given");
  await advanceClock(17);
  expect(refreshedAfter).toEqual([1, 2, 4, 8]);
  expect(send).toHaveBeenLastCalledWith("chat:event", { type: "of a later version" });
});

test("a stopped or replaced connection stays closed, even if a token refresh was still running", async () => {
  receptions = ["sendAway"];
  client.start("given");
  await advanceClock(0.5);
  client.stop();
  await advanceClock(2);
  expect(refreshedAfter).toEqual([]);

  let renewed = (_token: string) => {};
  session.refreshAccessToken.mockImplementation(() => new Promise((resolve) => (renewed = resolve)));
  receptions = ["sendAway"];
  client.start("given");
  await advanceClock(1.5);
  client.start("given");
  renewed("late");
  await advanceClock(1);
  expect(namespace.sockets.size).toBe(1);
});

test("reconnects after sleep, unless it was stopped", async () => {
  client.reconnect();
  client.start("given");
  await advanceClock(0.5);
  const [asleep] = namespace.sockets.keys();
  client.reconnect();
  await advanceClock(1);
  expect([...namespace.sockets.keys()]).toEqual([expect.not.stringMatching(asleep)]);
  expect(send.mock.calls.map(([, { type }]) => type)).toEqual([
    "of a later version",
    "connection.lost",
    "of a later version",
  ]);
});

test("sends the initial token only once, and only if the session has none", async () => {
  session.getAccessToken.mockReturnValueOnce("held").mockReturnValueOnce(null).mockReturnValueOnce(null);
  client.start("given");
  await advanceClock(0.2);
  receptions = ["sendAway"];
  client.start("given");
  await advanceClock(2);
  expect(tokens).toEqual(["held", "given", ""]);
});
