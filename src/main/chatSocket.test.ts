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
/** What the server does with the next handshakes; it welcomes whoever comes later. */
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

/** More than a handshake takes. Both its ends are in this process, so turns count, however busy the machine is. */
const TURNS = 60;
/** Lets the sockets do their work between the steps of the clock. */
async function pass(seconds: number) {
  for (let step = 0; step < seconds * 10; step++) {
    for (let turn = 0; turn < TURNS; turn++) await new Promise(setImmediate);
    await vi.advanceTimersByTimeAsync(100);
  }
}

test.each([
  { name: "sent away after each connection", receptions: ["sendAway", "sendAway"], waits: [1, 1] },
  { name: "refused at the door", receptions: ["refuse", "refuse", "refuse"], waits: [1, 2, 4] },
] as const)("comes back with a new token when $name", async ({ receptions: given, waits }) => {
  receptions = [...given];
  client.start("given");
  await pass(9);
  expect(refreshedAfter).toEqual(waits);
  expect(tokens).toHaveLength(waits.length + 1);
  // What the host doesn't know may be known to the page.
  expect(send).toHaveBeenLastCalledWith("chat:event", { type: "of a later version" });
  const losses = send.mock.calls.filter(([, { type }]) => type === "connection.lost");
  expect(losses).toHaveLength(given.filter((reception) => reception === "sendAway").length);
});

test("goes on trying while the server gives no token, as long as there is a session", async () => {
  const renew = session.refreshAccessToken.getMockImplementation()!;
  session.refreshAccessToken.mockImplementation(async () => {
    await renew();
    return refreshedAfter.length < 4 ? null : "renewed";
  });
  receptions = ["sendAway"];
  client.start("given");
  await pass(17);
  expect(refreshedAfter).toEqual([1, 2, 4, 8]);
  expect(send).toHaveBeenLastCalledWith("chat:event", { type: "of a later version" });
});

test("a stopped or replaced connection stays closed, whatever was on its way", async () => {
  receptions = ["sendAway"];
  client.start("given");
  await pass(0.5);
  client.stop();
  await pass(2);
  expect(refreshedAfter).toEqual([]);

  let renewed = (_token: string) => {};
  session.refreshAccessToken.mockImplementation(() => new Promise((resolve) => (renewed = resolve)));
  receptions = ["sendAway"];
  client.start("given");
  await pass(1.5);
  client.start("given");
  renewed("late");
  await pass(1);
  expect(namespace.sockets.size).toBe(1);
});

test("connects anew when the computer wakes, unless it was stopped", async () => {
  client.wake();
  client.start("given");
  await pass(0.5);
  const [asleep] = namespace.sockets.keys();
  client.wake();
  await pass(1);
  expect([...namespace.sockets.keys()]).toEqual([expect.not.stringMatching(asleep)]);
  expect(send.mock.calls.map(([, { type }]) => type)).toEqual([
    "of a later version",
    "connection.lost",
    "of a later version",
  ]);
});

test("brings the given token once, and only while the session holds none", async () => {
  session.getAccessToken.mockReturnValueOnce("held").mockReturnValueOnce(null).mockReturnValueOnce(null);
  client.start("given");
  await pass(0.2);
  receptions = ["sendAway"];
  client.start("given");
  await pass(2);
  expect(tokens).toEqual(["held", "given", ""]);
});
