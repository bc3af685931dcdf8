import { randomUUID } from "node:crypto";
import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import type { ChatConversation } from "@/contract/chat";
import type { RoleGrantScope } from "@/contract/constants/roles";
import { applyListChanges, CACHED_LIST_HEADER, type ListAnswer } from "@/contract/listChanges";
import type { RpcSuccess } from "@/contract/rpc";
import type { Task } from "@/contract/tasks";

const server = await startTestServer();
const { call, user, accessToken, client } = await server.openFirm("Rao & Co.", "asha@rao.example");
const bina = await server.hire(user, "Employee", "Bina Shah");
const chetan = await server.hire(user, "Employee", "Chetan Das");
const allUserIds = [user.id, bina.user.id, chetan.user.id];
const clients = await Promise.all(["Silk House", "Cotton House"].map((name) => client(name)));
const { store, clock } = server.context;
const firm = store.firm(user.tenantId!, { id: user.id, now: clock.now });
const taskFields = {
  clientId: clients[0].id,
  name: "GSTR-3B",
  startDate: "2027-02-01",
  assigneeIds: allUserIds,
};
const templateTask = firm.getOrThrow("tasks", (await call("tasks.create", taskFields)).id);
firm.runInTransaction(() => {
  for (let number = 0; number < 800; number++) {
    const assigneeIds = number % 9 ? allUserIds : [user.id];
    firm.write("tasks", { ...templateTask, id: randomUUID(), clientId: clients[number % 2].id, assigneeIds });
  }
});

/** Returns a function that reads a list like the app does: from the second time on, it receives only the changes. */
function createListReader<Item extends object = Task>(token: string, path = "/v1/tasks") {
  let cachedItems: Item[] = [];
  let listId = "";
  const read = async (cachedListId: string) => {
    const headers = { authorization: `Bearer ${token}`, [CACHED_LIST_HEADER]: cachedListId };
    const response = await fetch(server.address + path, { headers });
    const { data, told } = (await response.json()) as RpcSuccess<ListAnswer<Item>>;
    // Users without the right to tasks get an error, which counts as an empty list.
    return { items: data?.items ?? [], told };
  };
  return async () => {
    const { items, told } = await read(listId);
    cachedItems = told?.isSinceHeld ? applyListChanges(cachedItems, items) : (items as Item[]);
    listId = told?.list ?? "";
    expect(cachedItems).toEqual((await read("")).items);
    return { cachedItems, sentCount: items.filter((item) => !Array.isArray(item)).length };
  };
}

/** Random numbers that are the same in each run. */
let lastRandom = 7;
const randomBelow = (count: number) => {
  lastRandom = (lastRandom * 48_271) % 2_147_483_647;
  return lastRandom % count;
};
const pickRandom = <T>(values: readonly T[]): T => values[randomBelow(values.length)];
const pickTaskId = () => pickRandom(firm.list("tasks")).id;
const changeAndRollBack = () =>
  firm.runInTransaction(() => {
    firm.edit("tasks", pickTaskId(), { name: "Undone" });
    firm.remove("tasks", pickTaskId());
    // Reads records that are never saved, which mustn't be cached.
    firm.list("tasks");
    throw new Error("undone");
  });

test("a list that is updated by changes always equals the complete list", async () => {
  const changes = [
    () => call("tasks.create", { ...taskFields, startDate: `2027-0${1 + randomBelow(9)}-01` }),
    () => call("tasks.updateStatus", { id: pickTaskId(), status: pickRandom(["Pending", "On Hold"]) }),
    () =>
      call("tasks.updateAssignment", { id: pickTaskId(), assigneeIds: pickRandom([allUserIds, [user.id]]) }),
    () => call("tasks.delete", { id: pickTaskId() }),
    () => call("clients.update", { id: pickRandom(clients).id, businessName: `House ${randomBelow(1000)}` }),
    async () => expect(changeAndRollBack).toThrow("undone"),
    () => {
      const scope = pickRandom<RoleGrantScope | undefined>(["own", "all", undefined]);
      const override = { module: "task", action: "view", effect: scope ? "grant" : "revoke", scope } as const;
      return call("permissionOverrides.update", { id: bina.user.id, overrides: [override] });
    },
  ];
  const [readAsOwner, ...others] = [accessToken, bina.accessToken, chetan.accessToken].map((token) =>
    createListReader(token),
  );
  for (let change = 0; change < 60; change++) {
    await pickRandom(changes)();
    // Users who don't read the list now get several changes together later.
    for (const readList of [readAsOwner, ...others]) if (randomBelow(3)) await readList();
  }
  const shown = new Map((await readAsOwner()).cachedItems.map((item) => [item.id, item]));
  const stored = store.prepare("SELECT data FROM tasks WHERE deleted = 0").all() as { data: string }[];
  expect(shown.size).toBe(stored.length);
  for (const record of stored.map(({ data }) => JSON.parse(data)))
    expect(shown.get(record.id)).toMatchObject(record);
});

