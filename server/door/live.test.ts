import { once } from "node:events";
import { connect } from "node:net";
import { DEVICE, startTestServer } from "@server/testing";
import { io } from "socket.io-client";
import { expect, test, vi } from "vitest";
import { SIGHT } from "@/contract/choices/liveResources";
import { startSession } from "./sessions";

vi.useFakeTimers({ toFake: ["setInterval", "clearInterval"] });
const server = await startTestServer();
const asha = await server.openFirm("Rao & Co.", "asha@rao.example");
const bina = await server.hire(asha.user, "Employee", "Bina Shah");

test("colleagues see each other come and go", async () => {
  const window = await server.listen(asha.accessToken);
  expect(window.heard("session.ready")).toEqual([{ type: "session.ready", onlineUserIds: [asha.user.id] }]);
  const binas = [await server.listen(bina.accessToken), await server.listen(bina.accessToken)];
  expect(binas[0].heard("session.ready")[0].onlineUserIds.sort()).toEqual(
    [asha.user.id, bina.user.id].sort(),
  );
  const presence = () =>
    window.heard("presence.update").flatMap(({ userId, online }) => (userId === bina.user.id ? online : []));
  binas[0].close();
  await expect.poll(() => server.desk.live.isOnline(bina.user.id)).toBe(true);
  expect(presence()).toEqual([true]);
  binas[1].close();
  await expect.poll(presence).toEqual([true, false]);
  window.close();
});

test("only who is signed in stays connected, whatever the state of the firm", async () => {
  const waiting = await server.register("Das & Co.", "chetan@das.example");
  const window = await server.listen(waiting.accessToken);
  expect(window.heard("session.ready")).toHaveLength(1);

  for (const token of [undefined, "spent"]) {
    const stranger = await server.listen(token);
    expect(stranger.endedBy()).toBe("io server disconnect");
    expect(stranger.heard("session.ready")).toEqual([]);
  }

  const elsewhere = io(server.address, { transports: ["websocket"], reconnection: false });
  await new Promise((resolve) => elsewhere.once("connect_error", resolve));
  elsewhere.close();

  await server.as()("auth.logout", { refreshToken: waiting.refreshToken });
  await expect.poll(window.endedBy).toBe("io server disconnect");

  const binas = await server.listen(bina.accessToken);
  const records = server.desk.store.firm(asha.user.tenantId!, { id: null, now: server.desk.clock.now });
  records.write("staff", { ...records.get("staff", bina.user.id)!, status: "disabled" });
  await expect.poll(binas.endedBy).toBe("io server disconnect");
  records.write("staff", { ...records.get("staff", bina.user.id)!, status: "active" });
});

test("a server that stops waits for nobody, and its windows know that it will be back", async () => {
  const window = await server.listen(asha.accessToken);
  // A machine that fell asleep while it connected.
  const sleeper = connect(Number(new URL(server.address).port), "127.0.0.1");
  sleeper.write(
    "GET /socket.io/?EIO=4&transport=websocket HTTP/1.1\r\nHost: kavlo\r\nConnection: Upgrade\r\n" +
      "Upgrade: websocket\r\nSec-WebSocket-Version: 13\r\nSec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\n\r\n",
  );
  await once(sleeper, "data");
  sleeper.pause();
  await server.restart(() => expect.poll(window.endedBy).toBe("transport close"));
  window.close();
  sleeper.destroy();
});

test("a change is told to its firm at once, and many soon after as one more", async () => {
  const other = await server.openFirm("Iyer & Co.", "ravi@iyer.example");
  const window = await server.listen(asha.accessToken);
  const elsewhere = await server.listen(other.accessToken);
  const told = () => window.heard("data.changed").filter(({ resource }) => resource === "notices").length;
  for (const title of ["One", "Two", "Three"]) {
    await asha.call("notices.create", { title, body: "Read.", expiresOn: "2027-01-05" });
    await expect.poll(told).toBe(1);
  }
  await expect.poll(told).toBe(2);
  await new Promise((resolve) => setTimeout(resolve, 2200));
  expect(told()).toBe(2);
  expect(elsewhere.heard("data.changed").filter(({ resource }) => resource === "notices")).toEqual([]);
  window.close();
  elsewhere.close();
}, 10_000);

