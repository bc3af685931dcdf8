import { areas } from "@server/areas";
import { startTestServer } from "@server/testing";
import { expect, test, vi } from "vitest";
import type { Answer } from "./answers";
import { buildHttp } from "./http";

const server = await startTestServer();
const { call, user, accessToken } = await server.openFirm("Rao & Co.", "asha@rao.example");
const bina = await server.hire(user, "Employee", "Bina Shah");
const chetan = await server.hire(user, "Employee", "Chetan Das");
const add = (businessName: string) =>
  call("clients.create", { businessName, legalName: businessName, businessEntity: "Individual" });
await add("Silk House");

const read = vi.spyOn(server.desk.store, "read");
/** How often clients were read meanwhile. */
async function readsDuring(run: () => Promise<unknown>): Promise<number> {
  read.mockClear();
  await run();
  return read.mock.calls.filter(([table]) => table === "clients").length;
}
const namesFor = async (member: { call: typeof call }) =>
  (await member.call("clients.list", {})).items.map(({ businessName }) => businessName);

test("who may see the same shares one answer, also when they ask at the same moment, until it changes", async () => {
  const everybody = () => Promise.all([{ call }, bina, chetan].map(namesFor));
  expect(await readsDuring(everybody)).toBe(1);
  await add("Asha Traders");
  expect(await readsDuring(everybody)).toBe(1);
  expect(await namesFor(bina)).toEqual(["Asha Traders", "Silk House"]);
});

test("nobody gets an answer that was made for somebody who sees more, or something else", async () => {
  const value = { clientAccessRestriction: "assigned" };
  await call("settings.set", { key: "access_controls", scope: "tenant", value });
  const [{ id: clientId }] = (await call("clients.list", {})).items;
  await call("clientAssignees.add", { clientId, userId: bina.user.id, role: "Assignee" });
  const all = ["Asha Traders", "Silk House"];
  expect([await namesFor({ call }), await namesFor(bina), await namesFor(chetan)]).toEqual([
    all,
    ["Asha Traders"],
    [],
  ]);

  await bina.call("settings.set", { key: "theme", scope: "user", value: "dark" });
  expect(await bina.call("settings.list", {})).toHaveProperty("theme", "dark");
  expect(await chetan.call("settings.list", {})).not.toHaveProperty("theme");
});

test("no answer is kept that was made from what changes without a word, such as all that lies outside", async () => {
  const run = vi.fn((request: object, { q }: { q: string }) => typeof request[q as never]);
  const http = buildHttp(server.desk, { ...areas, "clients.list": { right: "member", run } as Answer });
  const headers = { authorization: `Bearer ${accessToken}` };
  const steady = ["settings", "clock", "vault", "send"];
  for (const name of Object.keys(server.desk)) {
    run.mockClear();
    for (const _ of "12") {
      const { statusCode } = await http.inject({ url: `/v1/clients?q=${name}`, headers });
      expect(statusCode).toBe(200);
    }
    expect([name, run.mock.calls.length]).toEqual([name, steady.includes(name) ? 1 : 2]);
  }
});
