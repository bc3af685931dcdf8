import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";

const server = await startTestServer();
const asha = await server.openFirm("Rao & Co.", "asha@rao.example");
const bina = await server.hire(asha.user, "Employee", "Bina Shah");
const chetan = await server.hire(asha.user, "Employee", "Chetan Das");

test("a message becomes delivered and read, and brings an archived conversation back", async () => {
  const { id: conversationId } = await asha.call("chat.getOrCreateDirectConversation", {
    userId: bina.user.id,
  });
  const sameConversation = await bina.call("chat.getOrCreateDirectConversation", { userId: asha.user.id });
  expect(sameConversation).toMatchObject({
    id: conversationId,
    title: "Asha Rao",
    unreadCount: 0,
    lastMessage: null,
  });

  // A sent message also appears in the sender's other windows.
  const [ashaWindow, otherWindow] = [
    await server.connectWindow(asha.accessToken),
    await server.connectWindow(asha.accessToken),
  ];
  await bina.call("chat.setArchived", { conversationId, archived: true });
  const first = await asha.call("chat.sendMessage", { conversationId, body: "Is the return filed?" });
  expect(first.status).toBe("sent");
  for (const { receivedEvents } of [ashaWindow, otherWindow]) {
    await expect
      .poll(() => receivedEvents("message.new"))
      .toEqual([expect.objectContaining({ message: first })]);
  }
  const listBinaConversations = async () => (await bina.call("chat.listConversations", {})).items;
  expect(await listBinaConversations()).toMatchObject([
    { id: conversationId, unreadCount: 1, archived: false },
  ]);

  // The message is delivered when Bina opens a window, and read after `chat.markRead`.
  const binaWindow = await server.connectWindow(bina.accessToken);
  const statusEvent = (upToMessageId: string, status: string) => ({
    type: "message.status",
    conversationId,
    upToMessageId,
    status,
  });
  await expect
    .poll(() => ashaWindow.receivedEvents("message.status"))
    .toEqual([statusEvent(first.id, "delivered")]);
  const second = await asha.call("chat.sendMessage", { conversationId, body: "It is due today." });
  expect(second.status).toBe("delivered");
  await bina.call("chat.markRead", { conversationId, messageId: second.id });
  await expect.poll(() => ashaWindow.receivedEvents("message.status")).toHaveLength(2);
  expect(ashaWindow.receivedEvents("message.status")[1]).toEqual(statusEvent(second.id, "read"));
  await expect.poll(() => binaWindow.receivedEvents("conversation.read")).toHaveLength(1);
  expect(await listBinaConversations()).toMatchObject([{ unreadCount: 0 }]);

  // A reply marks all earlier messages as read.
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

  // Other staff members have no access to the conversation.
  const refused = { error: expect.objectContaining({ code: "not_found" }) };
  await expect(chetan.call("chat.listMessages", { conversationId })).rejects.toMatchObject(refused);
  await expect(chetan.call("chat.sendMessage", { conversationId, body: "?" })).rejects.toMatchObject(refused);
  await expect(asha.call("chat.sendMessage", { conversationId, body: " \n" })).rejects.toThrow("Write");
  for (const connection of [ashaWindow, otherWindow, binaWindow]) connection.close();
});

test("messages to a colleague who has left the firm are refused", async () => {
  const { user } = await server.hire(asha.user, "Employee", "Dev Nair");
  const { id: conversationId } = await asha.call("chat.getOrCreateDirectConversation", { userId: user.id });
  await asha.call("team.deactivate", { id: user.id });
  const message = { conversationId, body: "Please file it today." };
  await expect(asha.call("chat.sendMessage", message)).rejects.toThrow("Dev Nair has left the firm");
});

