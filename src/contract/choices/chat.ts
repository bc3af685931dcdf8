export const CHAT_CONVERSATION_KINDS = ["direct", "client_group"] as const;
export type ChatConversationKind = (typeof CHAT_CONVERSATION_KINDS)[number];

export const CHAT_MESSAGE_KINDS = ["text", "attachment", "voice", "system"] as const;
export type ChatMessageKind = (typeof CHAT_MESSAGE_KINDS)[number];

export const CHAT_ATTACHMENT_KINDS = ["file", "image", "voice"] as const;

/** In order: each status implies the ones before it. */
export const CHAT_MESSAGE_STATUSES = ["sent", "delivered", "read"] as const;
export type ChatMessageStatus = (typeof CHAT_MESSAGE_STATUSES)[number];

export const LONGEST_MESSAGE = 4000;

/** A member of the firm's staff, or a client's portal contact. */
export const CHAT_PARTICIPANT_TYPES = ["user", "contact"] as const;
export type ChatParticipantType = (typeof CHAT_PARTICIPANT_TYPES)[number];

/** Kavlo itself, which brings news in a conversation of its own and reads no answers. */
export const KAVLO = { id: "f4ad0bac-72a0-436b-8c1a-ea4c3b660ad7", name: "Kavlo" } as const;
