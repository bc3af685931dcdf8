import { expect, test } from "vitest";
import type { ChatConversation, ChatMessage } from "@/contract/chat";
import { byRecency, matchesFilter, previewText } from "./conversations";

const conversation = (title: string, fields: Partial<ChatConversation>) =>
  ({ title, kind: "direct", unreadCount: 0, lastMessage: null, ...fields }) as ChatConversation;

test("archived conversations show among themselves, the others by what they are", () => {
  const all = [
    conversation("Asha", { unreadCount: 1 }),
    conversation("Old", { unreadCount: 1, archived: true }),
    conversation("Textiles", { kind: "client_group" }),
  ];
  const shown = (filter: Parameters<typeof matchesFilter>[1]) =>
    all.filter((each) => matchesFilter(each, filter)).map(({ title }) => title);
  expect(shown("all")).toEqual(["Asha", "Textiles"]);
  expect(shown("unread")).toEqual(["Asha"]);
  expect(shown("clients")).toEqual(["Textiles"]);
  expect(shown("direct")).toEqual(["Asha"]);
  expect(shown("archived")).toEqual(["Old"]);
});

test("the latest come first, those without a message last and as they were", () => {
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
  // Deleted ones have lost what they said.
  [{ kind: "attachment", attachment: null }, "📎 Attachment"],
  [{ kind: "text", body: null }, ""],
  [null, "No messages yet"],
])("%j shows as %j", (lastMessage, text) => {
  expect(previewText(conversation("", { lastMessage: lastMessage as ChatMessage | null }))).toBe(text);
});
