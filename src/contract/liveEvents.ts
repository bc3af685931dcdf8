import { chatMessageSchema, chatMessageStatusSchema } from "./chat";
import { boolean, type Infer, listOf, literal, object, oneOf, taggedUnion, text, uuid } from "./fields";

/** What a click on the notification opens. */
export const desktopNotificationTargetSchema = taggedUnion(
  "kind",
  object({ kind: literal("task"), taskId: uuid(), title: text() }),
  object({ kind: literal("actionCenter") }),
  object({ kind: literal("home") }),
);
export type DesktopNotificationTarget = Infer<typeof desktopNotificationTargetSchema>;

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
export type DesktopNotification = Infer<typeof desktopNotificationSchema>;

/** Events that the server sends to connected windows. The app doesn't validate them. */
export const chatSocketEventSchema = taggedUnion(
  "type",
  object({ type: literal("message.new"), message: chatMessageSchema }),
  /** Replaces a message. Windows that haven't loaded the message ignore the event. */
  object({ type: literal("message.updated"), message: chatMessageSchema }),
  /** The user has read all messages up to and including `messageId`. */
  object({ type: literal("conversation.read"), conversationId: uuid(), userId: uuid(), messageId: uuid() }),
  object({ type: literal("presence.update"), userId: uuid(), online: boolean() }),
  object({ type: literal("typing"), conversationId: uuid(), userId: uuid() }),
  object({ type: literal("message.deleted"), conversationId: uuid(), messageId: uuid() }),
  /** All messages up to and including `upToMessageId` have at least this status. */
  object({
    type: literal("message.status"),
    conversationId: uuid(),
    upToMessageId: uuid(),
    status: chatMessageStatusSchema,
  }),
  /** Sent after each connection and reconnection. */
  object({ type: literal("session.ready"), onlineUserIds: listOf(uuid()) }),
  /** `resource` is a key of `AFFECTED`, such as "tasks", or `SIGHT`. */
  object({ type: literal("data.changed"), resource: text() }),
  /** Sent only to the user for whom the notification is. */
  object({ type: literal("notify"), notification: desktopNotificationSchema }),
);
export type ChatSocketEvent = Infer<typeof chatSocketEventSchema>;
