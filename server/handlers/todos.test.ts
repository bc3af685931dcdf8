import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";

const server = await startTestServer();
const asha = await server.openFirm("Rao & Co.", "asha@rao.example");
const bina = await server.hire(asha.user, "Employee", "Bina Shah");
const chetan = await server.hire(asha.user, "Manager", "Chetan Das");
type Person = Pick<typeof bina, "call">;
type Filter = "my" | "important" | "recurring_master" | "completed" | "deleted";

const listTodos = async ({ call }: Person, filter: Filter = "my", fields = {}) =>
  (await call("todos.list", { filter, ...fields })).items;
const listTitles = async (...args: Parameters<typeof listTodos>) =>
  (await listTodos(...args)).map(({ title }) => title);
const listLogSummaries = async ({ call }: Person) =>
  (await call("auditLog.listActivity", { module: "To-Do" })).items.map(({ summary }) => summary);

test("only the creator and the assignees of a to-do can see and change it", async () => {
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
  // Bina can't see the client, but its name.
  expect(await listTodos(bina)).toMatchObject([
    { clientName: "Silk House", assignees: [{ displayName: "Bina Shah", initials: "BS" }] },
  ]);
  expect(await listTodos(chetan)).toEqual([]);
  for (const change of ["complete", "delete", "restore", "update"] as const) {
    await expect(chetan.call(`todos.${change}`, { id })).rejects.toThrow("not_found");
  }
  await bina.call("todos.update", { id, tag: "gst" });
  await bina.call("todos.delete", { id });
  expect(await listLogSummaries(asha)).toHaveLength(3);
  expect(await listLogSummaries(chetan)).toEqual([]);

  await expect(asha.call("todos.complete", { id })).rejects.toThrow("was deleted");
  expect(await listTitles(asha, "deleted")).toEqual(["Call about the refund"]);
  expect(await asha.call("todos.restore", { id })).toMatchObject({ status: "open", tag: "gst" });
  await asha.call("todos.delete", { id });
});

test("lists are filtered and sorted by due date, and to-dos without one come last", async () => {
  const addTodo = (title: string, fields = {}) => asha.call("todos.create", { title, ...fields });
  await addTodo("Older");
  await addTodo("Newer", { important: true, tag: "100% audit" });
  await addTodo("Later", { dueDate: "2027-02-01", recurrence: { enabled: true, frequency: "weekly" } });
  await addTodo("Sooner", { dueDate: "2027-01-31", important: true });
  expect(await listTitles(asha)).toEqual(["Sooner", "Later", "Newer", "Older"]);
  expect(await listTitles(asha, "important")).toEqual(["Sooner", "Newer"]);
  expect(await listTitles(asha, "recurring_master")).toEqual(["Later"]);
  expect(await listTitles(asha, "my", { search: " AUDIT 100% " })).toEqual(["Newer"]);
  expect(await listTitles(asha, "my", { dueDate: "2027-02-01" })).toEqual(["Later"]);
  await expect(addTodo("Never", { dueDate: "2027-02-30" })).rejects.toThrow("2027-02-30 isn't a valid date");
  await expect(addTodo("When", { recurrence: { enabled: true } })).rejects.toThrow("how often");
});

test("completing a recurring to-do creates the next one, and only once", async () => {
  const recurrence = {
    enabled: true,
    frequency: "monthly",
    startDay: 31,
    endsType: "after_n",
    endsCount: 3,
  } as const;
  const todoFields = { title: "Bank letter", recurrence, clientId: (await asha.client("Mill")).id };
  const undated = await asha.call("todos.create", todoFields);
  expect(undated.dueDate).toBe("2027-01-31");
  await asha.call("todos.delete", { id: undated.id });
  const first = await asha.call("todos.create", {
    ...todoFields,
    dueDate: "2027-01-31",
    assigneeIds: [bina.user.id],
  });
  await Promise.all([asha, bina].map(({ call }) => call("todos.complete", { id: first.id })));
  const [second, ...others] = await listTodos(bina);
  expect(others).toEqual([]);
  expect(second).toMatchObject({ ...todoFields, dueDate: "2027-02-28", createdBy: asha.user.id });

  // Completing the same to-do again doesn't create another one.
  await bina.call("todos.restore", { id: first.id });
  await bina.call("todos.complete", { id: first.id });
  await bina.call("todos.complete", { id: second.id });
  const [third] = await listTodos(bina);
  expect(third.dueDate).toBe("2027-03-31");
  await bina.call("todos.complete", { id: third.id });
  expect(await listTodos(bina)).toEqual([]);
  expect(await listTitles(bina, "completed")).toHaveLength(3);
});
