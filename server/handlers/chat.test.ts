import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";

const server = await startTestServer();
const asha = await server.openFirm("Rao & Co.", "asha@rao.example");
const bina = await server.hire(asha.user, "Employee", "Bina Shah");
const chetan = await server.hire(asha.user, "Employee", "Chetan Das");

test("two members talk: unread, delivered, read, archived", async () => {
  const { id: conversationId } = await asha.call("chat.getOrCreateDirectConversation", {
    userId: bina.user.id,
  });
  const same = await bina.call("chat.getOrCreateDirectConversation", { userId: asha.user.id });
  expect(same).toMatchObject({ id: conversationId, title: "Asha Rao", unreadCount: 0, lastMessage: null });

  // Both of Asha's windows hear of what she sends from one of them.
  const [window, other] = [
    await server.connectWindow(asha.accessToken),
    await server.connectWindow(asha.accessToken),
  ];
  await bina.call("chat.setArchived", { conversationId, archived: true });
  const first = await asha.call("chat.sendMessage", { conversationId, body: "Is the return filed?" });
  expect(first.status).toBe("sent");
  for (const { receivedEvents } of [window, other]) {
    await expect
      .poll(() => receivedEvents("message.new"))
      .toEqual([expect.objectContaining({ message: first })]);
  }
  const seen = async () => (await bina.call("chat.listConversations", {})).items;
  expect(await seen()).toMatchObject([{ id: conversationId, unreadCount: 1, archived: false }]);

  // It arrives with Bina's first window, and is read when she says so.
  const binas = await server.connectWindow(bina.accessToken);
  const status = (upToMessageId: string, status: string) => ({
    type: "message.status",
    conversationId,
    upToMessageId,
    status,
  });
  await expect.poll(() => window.receivedEvents("message.status")).toEqual([status(first.id, "delivered")]);
  const second = await asha.call("chat.sendMessage", { conversationId, body: "It is due today." });
  expect(second.status).toBe("delivered");
  await bina.call("chat.markRead", { conversationId, messageId: second.id });
  await expect.poll(() => window.receivedEvents("message.status")).toHaveLength(2);
  expect(window.receivedEvents("message.status")[1]).toEqual(status(second.id, "read"));
  await expect.poll(() => binas.receivedEvents("conversation.read")).toHaveLength(1);
  expect(await seen()).toMatchObject([{ unreadCount: 0 }]);

  // Answering counts as reading.
  await bina.call("chat.sendMessage", { conversationId, body: "Filed.", replyToMessageId: second.id });
  await asha.call("chat.sendMessage", { conversationId, body: "Thank you!" });
  expect((await asha.call("chat.listConversations", {})).items[0].unreadCount).toBe(0);

  const newest = await asha.call("chat.listMessages", { conversationId, limit: 2 });
  expect(newest.items.map(({ body }) => body)).toEqual(["Filed.", "Thank you!"]);
  const older = await asha.call("chat.listMessages", { conversationId, before: newest.items[0].id });
  expect(older).toEqual({
    items: [
      { ...first, status: "read" },
      { ...second, status: "read" },
    ],
    hasMore: false,
  });

  // Nobody else gets in.
  const refused = { error: expect.objectContaining({ code: "not_found" }) };
  await expect(chetan.call("chat.listMessages", { conversationId })).rejects.toMatchObject(refused);
  await expect(chetan.call("chat.sendMessage", { conversationId, body: "?" })).rejects.toMatchObject(refused);
  await expect(asha.call("chat.sendMessage", { conversationId, body: " \n" })).rejects.toThrow("Write");
  for (const connection of [window, other, binas]) connection.close();
});

test("nobody writes to a colleague who has left", async () => {
  const { user } = await server.hire(asha.user, "Employee", "Dev Nair");
  const { id: conversationId } = await asha.call("chat.getOrCreateDirectConversation", { userId: user.id });
  await asha.call("team.deactivate", { id: user.id });
  const message = { conversationId, body: "Please file it today." };
  await expect(asha.call("chat.sendMessage", message)).rejects.toThrow("Dev Nair has left the firm");
});

