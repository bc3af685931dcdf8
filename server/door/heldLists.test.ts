import { randomUUID } from "node:crypto";
import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import type { ChatConversation } from "@/contract/chat";
import type { RoleGrantScope } from "@/contract/choices/roles";
import { HELD_HEADER, type ListAnswer, withHeld } from "@/contract/heldLists";
import type { RpcSuccess } from "@/contract/rpc";
import type { Task } from "@/contract/tasks";

const server = await startTestServer();
const { call, user, accessToken, client } = await server.openFirm("Rao & Co.", "asha@rao.example");
const bina = await server.hire(user, "Employee", "Bina Shah");
const chetan = await server.hire(user, "Employee", "Chetan Das");
const people = [user.id, bina.user.id, chetan.user.id];
const clients = await Promise.all(["Silk House", "Cotton House"].map((name) => client(name)));
const { store, clock } = server.desk;
const firm = store.firm(user.tenantId!, { id: user.id, now: clock.now });
const given = { clientId: clients[0].id, name: "GSTR-3B", startDate: "2027-02-01", assigneeIds: people };
const model = firm.need("tasks", (await call("tasks.create", given)).id);
firm.together(() => {
  for (let number = 0; number < 800; number++) {
    const assigneeIds = number % 9 ? people : [user.id];
    firm.write("tasks", { ...model, id: randomUUID(), clientId: clients[number % 2].id, assigneeIds });
  }
});

/** A window that reads a list again and again, and is told only what has changed since. */
function windowOf<Item extends object = Task>(token: string, path = "/v1/tasks") {
  let held: Item[] = [];
  let list = "";
  const read = async (heldList: string) => {
    const headers = { authorization: `Bearer ${token}`, [HELD_HEADER]: heldList };
    const response = await fetch(server.address + path, { headers });
    const { data, told } = (await response.json()) as RpcSuccess<ListAnswer<Item>>;
    // Whoever may see no task any more is refused.
    return { items: data?.items ?? [], told };
  };
  return async () => {
    const { items, told } = await read(list);
    held = told?.isSinceHeld ? withHeld(held, items) : (items as Item[]);
    list = told?.list ?? "";
    expect(held).toEqual((await read("")).items);
    return { held, sent: items.filter((item) => !Array.isArray(item)).length };
  };
}

/** The same numbers in each run. */
let last = 7;
const below = (count: number) => {
  last = (last * 48_271) % 2_147_483_647;
  return last % count;
};
const oneOf = <T>(values: readonly T[]): T => values[below(values.length)];
const task = () => oneOf(firm.list("tasks")).id;
const undo = () =>
  firm.together(() => {
    firm.edit("tasks", task(), { name: "Undone" });
    firm.remove("tasks", task());
    // Whoever lists them now reads what is never saved.
    firm.list("tasks");
    throw new Error("undone");
  });

test("whoever is told only what has changed holds what he would read anew, whatever happens", async () => {
  const changes = [
    () => call("tasks.create", { ...given, startDate: `2027-0${1 + below(9)}-01` }),
    () => call("tasks.updateStatus", { id: task(), status: oneOf(["Pending", "On Hold"]) }),
    () => call("tasks.updateAssignment", { id: task(), assigneeIds: oneOf([people, [user.id]]) }),
    () => call("tasks.delete", { id: task() }),
    () => call("clients.update", { id: oneOf(clients).id, businessName: `House ${below(1000)}` }),
    async () => expect(undo).toThrow("undone"),
    () => {
      const scope = oneOf<RoleGrantScope | undefined>(["own", "all", undefined]);
      const override = { module: "task", action: "view", effect: scope ? "grant" : "revoke", scope } as const;
      return call("permissionOverrides.update", { id: bina.user.id, overrides: [override] });
    },
  ];
  const [ofOwner, ...others] = [accessToken, bina.accessToken, chetan.accessToken].map((token) =>
    windowOf(token),
  );
  for (let change = 0; change < 60; change++) {
    await oneOf(changes)();
    // Whoever doesn't look now is told of several changes at once.
    for (const look of [ofOwner, ...others]) if (below(3)) await look();
  }
  const shown = new Map((await ofOwner()).held.map((item) => [item.id, item]));
  const stored = store.sql("SELECT data FROM tasks WHERE deleted = 0").all() as { data: string }[];
  expect(shown.size).toBe(stored.length);
  for (const record of stored.map(({ data }) => JSON.parse(data)))
    expect(shown.get(record.id)).toMatchObject(record);
});

test("a hired person, a refused change and an undone one send next to nothing", async () => {
  const look = windowOf(accessToken);
  expect((await look()).sent).toBeGreaterThan(500);
  const { clientCode } = clients[1];
  for (const happen of [
    () => server.hire(user, "Employee", "Divya Rao"),
    () => expect(call("clients.update", { id: clients[0].id, clientCode })).rejects.toThrow("conflict"),
    () => expect(undo).toThrow("undone"),
  ]) {
    await happen();
    expect((await look()).sent).toBeLessThan(5);
  }
});

test("each Admin is told of the groups that have changed, and finds in each who takes part today", async () => {
  const mira = await server.openFirm("Mehta & Co.", "mira@mehta.example");
  const { id: clientId } = await mira.client("Silk House");
  const records = store.firm(mira.user.tenantId!, { id: mira.user.id, now: clock.now });
  const silk = records.need("clients", clientId);
  records.together(() => {
    for (let number = 0; number < 600; number++) records.write("clients", { ...silk, id: randomUUID() });
  });
  const [admin, dev] = [
    await server.hire(mira.user, "Admin", "Anil Mehta"),
    await server.hire(mira.user, "Employee", "Dev Nair"),
  ];
  const windows = [mira, admin].map((each) =>
    windowOf<ChatConversation>(each.accessToken, "/v1/chat/conversations"),
  );
  /** Who is in the client's group, after a change that sends no more than this. */
  const people = async (most = 1) => {
    const [own, other] = [await windows[0](), await windows[1]()];
    expect(own.sent).toBeLessThanOrEqual(most);
    expect(other.sent).toBeLessThanOrEqual(most);
    expect(own.held).toHaveLength(601);
    const [group, same] = [own, other].map(({ held }) => held.find(({ id }) => id === clientId)!);
    expect(same.participants).toEqual(group.participants);
    return group.participants.map(({ displayName }) => displayName);
  };
  const admins = ["Mira Mehta", "Anil Mehta"];
  expect((await people(601)).length).toBe(admins.length);
  const { id } = await mira.call("clientAssignees.add", { clientId, userId: dev.user.id, role: "Assignee" });
  expect(await people()).toContain("Dev Nair");
  const contact = { clientId, firstName: "Meera", email: "meera@silk.example", hasPortalAccess: true };
  await mira.call("clientContacts.create", contact);
  expect(await people()).toContain("Meera");
  await dev.call("chat.sendMessage", { conversationId: clientId, body: "Is the return filed?" });
  await people();
  const [{ held }] = [await windows[1]()];
  expect(held[0]).toMatchObject({ id: clientId, unreadCount: 1, lastMessage: { senderId: dev.user.id } });
  await mira.call("clientAssignees.remove", { id });
  expect(await people()).not.toContain("Dev Nair");
  await mira.call("team.deactivate", { id: admin.user.id });
  const { items } = await mira.call("chat.listConversations", {});
  expect(
    items.every(({ participants }) => participants.every(({ userId }) => userId !== admin.user.id)),
  ).toBe(true);
});
