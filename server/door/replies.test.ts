import { startTestServer } from "@server/testing";
import { expect, test, vi } from "vitest";

const server = await startTestServer();
const { call, user } = await server.openFirm("Rao & Co.", "asha@rao.example");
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