test("a file is shared with the conversation, and gone with its message", async () => {
  const { id: conversationId } = await asha.call("chat.getOrCreateDirectConversation", {
    userId: bina.user.id,
  });
  const base64Data = Buffer.from("name,amount\n₹,1").toString("base64");
  const file = { fileName: "dues.csv", mimeType: "text/csv", base64Data };
  const message = await asha.call("chat.uploadAttachment", { conversationId, ...file, kind: "file" });
  expect(message).toMatchObject({
    kind: "attachment",
    attachment: { originalName: "dues.csv", sizeBytes: 17 },
  });
  const { id } = message.attachment!;
  expect(await bina.call("chat.getAttachment", { id })).toMatchObject({ base64Data });
  await expect(chetan.call("chat.getAttachment", { id })).rejects.toThrow("not_found");

  await expect(bina.call("chat.deleteMessage", { messageId: message.id })).rejects.toThrow("forbidden");
  await asha.call("chat.deleteMessage", { messageId: message.id });
  await expect(bina.call("chat.getAttachment", { id })).rejects.toThrow("not_found");
  const { items } = await bina.call("chat.listMessages", { conversationId });
  expect(items.at(-1)).toMatchObject({ id: message.id, attachment: null, deletedAt: expect.any(String) });
});

test("messages keep their order while the server's clock is put back", async () => {
  const { id: conversationId } = await asha.call("chat.getOrCreateDirectConversation", {
    userId: bina.user.id,
  });
  const first = await asha.call("chat.sendMessage", { conversationId, body: "One" });
  server.advanceClock(-60);
  const second = await asha.call("chat.sendMessage", { conversationId, body: "Two" });
  expect(second.createdAt > first.createdAt).toBe(true);
});

test("a client's group follows his records: nobody waits for who has left, and who joins has missed nothing", async () => {
  const { id: clientId } = await asha.client("Silk House");
  const assign = (userId: string) => asha.call("clientAssignees.add", { clientId, userId, role: "Assignee" });
  const groupFor = async ({ call }: typeof bina) =>
    (await call("chat.listConversations", {})).items.find(
      (conversation) => conversation.clientId === clientId,
    );
  const contact = { firstName: "Meera", lastName: "Pillai", email: "meera@silk.example" };
  await asha.call("clientContacts.create", { ...contact, clientId, hasPortalAccess: true });
  await asha.call("clientContacts.create", { clientId, firstName: "Anil", hasPortalAccess: false });
  const { id: groupId } = await asha.call("clientGroups.create", { name: "Pillai", clientIds: [clientId] });
  await asha.call("clientGroups.createPortalContact", { ...contact, groupId, email: "Meera@Silk.example" });
  await asha.call("clientGroups.createPortalContact", {
    groupId,
    firstName: "Dev",
    lastName: "Pillai",
    email: "d@p.example",
  });
  await assign(bina.user.id);

  const group = await groupFor(asha);
  expect(group).toMatchObject({ kind: "client_group", title: "Silk House", unreadCount: 0 });
  expect(group?.participants.map(({ displayName, type }) => `${displayName}, ${type}`)).toEqual([
    "Bina Shah, user",
    "Asha Rao, user",
    "Dev Pillai, contact",
    "Meera Pillai, contact",
  ]);
  const conversationId = group!.id;
  await expect(chetan.call("chat.listMessages", { conversationId })).rejects.toThrow("not_found");
  await asha.call("chat.sendMessage", { conversationId, body: "The audit begins on Monday." });

  const window = await server.connectWindow(chetan.accessToken);
  const { id: assignmentId } = await assign(chetan.user.id);
  const changes = () => window.receivedEvents("data.changed").map(({ resource }) => resource);
  await expect.poll(changes).toContain("chat");
  expect(await groupFor(chetan)).toMatchObject({ unreadCount: 0, lastMessage: { status: "sent" } });
  await asha.call("chat.sendMessage", { conversationId, body: "Chetan joins us." });
  expect(await groupFor(chetan)).toMatchObject({ unreadCount: 1 });
  expect(await groupFor(bina)).toMatchObject({ unreadCount: 2 });

  await asha.call("clientGroups.delete", { id: groupId });
  const [meera] = (await asha.call("clientContacts.list", { clientId })).items.filter((one) => one.email);
  await asha.call("clientContacts.update", { id: meera.id, hasPortalAccess: false });
  const { id: messageId } = (await groupFor(bina))!.lastMessage!;
  await bina.call("chat.markRead", { conversationId, messageId });
  expect((await groupFor(asha))?.lastMessage?.status).toBe("delivered");
  await asha.call("clientAssignees.remove", { id: assignmentId });
  expect(await groupFor(chetan)).toBeUndefined();
  expect((await groupFor(asha))?.lastMessage?.status).toBe("read");

  await asha.call("clients.delete", { id: clientId });
  expect(await groupFor(bina)).toBeUndefined();
  await expect(bina.call("chat.listMessages", { conversationId })).rejects.toThrow("not_found");
  window.close();
});

