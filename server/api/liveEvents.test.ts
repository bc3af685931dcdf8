import { once } from "node:events";
import { connect } from "node:net";
import { DEVICE_ID, startTestServer } from "@server/testing";
import { io } from "socket.io-client";
import { expect, test, vi } from "vitest";
import { SIGHT } from "@/contract/constants/liveResources";
import { startSession } from "./sessions";

vi.useFakeTimers({ toFake: ["setInterval", "clearInterval"] });
const server = await startTestServer();
const asha = await server.openFirm("Rao & Co.", "asha@rao.example");
const bina = await server.hire(asha.user, "Employee", "Bina Shah");

test("shows who is online", async () => {
  const window = await server.connectWindow(asha.accessToken);
  expect(window.receivedEvents("session.ready")).toEqual([
    { type: "session.ready", onlineUserIds: [asha.user.id] },
  ]);
  const binaWindows = [
    await server.connectWindow(bina.accessToken),
    await server.connectWindow(bina.accessToken),
  ];
  expect(binaWindows[0].receivedEvents("session.ready")[0].onlineUserIds.sort()).toEqual(
    [asha.user.id, bina.user.id].sort(),
  );
  const presence = () =>
    window
      .receivedEvents("presence.update")
      .flatMap(({ userId, online }) => (userId === bina.user.id ? online : []));
  binaWindows[0].close();
  await expect.poll(() => server.context.live.isOnline(bina.user.id)).toBe(true);
  expect(presence()).toEqual([true]);
  binaWindows[1].close();
  await expect.poll(presence).toEqual([true, false]);
  window.close();
});

test("disconnects windows without a valid session, but not those of firms that aren't active", async () => {
  const waiting = await server.registerFirm("Das & Co.", "chetan@das.example");
  const window = await server.connectWindow(waiting.accessToken);
  expect(window.receivedEvents("session.ready")).toHaveLength(1);

  for (const token of [undefined, "spent"]) {
    const stranger = await server.connectWindow(token);
    expect(stranger.disconnectReason()).toBe("io server disconnect");
    expect(stranger.receivedEvents("session.ready")).toEqual([]);
  }

  const elsewhere = io(server.address, { transports: ["websocket"], reconnection: false });
  await new Promise((resolve) => elsewhere.once("connect_error", resolve));
  elsewhere.close();

  await server.callAs()("auth.logout", { refreshToken: waiting.refreshToken });
  await expect.poll(window.disconnectReason).toBe("io server disconnect");

  const binaWindow = await server.connectWindow(bina.accessToken);
  const records = server.context.store.firm(asha.user.tenantId!, { id: null, now: server.context.clock.now });
  records.write("staff", { ...records.get("staff", bina.user.id)!, status: "disabled" });
  await expect.poll(binaWindow.disconnectReason).toBe("io server disconnect");
  records.write("staff", { ...records.get("staff", bina.user.id)!, status: "active" });
});

test("the server stops without waiting for open windows, and these reconnect", async () => {
  const window = await server.connectWindow(asha.accessToken);
  // A computer that falls asleep while it is connecting.
  const sleeper = connect(Number(new URL(server.address).port), "127.0.0.1");
  sleeper.write(
    "GET /socket.io/?EIO=4&transport=websocket HTTP/1.1\r\nHost: kavlo\r\nConnection: Upgrade\r\n" +
      "Upgrade: websocket\r\nSec-WebSocket-Version: 13\r\nSec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\n\r\n",
  );
  await once(sleeper, "data");
  sleeper.pause();
  await server.restart(() => expect.poll(window.disconnectReason).toBe("transport close"));
  window.close();
  sleeper.destroy();
});

test("sends the first change immediately, and combines the following ones into one event", async () => {
  const other = await server.openFirm("Iyer & Co.", "ravi@iyer.example");
  const window = await server.connectWindow(asha.accessToken);
  const elsewhere = await server.connectWindow(other.accessToken);
  const told = () =>
    window.receivedEvents("data.changed").filter(({ resource }) => resource === "notices").length;
  for (const title of ["One", "Two", "Three"]) {
    await asha.call("notices.create", { title, body: "Read.", expiresOn: "2027-01-05" });
    await expect.poll(told).toBe(1);
  }
  await expect.poll(told).toBe(2);
  await new Promise((resolve) => setTimeout(resolve, 2200));
  expect(told()).toBe(2);
  expect(elsewhere.receivedEvents("data.changed").filter(({ resource }) => resource === "notices")).toEqual(
    [],
  );
  window.close();
  elsewhere.close();
}, 10_000);