test("new staff members, refused changes and rollbacks hardly change a list", async () => {
  const readList = createListReader(accessToken);
  expect((await readList()).sentCount).toBeGreaterThan(500);
  const { clientCode } = clients[1];
  for (const change of [
    () => server.hire(user, "Employee", "Divya Rao"),
    () => expect(call("clients.update", { id: clients[0].id, clientCode })).rejects.toThrow("conflict"),
    () => expect(changeAndRollBack).toThrow("undone"),
  ]) {
    await change();
    expect((await readList()).sentCount).toBeLessThan(5);
  }
});

test("Admins receive only the group chats that have changed, with their current participants", async () => {
  const mira = await server.openFirm("Mehta & Co.", "mira@mehta.example");
  const { id: clientId } = await mira.client("Silk House");
  const records = store.firm(mira.user.tenantId!, { id: mira.user.id, now: clock.now });
  const silk = records.getOrThrow("clients", clientId);
  records.runInTransaction(() => {
    for (let number = 0; number < 600; number++) records.write("clients", { ...silk, id: randomUUID() });
  });
  const [admin, dev] = [
    await server.hire(mira.user, "Admin", "Anil Mehta"),
    await server.hire(mira.user, "Employee", "Dev Nair"),
  ];
  const windows = [mira, admin].map((each) =>
    createListReader<ChatConversation>(each.accessToken, "/v1/chat/conversations"),
  );
  /** Returns who is in the client's group chat. Fails if more than `maxSent` groups were sent. */
  const listParticipants = async (maxSent = 1) => {
    const [own, other] = [await windows[0](), await windows[1]()];
    expect(own.sentCount).toBeLessThanOrEqual(maxSent);
    expect(other.sentCount).toBeLessThanOrEqual(maxSent);
    expect(own.cachedItems).toHaveLength(601);
    const [group, same] = [own, other].map(
      ({ cachedItems }) => cachedItems.find(({ id }) => id === clientId)!,
    );
    expect(same.participants).toEqual(group.participants);
    return group.participants.map(({ displayName }) => displayName);
  };
  const admins = ["Mira Mehta", "Anil Mehta"];
  expect((await listParticipants(601)).length).toBe(admins.length);
  const { id } = await mira.call("clientAssignees.add", { clientId, userId: dev.user.id, role: "Assignee" });
  expect(await listParticipants()).toContain("Dev Nair");
  const contact = { clientId, firstName: "Meera", email: "meera@silk.example", hasPortalAccess: true };
  await mira.call("clientContacts.create", contact);
  expect(await listParticipants()).toContain("Meera");
  await dev.call("chat.sendMessage", { conversationId: clientId, body: "Is the return filed?" });
  await listParticipants();
  const [{ cachedItems }] = [await windows[1]()];
  expect(cachedItems[0]).toMatchObject({
    id: clientId,
    unreadCount: 1,
    lastMessage: { senderId: dev.user.id },
  });
  await mira.call("clientAssignees.remove", { id });
  expect(await listParticipants()).not.toContain("Dev Nair");
  await mira.call("team.deactivate", { id: admin.user.id });
  const { items } = await mira.call("chat.listConversations", {});
  expect(
    items.every(({ participants }) => participants.every(({ userId }) => userId !== admin.user.id)),
  ).toBe(true);
});