test("what is written where nobody else is yet has been read once somebody who joins reads there", async () => {
  const { id: clientId } = await asha.client("Narmada Mills");
  const statuses = async () =>
    (await asha.call("chat.listMessages", { conversationId })).items.map((message) => message.status);
  const { items } = await asha.call("chat.listConversations", {});
  const { id: conversationId } = items.find((conversation) => conversation.clientId === clientId)!;
  const write = (body: string) => asha.call("chat.sendMessage", { conversationId, body });
  await write("Please send the ledger.");
  expect(await statuses()).toEqual(["sent"]);
  await asha.call("clientAssignees.add", { clientId, userId: bina.user.id, role: "Assignee" });
  const { id: messageId } = await write("Bina looks after it.");
  expect(await statuses()).toEqual(["sent", "sent"]);
  await bina.call("chat.markRead", { conversationId, messageId });
  expect(await statuses()).toEqual(["read", "read"]);
});

test("in a group, what all have read shows as read, also when each answers in turn", async () => {
  const { id: clientId } = await asha.client("Deccan Spices");
  for (const { user } of [bina, chetan]) {
    await asha.call("clientAssignees.add", { clientId, userId: user.id, role: "Assignee" });
  }
  const { items } = await asha.call("chat.listConversations", {});
  const { id: conversationId } = items.find((conversation) => conversation.clientId === clientId)!;
  const window = await server.connectWindow(asha.accessToken);
  await asha.call("chat.sendMessage", { conversationId, body: "Who is free on Monday?" });
  const answer = await bina.call("chat.sendMessage", { conversationId, body: "I am." });
  await chetan.call("chat.sendMessage", { conversationId, body: "So am I." });
  const told = () =>
    window.receivedEvents("message.status").map(({ upToMessageId, status }) => [upToMessageId, status]);
  await expect.poll(told).toEqual([[answer.id, "read"]]);
  window.close();
});

test("a shared task is shown as it is when somebody reads of it, and to a client's people only if it is his", async () => {
  const [{ id: clientId }, other] = [await asha.client("Tapti Yarns"), await asha.client("Anand Trust")];
  const addTask = (of: string) =>
    asha.call("tasks.create", {
      clientId: of,
      name: "Audit",
      startDate: "2027-01-05",
      targetDate: "2027-01-09",
    });
  const [task, foreign] = [await addTask(clientId), await addTask(other.id)];
  const { items } = await asha.call("chat.listConversations", {});
  const { id: conversationId } = items.find((conversation) => conversation.clientId === clientId)!;
  const share = (taskId: string) => asha.call("chat.sendMessage", { conversationId, taskId });
  await expect(share(foreign.id)).rejects.toThrow("Only tasks of Tapti Yarns can be shared here.");
  await share(task.id);
  await asha.call("tasks.updateStatus", { id: task.id, status: "Completed" });
  const [message] = (await asha.call("chat.listMessages", { conversationId })).items;
  expect(message).toMatchObject({
    body: null,
    task: {
      id: task.id,
      status: "Completed",
      clientName: "Tapti Yarns",
      serviceName: "",
      targetDate: "2027-01-09",
    },
  });
});