test("participants can open an attached file until its message is deleted", async () => {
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

test("messages stay in order when the server's clock is set back", async () => {
  const { id: conversationId } = await asha.call("chat.getOrCreateDirectConversation", {
    userId: bina.user.id,
  });
  const first = await asha.call("chat.sendMessage", { conversationId, body: "One" });
  server.advanceClock(-60);
  const second = await asha.call("chat.sendMessage", { conversationId, body: "Two" });
  expect(second.createdAt > first.createdAt).toBe(true);
});

test("a client's group always has the current staff and contacts, and new participants have nothing unread", async () => {
  const { id: clientId } = await asha.client("Silk House");
  const assign = (userId: string) => asha.call("clientAssignees.add", { clientId, userId, role: "Assignee" });
  const findGroup = async ({ call }: typeof bina) =>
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

  const group = await findGroup(asha);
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
  const listChangedResources = () => window.receivedEvents("data.changed").map(({ resource }) => resource);
  await expect.poll(listChangedResources).toContain("chat");
  expect(await findGroup(chetan)).toMatchObject({ unreadCount: 0, lastMessage: { status: "sent" } });
  await asha.call("chat.sendMessage", { conversationId, body: "Chetan joins us." });
  expect(await findGroup(chetan)).toMatchObject({ unreadCount: 1 });
  expect(await findGroup(bina)).toMatchObject({ unreadCount: 2 });

  await asha.call("clientGroups.delete", { id: groupId });
  const [meera] = (await asha.call("clientContacts.list", { clientId })).items.filter((one) => one.email);
  await asha.call("clientContacts.update", { id: meera.id, hasPortalAccess: false });
  const { id: messageId } = (await findGroup(bina))!.lastMessage!;
  await bina.call("chat.markRead", { conversationId, messageId });
  expect((await findGroup(asha))?.lastMessage?.status).toBe("delivered");
  await asha.call("clientAssignees.remove", { id: assignmentId });
  expect(await findGroup(chetan)).toBeUndefined();
  expect((await findGroup(asha))?.lastMessage?.status).toBe("read");

  await asha.call("clients.delete", { id: clientId });
  expect(await findGroup(bina)).toBeUndefined();
  await expect(bina.call("chat.listMessages", { conversationId })).rejects.toThrow("not_found");
  window.close();
});

test("messages in a group without other participants are read once a new participant has read there", async () => {
  const { id: clientId } = await asha.client("Narmada Mills");
  const listStatuses = async () =>
    (await asha.call("chat.listMessages", { conversationId })).items.map((message) => message.status);
  const { items } = await asha.call("chat.listConversations", {});
  const { id: conversationId } = items.find((conversation) => conversation.clientId === clientId)!;
  const sendMessage = (body: string) => asha.call("chat.sendMessage", { conversationId, body });
  await sendMessage("Please send the ledger.");
  expect(await listStatuses()).toEqual(["sent"]);
  await asha.call("clientAssignees.add", { clientId, userId: bina.user.id, role: "Assignee" });
  const { id: messageId } = await sendMessage("Bina looks after it.");
  expect(await listStatuses()).toEqual(["sent", "sent"]);
  await bina.call("chat.markRead", { conversationId, messageId });
  expect(await listStatuses()).toEqual(["read", "read"]);
});

test("a group message is read once all participants have read it, also if they reply one after another", async () => {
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
  const listStatusEvents = () =>
    window.receivedEvents("message.status").map(({ upToMessageId, status }) => [upToMessageId, status]);
  await expect.poll(listStatusEvents).toEqual([[answer.id, "read"]]);
  window.close();
});

test("a shared task is shown with its current status, and a client's group accepts only the client's tasks", async () => {
  const [{ id: clientId }, other] = [await asha.client("Tapti Yarns"), await asha.client("Anand Trust")];
  const addTask = (clientOfTask: string) =>
    asha.call("tasks.create", {
      clientId: clientOfTask,
      name: "Audit",
      startDate: "2027-01-05",
      targetDate: "2027-01-09",
    });
  const [task, taskOfOtherClient] = [await addTask(clientId), await addTask(other.id)];
  const { items } = await asha.call("chat.listConversations", {});
  const { id: conversationId } = items.find((conversation) => conversation.clientId === clientId)!;
  const shareTask = (taskId: string) => asha.call("chat.sendMessage", { conversationId, taskId });
  await expect(shareTask(taskOfOtherClient.id)).rejects.toThrow(
    "Only tasks of Tapti Yarns can be shared here.",
  );
  await shareTask(task.id);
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
