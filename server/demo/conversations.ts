import { findClientGroup, findOrCreateDirectConversation } from "@server/business/conversations";
import { sendTaskDigest } from "@server/business/digest";
import { postMessage } from "@server/business/messages";
import { taskMemberIds } from "@server/business/tasks";
import type { TaskRecord } from "@server/store/tables/tasks";
import { KAVLO_SENDER } from "@/contract/constants/chat";
import { isOpen } from "@/rules/tasks/isOpen";
import type { DemoFirm } from "./demoFirm";
import { OWNER } from "./staff";

/** The owner's direct conversations, with the number of messages that the owner hasn't read yet. */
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

const GROUP_CLIENT = "Aarohan Textiles Private Limited";
const GROUP_MESSAGES: {
  sentAt: [days: number, time: string];
  from: string;
  body: string;
  /** Whether the message shares an open task of the client. */
  hasTask?: boolean;
  requestedService?: string;
}[] = [
  {
    sentAt: [-4, "11:05"],
    from: "Vikram Desai",
    body: "The purchase register of last month is in the portal now.",
  },
  { sentAt: [-4, "11:20"], from: "Ananya Prabhu", body: "Thank you, we go through it today." },
  { sentAt: [-1, "15:30"], from: "Ananya Prabhu", body: "This is where we stand.", hasTask: true },
  {
    sentAt: [-1, "17:10"],
    from: "Vikram Desai",
    body: "For the export orders of this year.",
    requestedService: "GST Refund Application",
  },
];

export function fillConversations(demo: DemoFirm): void {
  fillDirectConversations(demo);
  fillGroupConversation(demo);
  fillTaskDigest(demo);
}

/** Creates the daily message about due tasks, as it was sent on the last day on which a task of the owner was due. */
function fillTaskDigest({ context, records, getStaffMember, dayFromToday }: DemoFirm): void {
  const { id } = getStaffMember(OWNER.name);
  const pastTasks = records
    .list("tasks")
    .filter((task) => taskMemberIds(task).has(id) && getDueDay(task) < dayFromToday(0));
  const lastDueDay = pastTasks.map(getDueDay).sort().at(-1);
  if (!lastDueDay) return;
  const clock = { ...context.clock, now: () => new Date(`${lastDueDay}T06:00:00+05:30`).toISOString() };
  const dueTasks = pastTasks.filter((task) => getDueDay(task) === lastDueDay);
  sendTaskDigest({ ...context, clock }, records, id, dueTasks);
  const { record } = findOrCreateDirectConversation(context, records, [id, KAVLO_SENDER.id]);
  // Messages count as read by participants without progress.
  records.write("conversations", { ...record, progress: {} });
}
const getDueDay = ({ targetDate = "" }: TaskRecord) => targetDate;

function fillDirectConversations({ context, records, getStaffMember, timestampAt }: DemoFirm): void {
  const owner = getStaffMember(OWNER.name);
  for (const { colleague, unread, messages } of CONVERSATIONS) {
    const colleagueRecord = getStaffMember(colleague);
    for (const [days, time, from, body] of messages) {
      const clock = { ...context.clock, now: () => timestampAt(days, time) };
      const senderId = from === "owner" ? owner.id : colleagueRecord.id;
      // The conversation must be created at this time too, because no message can be older than its conversation.
      const conversation = findOrCreateDirectConversation({ ...context, clock }, records, [
        owner.id,
        colleagueRecord.id,
      ]);
      postMessage({ ...context, clock }, records, conversation, senderId, { kind: "text", body });
    }
    const { record } = findOrCreateDirectConversation(context, records, [owner.id, colleagueRecord.id]);
    const createProgress = (read: number) => ({ delivered: record.messageCount, read, archived: false });
    const progress = {
      [owner.id]: createProgress(record.messageCount - unread),
      [colleagueRecord.id]: createProgress(record.messageCount),
    };
    records.write("conversations", { ...record, progress });
  }
}

function fillGroupConversation({ context, records, getStaffMember, timestampAt }: DemoFirm): void {
  const client = records.list("clients").find(({ businessName }) => businessName === GROUP_CLIENT);
  if (!client) return;
  const [task] = records.list("tasks", { clientId: client.id }).filter(isOpen);
  for (const { sentAt, from, body, hasTask, requestedService } of GROUP_MESSAGES) {
    const conversation = findClientGroup(records, client);
    const sender = conversation.participants.find(({ name }) => name === from);
    if (!sender) continue;
    const clock = { ...context.clock, now: () => timestampAt(...sentAt) };
    postMessage({ ...context, clock }, records, conversation, sender.id, {
      kind: "text",
      body,
      taskIds: hasTask && task ? [task.id] : [],
      requestedServiceId: requestedService && records.find("services", { name: requestedService })?.id,
    });
  }
  // Only the owner hasn't read the last message yet.
  const { record } = findClientGroup(records, client);
  const progress = { delivered: record.messageCount, read: record.messageCount - 1, archived: false };
  records.write("conversations", { ...record, progress: { [getStaffMember(OWNER.name).id]: progress } });
}
