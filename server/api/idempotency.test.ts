import { randomUUID } from "node:crypto";
import { handlers } from "@server/handlers";
import { PartialDeliveryError } from "@server/mail/mailErrors";
import { startTestServer } from "@server/testing";
import { expect, test, vi } from "vitest";
import { IDEMPOTENCY_KEY_HEADER } from "@/contract/idempotency";
import { type Input, type OperationId, operationRegistry } from "@/contract/registry";
import type { RpcResult } from "@/contract/rpc";
import type { Handler } from "./defineHandlers";
import { createHttpServer } from "./httpServer";

const server = await startTestServer();
const { call, user, accessToken, client } = await server.openFirm("Rao & Co.", "asha@rao.example");
const bina = await server.hire(user, "Admin", "Bina Shah");

/** Sends a change with an idempotency key. Returns the new record or the error message. */
async function send<Id extends OperationId>(
  key: string,
  op: Id,
  payload: Input<Id>,
  { token = accessToken, http = server.http } = {},
) {
  const { method, path } = operationRegistry.get(op)!;
  const headers = { authorization: `Bearer ${token}`, [IDEMPOTENCY_KEY_HEADER]: key };
  const response = await http.inject({ method, url: path, headers, payload: payload as object });
  const result = response.json<RpcResult<{ id: string }>>();
  return result.ok ? result.data : result.error.message;
}
const listTitles = async (from = call) => (await from("todos.list", {})).items.map(({ title }) => title);

test("a refused change can be sent again with the same key", async () => {
  const { id } = await client("Silk House", { clientCode: "SILK" });
  const key = randomUUID();
  const names = { businessName: "Silk", legalName: "Silk", businessEntity: "Trust", clientCode: "SILK" };
  expect(await send(key, "clients.create", names)).toContain("already has the");
  await call("clients.update", { id, clientCode: "HOUSE" });
  expect(await send(key, "clients.create", names)).toHaveProperty("clientCode", "SILK");
});

test("sends a mail only once, even if the request is repeated while the first one is running, or after the server was interrupted", async () => {
  const resolveFunctions: ((sent: object) => void)[] = [];
  const run = vi.fn(() => new Promise<object>((resolve) => resolveFunctions.push(resolve)));
  const start = () =>
    createHttpServer(server.context, {
      ...handlers,
      "taskDocumentRequests.sendEmail": { right: "anyStaff", run } as Handler,
    });
  const http = start();
  const mail = { taskId: randomUUID(), to: ["vikram@silk.example"], subject: "Documents", body: "Hello" };
  const sendMail = (key: string, by = http) =>
    send(key, "taskDocumentRequests.sendEmail", mail, { http: by });

  const key = randomUUID();
  const sentTwice = [sendMail(key), sendMail(key)];
  await vi.waitFor(() => expect(run).toHaveBeenCalled());
  resolveFunctions[0]({ sent: true });
  expect(await Promise.all(sentTwice)).toEqual([{ sent: true }, { sent: true }]);
  expect(run).toHaveBeenCalledTimes(1);

  const other = randomUUID();
  sendMail(other);
  await vi.waitFor(() => expect(run).toHaveBeenCalledTimes(2));
  expect(await sendMail(other, start())).toContain("may or may not have been done");
  expect(run).toHaveBeenCalledTimes(2);
});

test("doesn't repeat a mail that some recipients already have", async () => {
  const run = vi.fn().mockRejectedValue(new PartialDeliveryError(["gone@silk.example"], false));
  const answer = { right: "anyStaff", run } as Handler;
  const http = createHttpServer(server.context, { ...handlers, "taskDocumentRequests.sendEmail": answer });
  const to = ["vikram@silk.example", "gone@silk.example"];
  const mail = { taskId: randomUUID(), to, subject: "Documents", body: "Hello" };
  const key = randomUUID();
  for (const _ of [1, 2]) {
    expect(await send(key, "taskDocumentRequests.sendEmail", mail, { http })).toContain(
      "All other recipients have this",
    );
  }
  expect(run).toHaveBeenCalledTimes(1);
});

test("wrong sign-in codes count even if they are sent with a key", async () => {
  const { challengeId } = await call("vault.stepUpRequest", {});
  const code = server.lastCode();
  const wrong = code === "000000" ? "111111" : "000000";
  const tries = [wrong, wrong, wrong, wrong, wrong, code];
  const answers = [];
  for (const tried of tries) {
    answers.push(await send(randomUUID(), "vault.stepUpVerify", { challengeId, code: tried }));
  }
  expect(answers.at(-1)).toContain("no longer works");
});

test("doesn't store revealed passwords with the answer", async () => {
  const { id: clientId } = await client("Oak House");
  const { id: masterId } = await call("passwordMasters.create", { name: "Portal" });
  const { id } = await call("clientPasswords.create", {
    clientId,
    masterId,
    username: "oak",
    password: "Kesar",
  });
  expect(await send(randomUUID(), "clientPasswords.revealPassword", { id })).toHaveProperty(
    "password",
    "Kesar",
  );
  const firm = server.context.store.firm(user.tenantId!, { id: null, now: server.context.clock.now });
  expect(JSON.stringify(firm.list("answeredRequests"))).not.toContain("Kesar");
});

test("makes a repeated change only once within a day, and refuses another change with the same key", async () => {
  const key = randomUUID();
  const add = (title: string, token?: string) => send(key, "todos.create", { title }, { token });
  const [first, ...repeated] = await Promise.all([add("Call"), add("Call"), add("Call")]);
  expect(first).toHaveProperty("title", "Call");
  expect(repeated).toEqual([first, first]);
  expect(await add("Call him")).toContain("Your first attempt was successful");
  expect(await listTitles()).toEqual(["Call"]);

  // The same key of another user is a different one.
  await add("Call", bina.accessToken);
  expect(await listTitles(bina.call)).toEqual(["Call"]);

  server.advanceClock(25 * 60 * 60);
  const later = await server.signIn("asha@rao.example");
  await add("Call him", later.accessToken);
  expect((await listTitles(server.callAs(later.accessToken))).sort()).toEqual(["Call", "Call him"]);
  const firm = server.context.store.firm(user.tenantId!, { id: null, now: server.context.clock.now });
  expect(firm.list("answeredRequests")).toHaveLength(1);
});
