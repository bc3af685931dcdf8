import { handlers } from "@server/handlers";
import { startTestServer } from "@server/testing";
import { expect, test, vi } from "vitest";
import type { Handler } from "./defineHandlers";
import { createHttpServer } from "./httpServer";

const server = await startTestServer();
const { call, user, accessToken } = await server.openFirm("Rao & Co.", "asha@rao.example");
const bina = await server.hire(user, "Employee", "Bina Shah");
const chetan = await server.hire(user, "Employee", "Chetan Das");
const add = (businessName: string) =>
  call("clients.create", { businessName, legalName: businessName, businessEntity: "Individual" });
await add("Silk House");

const read = vi.spyOn(server.context.store, "read");
/** How often clients are read from the database while `run` is running. */
async function countReadsDuring(run: () => Promise<unknown>): Promise<number> {
  read.mockClear();
  await run();
  return read.mock.calls.filter(([table]) => table === "clients").length;
}
const listClientNames = async (member: { call: typeof call }) =>
  (await member.call("clients.list", {})).items.map(({ businessName }) => businessName);

test("users who may see the same share one answer until it changes, even for requests at the same time", async () => {
  const readAsEveryone = () => Promise.all([{ call }, bina, chetan].map(listClientNames));
  expect(await countReadsDuring(readAsEveryone)).toBe(1);
  await add("Asha Traders");
  expect(await countReadsDuring(readAsEveryone)).toBe(1);
  expect(await listClientNames(bina)).toEqual(["Asha Traders", "Silk House"]);
});

test("users with different access don't share answers", async () => {
  const value = { clientAccessRestriction: "assigned" };
  await call("settings.set", { key: "access_controls", scope: "tenant", value });
  const [{ id: clientId }] = (await call("clients.list", {})).items;
  await call("clientAssignees.add", { clientId, userId: bina.user.id, role: "Assignee" });
  const all = ["Asha Traders", "Silk House"];
  expect([
    await listClientNames({ call }),
    await listClientNames(bina),
    await listClientNames(chetan),
  ]).toEqual([all, ["Asha Traders"], []]);

  await bina.call("settings.set", { key: "theme", scope: "user", value: "dark" });
  expect(await bina.call("settings.list", {})).toHaveProperty("theme", "dark");
  expect(await chetan.call("settings.list", {})).not.toHaveProperty("theme");
});

test("doesn't cache answers whose changes it couldn't notice", async () => {
  const run = vi.fn((request: object, { q }: { q: string }) => typeof request[q as never]);
  const http = createHttpServer(server.context, {
    ...handlers,
    "clients.list": { right: "anyStaff", run } as Handler,
  });
  const headers = { authorization: `Bearer ${accessToken}` };
  const cacheableProperties = ["settings", "clock", "vault", "sendServerMail"];
  for (const name of Object.keys(server.context)) {
    run.mockClear();
    for (const _ of "12") {
      const { statusCode } = await http.inject({ url: `/v1/clients?q=${name}`, headers });
      expect(statusCode).toBe(200);
    }
    expect([name, run.mock.calls.length]).toEqual([name, cacheableProperties.includes(name) ? 1 : 2]);
  }
});