test("sends events only for changes that are saved", async () => {
  const window = await server.connectWindow(bina.accessToken);
  const { store, live } = server.context;
  const sendNotification = (title: string) =>
    live.sendNotification([bina.user.id], {
      kind: "task.assigned",
      title,
      body: "",
      target: { kind: "home" },
    });
  const rollBack = () =>
    store.runInTransaction(() => {
      sendNotification("Undone");
      throw new Error("The disk is full.");
    });
  expect(rollBack).toThrow();
  store.runInTransaction(() => {
    expect(rollBack).toThrow();
    store.runInTransaction(() => sendNotification("Saved"));
  });
  await expect
    .poll(() => window.receivedEvents("notify").map(({ notification }) => notification.title))
    .toEqual(["Saved"]);
  window.close();
});

test("windows reload their data when their user may see other records than before", async () => {
  const window = await server.connectWindow(bina.accessToken);
  const countEvents = (name: string) =>
    window.receivedEvents("data.changed").filter(({ resource }) => resource === name).length;
  // Payments belong to clients.
  const countReloads = () => ["payments", SIGHT].map(countEvents);
  const value = { clientAccessRestriction: "assigned" };
  await asha.call("settings.set", { key: "access_controls", scope: "tenant", value });
  await expect.poll(countReloads).toEqual([1, 1]);
  await asha.call("roles.create", { name: "Auditor", grants: [] });
  await expect.poll(countReloads).toEqual([2, 2]);
  const { id: clientId } = await asha.client("Silk House");
  await asha.call("clientAssignees.add", { clientId, userId: bina.user.id, role: "Assignee" });
  await expect.poll(countReloads).toEqual([3, 3]);
  window.close();
});

test("sends one event per resource, and none to clients' services when only the note of a service changes", async () => {
  const firm = await server.openFirm("Menon & Co.", "kavita@menon.example");
  const { id: clientId } = await firm.client("Silk House");
  const service = { name: "GSTR-3B", category: "GST", frequency: "Monthly" } as const;
  const { id } = await firm.call("services.create", service);
  const window = await server.connectWindow(firm.accessToken);
  const waitForLastEvents = () => new Promise((resolve) => setTimeout(resolve, 2200));
  let before = 0;
  const listResources = () => window.receivedEvents("data.changed").map(({ resource }) => resource);
  const listNewResources = () => listResources().slice(before);
  await waitForLastEvents();
  before = listResources().length;
  await firm.call("services.update", { id, note: "New rates." });
  await expect.poll(listNewResources).toContain("services");
  expect(listNewResources()).not.toContain("client-service-enrollments");
  await firm.call("services.update", { id, fee: 2500 });
  await expect.poll(listNewResources).toContain("client-service-enrollments");

  await waitForLastEvents();
  before = listResources().length;
  await firm.call("clientAssignees.add", { clientId, userId: firm.user.id, role: "Assignee" });
  await waitForLastEvents();
  expect(listNewResources()).toEqual(expect.arrayContaining(["clients", "client-assignees"]));
  expect(new Set(listNewResources()).size).toBe(listNewResources().length);
  window.close();
}, 20_000);

test("sends an event when a new day begins", async () => {
  const window = await server.connectWindow(asha.accessToken);
  const listDayEvents = () =>
    window.receivedEvents("data.changed").filter(({ resource }) => resource === "day");
  const setTime = (instant: string) => {
    server.advanceClock((Date.parse(instant) - Date.parse(server.context.clock.now())) / 1000);
    vi.advanceTimersByTime(60_000);
  };
  // 23:58 and 00:01 in India.
  setTime("2027-01-05T18:28:00Z");
  setTime("2027-01-05T18:31:00Z");
  await expect.poll(listDayEvents).toHaveLength(1);
  window.close();
});

test("disconnects windows whose session has expired", async () => {
  const { id: userId, tenantId: firmId } = bina.user;
  const connect = (trusted: boolean) =>
    server.connectWindow(
      startSession(server.context, { userId, firmId, deviceId: DEVICE_ID, trusted }).accessToken,
    );
  const [borrowed, trusted] = [await connect(false), await connect(true)];
  server.advanceClock(13 * 3600);
  vi.advanceTimersByTime(60_000);
  await expect.poll(borrowed.disconnectReason).toBe("io server disconnect");
  expect(trusted.disconnectReason()).toBeUndefined();
  trusted.close();
});
