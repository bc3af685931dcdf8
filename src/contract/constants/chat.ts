export const CHAT_CONVERSATION_KINDS = ["direct", "client_group"] as const;
export type ChatConversationKind = (typeof CHAT_CONVERSATION_KINDS)[number];

export const CHAT_MESSAGE_KINDS = ["text", "attachment", "voice", "system"] as const;
export type ChatMessageKind = (typeof CHAT_MESSAGE_KINDS)[number];

export const CHAT_ATTACHMENT_KINDS = ["file", "image", "voice"] as const;

/** In ascending order: a message with the status "read" was also delivered. */
export const CHAT_MESSAGE_STATUSES = ["sent", "delivered", "read"] as const;
export type ChatMessageStatus = (typeof CHAT_MESSAGE_STATUSES)[number];

export const MAX_MESSAGE_LENGTH = 4000;

/** A "user" is a staff member, a "contact" belongs to a client and uses the client portal. */
export const CHAT_PARTICIPANT_TYPES = ["user", "contact"] as const;
export type ChatParticipantType = (typeof CHAT_PARTICIPANT_TYPES)[number];

/** The sender of system messages, to which users can't reply. */
export const KAVLO_SENDER = { id: "f4ad0bac-72a0-436b-8c1a-ea4c3b660ad7", name: "Kavlo" } as const;
