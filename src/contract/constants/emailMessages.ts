export const EMAIL_FOLDERS = ["INBOX", "Sent", "Drafts", "Spam", "All Mail", "Trash"] as const;
export type EmailFolder = (typeof EMAIL_FOLDERS)[number];

/** These are searches in "All Mail", but the app shows them like folders. */
export const EMAIL_PSEUDO_FOLDERS = ["Starred", "Important"] as const;
export type EmailPseudoFolder = (typeof EMAIL_PSEUDO_FOLDERS)[number];

/** The maximum length of a mail's HTML in characters, including the images in it. */
export const MAX_MAIL_LENGTH = 200_000;
