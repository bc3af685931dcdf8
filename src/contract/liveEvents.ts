import { chatMessageSchema, chatMessageStatusSchema } from "./chat";
import { boolean, fixed, listOf, object, oneOf, type Read, tagged, text, uuid } from "./fields";

/** Where a click on a notification leads. */
export const desktopNotificationTargetSchema = tagged(
  "kind",
  object({ kind: fixed("task"), taskId: uuid(), title: text() }),
  object({ kind: fixed("actionCenter") }),
  object({ kind: fixed("home") }),
);
export type DesktopNotificationTarget = Read<typeof desktopNotificationTargetSchema>;

export const desktopNotificationSchema = object({
  kind: oneOf([
    "task.assigned",
    "task.comment",
    "leave.decided",
    "reimbursement.decided",
    "notice.posted",
    "portal.upload",
  ]),
  title: text(),
  body: text(),
  target: desktopNotificationTargetSchema,
});
export type DesktopNotification = Read<typeof desktopNotificationSchema>;

/** What the server tells connected windows. Nobody checks it on the way. */
export const chatSocketEventSchema = tagged(
  "type",
  object({ type: fixed("message.new"), message: chatMessageSchema }),
  /** Replaces a message that is held, and never adds one. */
  object({ type: fixed("message.updated"), message: chatMessageSchema }),
  /** Read up to and including the message. */
  object({ type: fixed("conversation.read"), conversationId: uuid(), userId: uuid(), messageId: uuid() }),
  object({ type: fixed("presence.update"), userId: uuid(), online: boolean() }),
  object({ type: fixed("typing"), conversationId: uuid(), userId: uuid() }),
  object({ type: fixed("message.deleted"), conversationId: uuid(), messageId: uuid() }),
  /** Every message up to and including this one has at least this status. */
  object({
    type: fixed("message.status"),
    conversationId: uuid(),
    upToMessageId: uuid(),
    status: chatMessageStatusSchema,
  }),
  /** Follows every connection, the first and each new one. */
  object({ type: fixed("session.ready"), onlineUserIds: listOf(uuid()) }),
  /** `resource` is an area of the API as its paths write it, such as "tasks" or "portal/documents". */
  object({ type: fixed("data.changed"), resource: text() }),
  /** For this user alone. */
  object({ type: fixed("notify"), notification: desktopNotificationSchema }),
);
export type ChatSocketEvent = Read<typeof chatSocketEventSchema>;
