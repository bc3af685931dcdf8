import { once } from "node:events";
import { type IncomingMessage, request } from "node:http";
import { json } from "node:stream/consumers";
import { setTimeout } from "node:timers/promises";
import { startTestServer } from "@server/testing";
import { expect, test, vi } from "vitest";

const server = await startTestServer();
const { accessToken, user, call } = await server.openFirm("Rao & Co.", "asha@rao.example");
const MB = 1024 * 1024;
const headers = { "content-type": "application/json" };

const crafted = Buffer.from('[{}, "Silk House"]').toString("base64url");

test("whatever a client sends, it can read what was wrong", async () => {
  const cases = [
    ["GET", "/v1/nothing", "", 404, "The server doesn't know this address."],
    ["GET", "/v1/%ff", "", 400, "The server couldn't read the request."],
    ["GET", `/v1/clients?cursor=${crafted}`, "", 400, "This list can't be continued."],
    ["POST", "/v1/clients", '{"businessName"', 400, "The server couldn't read the request."],
    ["POST", "/v1/todos", `{"assigneeIds":[${"{},".repeat(300_000)}{}]}`, 400, "more than the server takes"],
    // Most of it is still on its way when the answer comes.
    ["POST", "/v1/clients", "x".repeat(30 * MB), 400, "This is more than the server takes at once."],
  ] as const;
  for (const [method, path, body, status, sentence] of cases) {
    const sent = request(server.address + path, {
      method,
      headers: { ...headers, authorization: `Bearer ${accessToken}`, "content-length": body.length },
    });
    sent.end(body);
    const isOver = once(sent, "close");
    const [response] = (await once(sent, "response")) as [IncomingMessage];
    const message = expect.stringContaining(sentence);
    expect(await json(response)).toMatchObject({ ok: false, error: { message } });
    expect(response.statusCode).toBe(status);
    await isOver;
  }
});

test("a stranger is sent away before he has sent anything large", async () => {
  for (const [path, status] of [
    ["/v1/clients", 401],
    ["/v1/auth/otp/request", 400],
  ] as const) {
    const sent = request(server.address + path, {
      method: "POST",
      headers: { ...headers, "content-length": 39 * MB },
    });
    sent.write("{");
    const [response] = (await once(sent, "response")) as [IncomingMessage];
    expect(response.statusCode).toBe(status);
    sent.on("error", () => {}).destroy();
  }
});

test("a person has four uploads under way, and the next ones wait until one is over", async () => {
  const nina = await server.openFirm("Sharma & Co.", "nina@sharma.example");
  const { id: clientId } = await nina.client("Silk House");
  const file = { clientId, fileName: "Deed.txt", mimeType: "text/plain", base64Data: btoa("Signed") };
  const begin = () => {
    const sent = request(`${server.address}/v1/client-documents`, {
      method: "POST",
      headers: { ...headers, authorization: `Bearer ${nina.accessToken}`, "content-length": 1000 },
    });
    sent.on("error", () => {}).write("{");
    return sent;
  };
  const slow = Array.from({ length: 4 }, begin);
  await setTimeout(100);
  const [given, waiting] = [begin(), nina.call("clientDocuments.upload", file)];
  const chetan = await server.hire(nina.user, "Admin", "Chetan Das");
  await chetan.call("clientDocuments.upload", file);
  await nina.call("clients.get", { id: clientId });
  expect(await Promise.race([waiting, setTimeout(200, "waits")])).toBe("waits");
  given.destroy();
  slow[0].destroy();
  await waiting;
  for (const sent of slow) sent.destroy();
});

test("others are answered between one person's imports, and what waits when the server closes isn't begun", async () => {
  const nina = await server.openFirm("Iyer & Co.", "nina@iyer.example");
  const client = { businessName: "Silk House", legalName: "Silk House", businessEntity: "Trust" };
  const rows = Array(200).fill(client);
  const begin = (token: string, path: string, input: object) => {
    const body = JSON.stringify(input);
    const sent = request(server.address + path, {
      method: "POST",
      headers: { ...headers, authorization: `Bearer ${token}`, "content-length": body.length },
    });
    sent.on("error", () => {}).write(body[0]);
    return { sent, end: () => sent.end(body.slice(1)) };
  };
  const imports = Array.from({ length: 16 }, () => begin(nina.accessToken, "/v1/clients/import", { rows }));
  const other = begin(accessToken, "/v1/todos", { title: "Call Meera" });
  await setTimeout(200);
  // All arrive at the same moment, the other one last.
  for (const { end } of [...imports, other]) end();
  await once(other.sent, "response");
  const { store, clock } = server.desk;
  const imported = store.firm(nina.user.tenantId!, { id: null, now: clock.now }).list("clients").length;
  expect(imported / rows.length).toBeLessThan(imports.length / 2);
  const fault = vi.spyOn(console, "error");
  await server.restart(() => expect(fetch(server.address)).rejects.toThrow());
  expect(fault).not.toHaveBeenCalled();
});

test("whoever is deactivated while he still sends gets nothing done", async () => {
  const bina = await server.hire(user, "Admin", "Bina Shah");
  const body = JSON.stringify({ businessName: "Late", legalName: "Late", businessEntity: "Trust" });
  const sent = request(`${server.address}/v1/clients`, {
    method: "POST",
    headers: { ...headers, authorization: `Bearer ${bina.accessToken}`, "content-length": body.length },
  });
  sent.write(body.slice(0, 9));
  // Time for the server to let him in.
  await setTimeout(100);
  await call("team.deactivate", { id: bina.user.id });
  sent.end(body.slice(9));
  const [response] = (await once(sent, "response")) as [IncomingMessage];
  expect(response.statusCode).toBe(401);
  expect((await call("clients.list", {})).items).toEqual([]);
});

test("a full disk is named as the cause, whatever had to be written, but not once that is saved", async () => {
  const bina = await server.hire(user, "Employee", "Chetan Das");
  const { id: conversationId } = await call("chat.getOrCreateDirectConversation", { userId: bina.user.id });
  vi.spyOn(console, "error").mockImplementation(() => {});
  server.desk.store.onChange = () => {
    throw new Error("database or disk is full");
  };
  await call("settings.set", { key: "theme", scope: "user", value: "dark" });
  server.desk.store.sql("PRAGMA max_page_count = 1").get();
  const long = "x".repeat(MB);
  const file = { fileName: "a.jpg", mimeType: "image/jpeg", base64Data: long, kind: "image" as const };
  const full = "the disk of Kavlo's server is full";
  await expect(call("chat.uploadAttachment", { conversationId, ...file })).rejects.toThrow(full);
  await expect(call("settings.set", { key: "theme", scope: "user", value: long })).rejects.toThrow(full);
});
