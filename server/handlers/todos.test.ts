import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";

const server = await startTestServer();
const asha = await server.openFirm("Rao & Co.", "asha@rao.example");
const bina = await server.hire(asha.user, "Employee", "Bina Shah");
const chetan = await server.hire(asha.user, "Manager", "Chetan Das");
type Person = Pick<typeof bina, "call">;
type Filter = "my" | "important" | "recurring_master" | "completed" | "deleted";

const list = async ({ call }: Person, filter: Filter = "my", more = {}) =>
  (await call("todos.list", { filter, ...more })).items;
const titles = async (...asked: Parameters<typeof list>) => (await list(...asked)).map(({ title }) => title);
const logged = async ({ call }: Person) =>
  (await call("auditLog.listActivity", { module: "To-Do" })).items.map(({ summary }) => summary);

test("a to-do is for whoever made it and whom it was given to, and for nobody else", async () => {
  const client = await asha.client("Silk House");
  await asha.call("settings.set", {
    key: "access_controls",
    scope: "tenant",
    value: { clientAccessRestriction: "assigned" },
  });
  const { id } = await asha.call("todos.create", {
    title: "Call about the refund",
    clientId: client.id,
    assigneeIds: [bina.user.id],
  });
  // Bina may not see the client, but what it is called.
  expect(await list(bina)).toMatchObject([
    { clientName: "Silk House", assignees: [{ displayName: "Bina Shah", initials: "BS" }] },
  ]);
  expect(await list(chetan)).toEqual([]);
  for (const change of ["complete", "delete", "restore", "update"] as const) {
    await expect(chetan.call(`todos.${change}`, { id })).rejects.toThrow("not_found");
  }
  await bina.call("todos.update", { id, tag: "gst" });
  await bina.call("todos.delete", { id });
  expect(await logged(asha)).toHaveLength(3);
  expect(await logged(chetan)).toEqual([]);

  await expect(asha.call("todos.complete", { id })).rejects.toThrow("was deleted");
  expect(await titles(asha, "deleted")).toEqual(["Call about the refund"]);
  expect(await asha.call("todos.restore", { id })).toMatchObject({ status: "open", tag: "gst" });
  await asha.call("todos.delete", { id });
});

test("lists hold what they are called, the first due first, and what has no day last", async () => {
  const add = (title: string, more = {}) => asha.call("todos.create", { title, ...more });
  await add("Older");
  await add("Newer", { important: true, tag: "100% audit" });
  await add("Later", { dueDate: "2027-02-01", recurrence: { enabled: true, frequency: "weekly" } });
  await add("Sooner", { dueDate: "2027-01-31", important: true });
  expect(await titles(asha)).toEqual(["Sooner", "Later", "Newer", "Older"]);
  expect(await titles(asha, "important")).toEqual(["Sooner", "Newer"]);
  expect(await titles(asha, "recurring_master")).toEqual(["Later"]);
  expect(await titles(asha, "my", { search: " AUDIT 100% " })).toEqual(["Newer"]);
  expect(await titles(asha, "my", { dueDate: "2027-02-01" })).toEqual(["Later"]);
  await expect(add("Never", { dueDate: "2027-02-30" })).rejects.toThrow("2027-02-30 is no day");
  await expect(add("When", { recurrence: { enabled: true } })).rejects.toThrow("how often");
});

test("a repeated to-do is followed by the next one, once", async () => {
  const recurrence = {
    enabled: true,
    frequency: "monthly",
    startDay: 31,
    endsType: "after_n",
    endsCount: 3,
  } as const;
  const about = { title: "Bank letter", recurrence, clientId: (await asha.client("Mill")).id };
  const undated = await asha.call("todos.create", about);
  expect(undated.dueDate).toBe("2027-01-31");
  await asha.call("todos.delete", { id: undated.id });
  const first = await asha.call("todos.create", {
    ...about,
    dueDate: "2027-01-31",
    assigneeIds: [bina.user.id],
  });
  await Promise.all([asha, bina].map(({ call }) => call("todos.complete", { id: first.id })));
  const [second, ...others] = await list(bina);
  expect(others).toEqual([]);
  expect(second).toMatchObject({ ...about, dueDate: "2027-02-28", createdBy: asha.user.id });

  // Ticked again after all.
  await bina.call("todos.restore", { id: first.id });
  await bina.call("todos.complete", { id: first.id });
  await bina.call("todos.complete", { id: second.id });
  const [third] = await list(bina);
  expect(third.dueDate).toBe("2027-03-31");
  await bina.call("todos.complete", { id: third.id });
  expect(await list(bina)).toEqual([]);
  expect(await titles(bina, "completed")).toHaveLength(3);
});
