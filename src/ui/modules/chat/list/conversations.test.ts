import { expect, test } from "vitest";
import type { ChatConversation, ChatMessage } from "@/contract/chat";
import { byRecency, matchesFilter, previewText } from "./conversations";

const conversation = (title: string, fields: Partial<ChatConversation>) =>
  ({ title, kind: "direct", unreadCount: 0, lastMessage: null, ...fields }) as ChatConversation;

test("archived conversations only match the filter for archived ones", () => {
  const all = [
    conversation("Asha", { unreadCount: 1 }),
    conversation("Old", { unreadCount: 1, archived: true }),
    conversation("Textiles", { kind: "client_group" }),
  ];
  const titlesFor = (filter: Parameters<typeof matchesFilter>[1]) =>
    all.filter((item) => matchesFilter(item, filter)).map(({ title }) => title);
  expect(titlesFor("all")).toEqual(["Asha", "Textiles"]);
  expect(titlesFor("unread")).toEqual(["Asha"]);
  expect(titlesFor("clients")).toEqual(["Textiles"]);
  expect(titlesFor("direct")).toEqual(["Asha"]);
  expect(titlesFor("archived")).toEqual(["Old"]);
});

test("conversations with the latest message come first, and those without a message last, in unchanged order", () => {
  const at = (createdAt: string) => ({ lastMessage: { createdAt } as ChatMessage });
  const all = [
    conversation("new", {}),
    conversation("January", at("2027-01-05")),
    conversation("empty", {}),
    conversation("May", at("2027-05-01")),
  ];
  expect(all.sort(byRecency).map(({ title }) => title)).toEqual(["May", "January", "new", "empty"]);
});

test.each([
  [{ kind: "text", body: "Hello" }, "Hello"],
  [
    { kind: "text", body: "For the bank", serviceRequest: { serviceName: "Audit" } },
    "Service request: Audit",
  ],
  [{ kind: "text", body: null, task: { name: "GSTR-1" } }, "Tagged task: GSTR-1"],
  [{ kind: "attachment", attachment: { originalName: "Notice.jpg" } }, "📎 Notice.jpg"],
  // Deleted messages have no attachment and no text.
  [{ kind: "attachment", attachment: null }, "📎 Attachment"],
  [{ kind: "text", body: null }, ""],
  [null, "No messages yet"],
])("the preview of %j is %j", (lastMessage, text) => {
  expect(previewText(conversation("", { lastMessage: lastMessage as ChatMessage | null }))).toBe(text);
});
