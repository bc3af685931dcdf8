import { directConversation, postMessage } from "@server/business/conversations";
import type { Demo } from "./demoFirm";
import { OWNER } from "./staff";

/** With whom the owner talks, and how much of it is still unread. */
const CONVERSATIONS: {
  colleague: string;
  unread: number;
  messages: [days: number, time: string, from: "owner" | "colleague", body: string][];
}[] = [
  {
    colleague: "Farhan Qureshi",
    unread: 0,
    messages: [
      [-3, "16:20", "colleague", "The bank confirmations are in. I can sign the audit report on Monday."],
      [-3, "16:32", "owner", "Good. Let me read the notes on related parties before you do."],
      [-3, "16:33", "colleague", "They are in the file."],
    ],
  },
  {
    colleague: "Sameer Dutta",
    unread: 1,
    messages: [
      [-1, "12:10", "owner", "Has the department answered on the rectification?"],
      [-1, "18:45", "colleague", "Not yet. I have asked again and will call them tomorrow at ten."],
    ],
  },
  {
    colleague: "Nisha Kulkarni",
    unread: 2,
    messages: [
      [-1, "09:50", "colleague", "Arjun takes over the TDS returns from this quarter on."],
      [-1, "09:58", "owner", "Fine with me. Please look at his first ones."],
      [-1, "18:42", "colleague", "The GST portal closes at night. I have posted a notice."],
      [-1, "18:44", "colleague", "Can you approve the three GSTR-3B drafts tomorrow morning?"],
    ],
  },
];

export function fillConversations({ desk, records, member, as, at }: Demo): void {
  const owner = member(OWNER.name);
  for (const { colleague, unread, messages } of CONVERSATIONS) {
    const other = member(colleague);
    for (const [days, time, from, body] of messages) {
      const instant = at(days, time);
      const clock = { ...desk.clock, now: () => instant };
      const firm = as(colleague, instant);
      const conversation = directConversation({ ...desk, clock }, firm, owner.id, other.id);
      const senderId = from === "owner" ? owner.id : other.id;
      const content = { kind: "text", body, attachment: null, replyToMessageId: null } as const;
      postMessage({ ...desk, clock }, firm, conversation, senderId, content);
    }
    const conversation = directConversation(desk, as(colleague, desk.clock.now()), owner.id, other.id);
    const { messageCount } = conversation;
    const seen = (read: number) => ({ delivered: messageCount, read, archived: false });
    const progress = { [owner.id]: seen(messageCount - unread), [other.id]: seen(messageCount) };
    records.write("conversations", { ...conversation, progress });
  }
}
