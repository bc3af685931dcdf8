import { beforeEach, expect, test, vi } from "vitest";
import type { ChatConversation, ChatMessage } from "@/contract/chat";

vi.stubGlobal("window", new EventTarget());
const { applyConversationRead, applyMessageStatus, applyNewMessage, CONVERSATIONS_KEY, messagesKey } =
  await import("./chatCache");
const { queryClient } = await import("./api/queryClient");
const { useAuthStore } = await import("./authStore");
useAuthStore.setState({ userId: "me" });

const message = (id: string, senderId: string, minute: number, more: Partial<ChatMessage> = {}) =>
  ({ id, senderId, conversationId: "asha", createdAt: `2027-01-05T09:0${minute}`, ...more }) as ChatMessage;
const mine = message("mine", "me", 1);
const reply = message("reply", "asha", 2);

const conversations = () => queryClient.getQueryData<ChatConversation[]>(CONVERSATIONS_KEY)!;
const messages = () => queryClient.getQueryData<{ items: ChatMessage[] }>(messagesKey("asha"))?.items;

beforeEach(() => {
  queryClient.clear();
  queryClient.setQueryData(CONVERSATIONS_KEY, [
    { id: "ravi", unreadCount: 0, lastMessage: null },
    { id: "asha", unreadCount: 0, lastMessage: null, archived: true },
  ]);
});

test("messages that arrive twice or in the wrong order are counted once and sorted", () => {
  queryClient.setQueryData(messagesKey("asha"), { items: [], hasMore: false });
  // The reply arrives before the answer to the sent message. The event about the sent message arrives last.
  for (const next of [reply, reply, mine, mine]) applyNewMessage(next);
  expect(messages()).toEqual([mine, reply]);
  expect(conversations()).toEqual([
    { id: "asha", unreadCount: 1, lastMessage: reply, archived: false },
    { id: "ravi", unreadCount: 0, lastMessage: null },
  ]);
});

test("a message that the loaded list already includes isn't counted again", () => {
  const read = { id: "asha", unreadCount: 2, lastMessage: reply, archived: false };
  queryClient.setQueryData(CONVERSATIONS_KEY, [read]);
  for (const late of [message("first", "asha", 1), reply]) applyNewMessage(late);
  expect(conversations()).toEqual([read]);
});

test("messages after the last read one still count as unread", () => {
  queryClient.setQueryData(CONVERSATIONS_KEY, [{ id: "asha", unreadCount: 1, lastMessage: reply }]);
  applyConversationRead("asha", "earlier");
  expect(conversations()[0].unreadCount).toBe(1);
  applyConversationRead("asha", reply.id);
  expect(conversations()[0].unreadCount).toBe(0);
});

test("the user's own message doesn't make the conversation unread, restore it from the archive, or cache its messages", () => {
  applyNewMessage(mine);
  expect(conversations()[0]).toEqual({ id: "asha", unreadCount: 0, lastMessage: mine, archived: true });
  expect(messages()).toBeUndefined();
});

test("a message that arrives while the list is loading isn't lost", async () => {
  const answers = [[{ id: "asha", unreadCount: 0 }], [{ id: "asha", unreadCount: 1 }]];
  const { QueryObserver } = await import("@tanstack/react-query");
  const list = new QueryObserver(queryClient, {
    queryKey: CONVERSATIONS_KEY,
    queryFn: async () => answers.shift(),
  });
  const leave = list.subscribe(() => {});
  applyNewMessage(reply);
  await vi.waitFor(() => expect(answers).toEqual([]));
  await vi.waitFor(() => expect(conversations()).toEqual([{ id: "asha", unreadCount: 1 }]));
  leave();
});

test("a message's status never goes back, such as from read to delivered", () => {
  const items = [
    message("1", "me", 1, { status: "read" }),
    message("2", "me", 2, { status: "sent" }),
    message("3", "me", 3, { status: "sent" }),
  ];
  queryClient.setQueryData(messagesKey("asha"), { items, hasMore: false });
  applyMessageStatus("asha", "2", "delivered");
  applyMessageStatus("asha", "unknown", "read");
  expect(messages()?.map(({ status }) => status)).toEqual(["read", "delivered", "sent"]);
});
