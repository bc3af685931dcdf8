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

const invalidCursor = Buffer.from('[{}, "Silk House"]').toString("base64url");

test("explains what was wrong with any invalid request", async () => {
  const cases = [
    ["GET", "/v1/nothing", "", 404, "The server doesn't know this address."],
    ["GET", "/v1/%ff", "", 400, "The server couldn't read the request."],
    ["GET", `/v1/clients?cursor=${invalidCursor}`, "", 400, "The rest of this list can't be loaded."],
    ["POST", "/v1/clients", '{"businessName"', 400, "The server couldn't read the request."],
    ["POST", "/v1/todos", `{"assigneeIds":[${"{},".repeat(300_000)}{}]}`, 400, "too large to send at once"],
    // The server answers before it has received the whole body.
    [
      "POST",
      "/v1/clients",
      "x".repeat(30 * MB),
      400,
      "This is too large to send at once. Split it into smaller parts.",
    ],
  ] as const;
  for (const [method, path, body, status, sentence] of cases) {
    const sent = request(server.address + path, {
      method,
      headers: { ...headers, authorization: `Bearer ${accessToken}`, "content-length": body.length },
    });
    sent.end(body);
    const closed = once(sent, "close");
    const [response] = (await once(sent, "response")) as [IncomingMessage];
    const message = expect.stringContaining(sentence);
    expect(await json(response)).toMatchObject({ ok: false, error: { message } });
    expect(response.statusCode).toBe(status);
    await closed;
  }
});

test("refuses requests without sign-in before it receives a large body", async () => {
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

test("runs four uploads per user, and further ones wait until one has ended", async () => {
  const nina = await server.openFirm("Sharma & Co.", "nina@sharma.example");
  const { id: clientId } = await nina.client("Silk House");
  const file = { clientId, fileName: "Deed.txt", mimeType: "text/plain", base64Data: btoa("Signed") };
  const startUpload = () => {
    const sent = request(`${server.address}/v1/client-documents`, {
      method: "POST",
      headers: { ...headers, authorization: `Bearer ${nina.accessToken}`, "content-length": 1000 },
    });
    sent.on("error", () => {}).write("{");
    return sent;
  };
  const runningUploads = Array.from({ length: 4 }, startUpload);
  await setTimeout(100);
  const [canceledUpload, waitingUpload] = [startUpload(), nina.call("clientDocuments.upload", file)];
  const chetan = await server.hire(nina.user, "Admin", "Chetan Das");
  await chetan.call("clientDocuments.upload", file);
  await nina.call("clients.get", { id: clientId });
  expect(await Promise.race([waitingUpload, setTimeout(200, "waits")])).toBe("waits");
  canceledUpload.destroy();
  runningUploads[0].destroy();
  await waitingUpload;
  for (const sent of runningUploads) sent.destroy();
});

test("answers other users between the imports of one user, and doesn't start waiting requests when the server closes", async () => {
  const nina = await server.openFirm("Iyer & Co.", "nina@iyer.example");
  const client = { businessName: "Silk House", legalName: "Silk House", businessEntity: "Trust" };
  const rows = Array(200).fill(client);
  const startRequest = (token: string, path: string, input: object) => {
    const body = JSON.stringify(input);
    const sent = request(server.address + path, {
      method: "POST",
      headers: { ...headers, authorization: `Bearer ${token}`, "content-length": body.length },
    });
    sent.on("error", () => {}).write(body[0]);
    return { sent, end: () => sent.end(body.slice(1)) };
  };
  const imports = Array.from({ length: 16 }, () =>
    startRequest(nina.accessToken, "/v1/clients/import", { rows }),
  );
  const other = startRequest(accessToken, "/v1/todos", { title: "Call Meera" });
  await setTimeout(200);
  // All requests arrive at the same time, the other user's last.
  for (const { end } of [...imports, other]) end();
  await once(other.sent, "response");
  const { store, clock } = server.context;
  const imported = store.firm(nina.user.tenantId!, { id: null, now: clock.now }).list("clients").length;
  expect(imported / rows.length).toBeLessThan(imports.length / 2);
  const consoleError = vi.spyOn(console, "error");
  await server.restart(() => expect(fetch(server.address)).rejects.toThrow());
  expect(consoleError).not.toHaveBeenCalled();
});

test("refuses a request if the user is deactivated while sending it", async () => {
  const bina = await server.hire(user, "Admin", "Bina Shah");
  const body = JSON.stringify({ businessName: "Late", legalName: "Late", businessEntity: "Trust" });
  const sent = request(`${server.address}/v1/clients`, {
    method: "POST",
    headers: { ...headers, authorization: `Bearer ${bina.accessToken}`, "content-length": body.length },
  });
  sent.write(body.slice(0, 9));
  // By then the server has authorized the request.
  await setTimeout(100);
  await call("team.deactivate", { id: bina.user.id });
  sent.end(body.slice(9));
  const [response] = (await once(sent, "response")) as [IncomingMessage];
  expect(response.statusCode).toBe(401);
  expect((await call("clients.list", {})).items).toEqual([]);
});

test("reports a full disk if a change couldn't be saved, but not if it was saved", async () => {
  const bina = await server.hire(user, "Employee", "Chetan Das");
  const { id: conversationId } = await call("chat.getOrCreateDirectConversation", { userId: bina.user.id });
  vi.spyOn(console, "error").mockImplementation(() => {});
  server.context.store.onChange = () => {
    throw new Error("database or disk is full");
  };
  await call("settings.set", { key: "theme", scope: "user", value: "dark" });
  server.context.store.prepare("PRAGMA max_page_count = 1").get();
  const long = "x".repeat(MB);
  const file = { fileName: "a.jpg", mimeType: "image/jpeg", base64Data: long, kind: "image" as const };
  const diskFullMessage = "the disk of Kavlo's server is full";
  await expect(call("chat.uploadAttachment", { conversationId, ...file })).rejects.toThrow(diskFullMessage);
  await expect(call("settings.set", { key: "theme", scope: "user", value: long })).rejects.toThrow(
    diskFullMessage,
  );
});