test("nobody hears of what is undone, and of the rest once it is saved", async () => {
  const window = await server.listen(bina.accessToken);
  const { store, live } = server.desk;
  const tell = (title: string) =>
    live.notify([bina.user.id], { kind: "task.assigned", title, body: "", target: { kind: "home" } });
  const refused = () =>
    store.together(() => {
      tell("Undone");
      throw new Error("The disk is full.");
    });
  expect(refused).toThrow();
  store.together(() => {
    expect(refused).toThrow();
    store.together(() => tell("Saved"));
  });
  await expect
    .poll(() => window.heard("notify").map(({ notification }) => notification.title))
    .toEqual(["Saved"]);
  window.close();
});

test("whoever may see other records from now on is told to load them anew", async () => {
  const window = await server.listen(bina.accessToken);
  const heard = (name: string) =>
    window.heard("data.changed").filter(({ resource }) => resource === name).length;
  // Receipts lie under clients.
  const told = () => ["payments", SIGHT].map(heard);
  const value = { clientAccessRestriction: "assigned" };
  await asha.call("settings.set", { key: "access_controls", scope: "tenant", value });
  await expect.poll(told).toEqual([1, 1]);
  await asha.call("roles.create", { name: "Auditor", grants: [] });
  await expect.poll(told).toEqual([2, 2]);
  const { id: clientId } = await asha.client("Silk House");
  await asha.call("clientAssignees.add", { clientId, userId: bina.user.id, role: "Assignee" });
  await expect.poll(told).toEqual([3, 3]);
  window.close();
});

test("a change is told once, whatever else follows from it, and a service's note to no client's services", async () => {
  const firm = await server.openFirm("Menon & Co.", "kavita@menon.example");
  const { id: clientId } = await firm.client("Silk House");
  const service = { name: "GSTR-3B", category: "GST", frequency: "Monthly" } as const;
  const { id } = await firm.call("services.create", service);
  const window = await server.listen(firm.accessToken);
  const quiet = () => new Promise((resolve) => setTimeout(resolve, 2200));
  let before = 0;
  const heard = () => window.heard("data.changed").map(({ resource }) => resource);
  const told = () => heard().slice(before);
  await quiet();
  before = heard().length;
  await firm.call("services.update", { id, note: "New rates." });
  await expect.poll(told).toContain("services");
  expect(told()).not.toContain("client-service-enrollments");
  await firm.call("services.update", { id, fee: 2500 });
  await expect.poll(told).toContain("client-service-enrollments");

  await quiet();
  before = heard().length;
  await firm.call("clientAssignees.add", { clientId, userId: firm.user.id, role: "Assignee" });
  await quiet();
  expect(told()).toEqual(expect.arrayContaining(["clients", "client-assignees"]));
  expect(new Set(told()).size).toBe(told().length);
  window.close();
}, 20_000);

test("a window that stays open overnight hears that a new day has begun", async () => {
  const window = await server.listen(asha.accessToken);
  const heard = () => window.heard("data.changed").filter(({ resource }) => resource === "day");
  const goTo = (instant: string) => {
    server.wait((Date.parse(instant) - Date.parse(server.desk.clock.now())) / 1000);
    vi.advanceTimersByTime(60_000);
  };
  // 23:58 and 00:01 in India.
  goTo("2027-01-05T18:28:00Z");
  goTo("2027-01-05T18:31:00Z");
  await expect.poll(heard).toHaveLength(1);
  window.close();
});

test("a window that nobody uses is disconnected when its session runs out", async () => {
  const { id: userId, tenantId: firmId } = bina.user;
  const connect = (trusted: boolean) =>
    server.listen(startSession(server.desk, { userId, firmId, deviceId: DEVICE, trusted }).accessToken);
  const [borrowed, trusted] = [await connect(false), await connect(true)];
  server.wait(13 * 3600);
  vi.advanceTimersByTime(60_000);
  await expect.poll(borrowed.endedBy).toBe("io server disconnect");
  expect(trusted.endedBy()).toBeUndefined();
  trusted.close();
});
