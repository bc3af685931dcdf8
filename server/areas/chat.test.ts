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
  const [window, other] = [await server.listen(asha.accessToken), await server.listen(asha.accessToken)];
  await bina.call("chat.setArchived", { conversationId, archived: true });
  const first = await asha.call("chat.sendMessage", { conversationId, body: "Is the return filed?" });
  expect(first.status).toBe("sent");
  for (const { heard } of [window, other]) {
    await expect.poll(() => heard("message.new")).toEqual([expect.objectContaining({ message: first })]);
  }
  const seen = async () => (await bina.call("chat.listConversations", {})).items;
  expect(await seen()).toMatchObject([{ id: conversationId, unreadCount: 1, archived: false }]);

  // It arrives with Bina's first window, and is read when she says so.
  const binas = await server.listen(bina.accessToken);
  const status = (upToMessageId: string, status: string) => ({
    type: "message.status",
    conversationId,
    upToMessageId,
    status,
  });
  await expect.poll(() => window.heard("message.status")).toEqual([status(first.id, "delivered")]);
  const second = await asha.call("chat.sendMessage", { conversationId, body: "It is due today." });
  expect(second.status).toBe("delivered");
  await bina.call("chat.markRead", { conversationId, messageId: second.id });
  await expect.poll(() => window.heard("message.status")).toHaveLength(2);
  expect(window.heard("message.status")[1]).toEqual(status(second.id, "read"));
  await expect.poll(() => binas.heard("conversation.read")).toHaveLength(1);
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
  server.wait(-60);
  const second = await asha.call("chat.sendMessage", { conversationId, body: "Two" });
  expect(second.createdAt > first.createdAt).toBe(true);
});
