import { findClientGroup, findOrCreateDirectConversation } from "@server/business/conversations";
import { sendTaskDigest } from "@server/business/digest";
import { postMessage } from "@server/business/messages";
import { taskMemberIds } from "@server/business/tasks";
import type { TaskRecord } from "@server/store/tables/tasks";
import { KAVLO_SENDER } from "@/contract/constants/chat";
import { isOpen } from "@/rules/tasks/isOpen";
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

const GROUP_OF = "Aarohan Textiles Private Limited";
/** What is said in that client's group. */
const IN_GROUP: {
  when: [days: number, time: string];
  from: string;
  body: string;
  sharesTask?: boolean;
  asksFor?: string;
}[] = [
  {
    when: [-4, "11:05"],
    from: "Vikram Desai",
    body: "The purchase register of last month is in the portal now.",
  },
  { when: [-4, "11:20"], from: "Ananya Prabhu", body: "Thank you, we go through it today." },
  { when: [-1, "15:30"], from: "Ananya Prabhu", body: "This is where we stand.", sharesTask: true },
  {
    when: [-1, "17:10"],
    from: "Vikram Desai",
    body: "For the export orders of this year.",
    asksFor: "GST Refund Application",
  },
];

export function fillConversations(demo: Demo): void {
  fillDirectTalk(demo);
  fillGroup(demo);
  fillDigest(demo);
}

/** As it came on the last day on which the owner had something to finish. */
function fillDigest({ context, records, member, day }: Demo): void {
  const { id } = member(OWNER.name);
  const past = records.list("tasks").filter((task) => taskMemberIds(task).has(id) && dueDay(task) < day(0));
  const last = past.map(dueDay).sort().at(-1);
  if (!last) return;
  const clock = { ...context.clock, now: () => new Date(`${last}T06:00:00+05:30`).toISOString() };
  const due = past.filter((task) => dueDay(task) === last);
  sendTaskDigest({ ...context, clock }, records, id, due);
  const { record } = findOrCreateDirectConversation(context, records, [id, KAVLO_SENDER.id]);
  records.write("conversations", { ...record, progress: {} });
}
const dueDay = ({ targetDate = "" }: TaskRecord) => targetDate;

function fillDirectTalk({ context, records, member, at }: Demo): void {
  const owner = member(OWNER.name);
  for (const { colleague, unread, messages } of CONVERSATIONS) {
    const other = member(colleague);
    for (const [days, time, from, body] of messages) {
      const clock = { ...context.clock, now: () => at(days, time) };
      const senderId = from === "owner" ? owner.id : other.id;
      // Opened at that instant as well: messages never go back in time.
      const conversation = findOrCreateDirectConversation({ ...context, clock }, records, [
        owner.id,
        other.id,
      ]);
      postMessage({ ...context, clock }, records, conversation, senderId, { kind: "text", body });
    }
    const { record } = findOrCreateDirectConversation(context, records, [owner.id, other.id]);
    const seen = (read: number) => ({ delivered: record.messageCount, read, archived: false });
    const progress = {
      [owner.id]: seen(record.messageCount - unread),
      [other.id]: seen(record.messageCount),
    };
    records.write("conversations", { ...record, progress });
  }
}

function fillGroup({ context, records, member, at }: Demo): void {
  const client = records.list("clients").find(({ businessName }) => businessName === GROUP_OF);
  if (!client) return;
  const [task] = records.list("tasks", { clientId: client.id }).filter(isOpen);
  for (const { when, from, body, sharesTask, asksFor } of IN_GROUP) {
    const conversation = findClientGroup(records, client);
    const sender = conversation.participants.find(({ name }) => name === from);
    if (!sender) continue;
    const clock = { ...context.clock, now: () => at(...when) };
    postMessage({ ...context, clock }, records, conversation, sender.id, {
      kind: "text",
      body,
      taskIds: sharesTask && task ? [task.id] : [],
      requestedServiceId: asksFor && records.find("services", { name: asksFor })?.id,
    });
  }
  // The owner hasn't seen the last one yet, and all others are up to date.
  const { record } = findClientGroup(records, client);
  const seen = { delivered: record.messageCount, read: record.messageCount - 1, archived: false };
  records.write("conversations", { ...record, progress: { [member(OWNER.name).id]: seen } });
}
