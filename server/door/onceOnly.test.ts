import { randomUUID } from "node:crypto";
import { areas } from "@server/areas";
import { PartlyRefused } from "@server/mail/failures";
import { startTestServer } from "@server/testing";
import { expect, test, vi } from "vitest";
import { type Input, type OperationId, operationRegistry } from "@/contract/registry";
import { KEY_HEADER } from "@/contract/repeats";
import type { RpcResult } from "@/contract/rpc";
import type { Answer } from "./answers";
import { buildHttp } from "./http";

const server = await startTestServer();
const { call, user, accessToken, client } = await server.openFirm("Rao & Co.", "asha@rao.example");
const bina = await server.hire(user, "Admin", "Bina Shah");

/** Sends a change under a key. Answers the new record, or why there is none. */
async function send<Id extends OperationId>(
  key: string,
  op: Id,
  payload: Input<Id>,
  { token = accessToken, http = server.http } = {},
) {
  const { method, path } = operationRegistry.get(op)!;
  const headers = { authorization: `Bearer ${token}`, [KEY_HEADER]: key };
  const response = await http.inject({ method, url: path, headers, payload: payload as object });
  const result = response.json<RpcResult<{ id: string }>>();
  return result.ok ? result.data : result.error.message;
}
const titles = async (from = call) => (await from("todos.list", {})).items.map(({ title }) => title);

test("what was refused can be sent again under its key", async () => {
  const { id } = await client("Silk House", { clientCode: "SILK" });
  const key = randomUUID();
  const names = { businessName: "Silk", legalName: "Silk", businessEntity: "Trust", clientCode: "SILK" };
  expect(await send(key, "clients.create", names)).toContain("already has the");
  await call("clients.update", { id, clientCode: "HOUSE" });
  expect(await send(key, "clients.create", names)).toHaveProperty("clientCode", "SILK");
});

test("a mail goes out once, also while the first try runs and after the server was stopped in the middle", async () => {
  const ends: ((sent: object) => void)[] = [];
  const run = vi.fn(() => new Promise<object>((resolve) => ends.push(resolve)));
  const start = () =>
    buildHttp(server.desk, {
      ...areas,
      "taskDocumentRequests.sendEmail": { right: "member", run } as Answer,
    });
  const http = start();
  const mail = { taskId: randomUUID(), to: ["vikram@silk.example"], subject: "Documents", body: "Hello" };
  const press = (key: string, by = http) => send(key, "taskDocumentRequests.sendEmail", mail, { http: by });

  const key = randomUUID();
  const pressed = [press(key), press(key)];
  await vi.waitFor(() => expect(run).toHaveBeenCalled());
  ends[0]({ sent: true });
  expect(await Promise.all(pressed)).toEqual([{ sent: true }, { sent: true }]);
  expect(run).toHaveBeenCalledTimes(1);

  const other = randomUUID();
  press(other);
  await vi.waitFor(() => expect(run).toHaveBeenCalledTimes(2));
  expect(await press(other, start())).toContain("can't tell whether it was done");
  expect(run).toHaveBeenCalledTimes(2);
});

test("a mail that some have isn't sent to them again when the answer got lost", async () => {
  const run = vi.fn().mockRejectedValue(new PartlyRefused(["gone@silk.example"], false));
  const answer = { right: "member", run } as Answer;
  const http = buildHttp(server.desk, { ...areas, "taskDocumentRequests.sendEmail": answer });
  const to = ["vikram@silk.example", "gone@silk.example"];
  const mail = { taskId: randomUUID(), to, subject: "Documents", body: "Hello" };
  const key = randomUUID();
  for (const _ of [1, 2]) {
    expect(await send(key, "taskDocumentRequests.sendEmail", mail, { http })).toContain(
      "The others have this",
    );
  }
  expect(run).toHaveBeenCalledTimes(1);
});

test("no key takes back that a wrong code was tried", async () => {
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

test("no key keeps a password that was shown", async () => {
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
  const firm = server.desk.store.firm(user.tenantId!, { id: null, now: server.desk.clock.now });
  expect(JSON.stringify(firm.list("answeredRequests"))).not.toContain("Kesar");
});

test("what is sent again under its key is made once, for a day, and anything else isn't made at all", async () => {
  const key = randomUUID();
  const add = (title: string, token?: string) => send(key, "todos.create", { title }, { token });
  const [first, ...repeated] = await Promise.all([add("Call"), add("Call"), add("Call")]);
  expect(first).toHaveProperty("title", "Call");
  expect(repeated).toEqual([first, first]);
  expect(await add("Call him")).toContain("Your first try did get through");
  expect(await titles()).toEqual(["Call"]);

  // Somebody else's key is another one.
  await add("Call", bina.accessToken);
  expect(await titles(bina.call)).toEqual(["Call"]);

  server.wait(25 * 60 * 60);
  const later = await server.signIn("asha@rao.example");
  await add("Call him", later.accessToken);
  expect((await titles(server.as(later.accessToken))).sort()).toEqual(["Call", "Call him"]);
  const firm = server.desk.store.firm(user.tenantId!, { id: null, now: server.desk.clock.now });
  expect(firm.list("answeredRequests")).toHaveLength(1);
});
