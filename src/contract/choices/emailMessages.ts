export const EMAIL_FOLDERS = ["INBOX", "Sent", "Drafts", "Spam", "All Mail", "Trash"] as const;
export type EmailFolder = (typeof EMAIL_FOLDERS)[number];

/** Searches across "All Mail" that screens offer beside the folders. */
export const EMAIL_PSEUDO_FOLDERS = ["Starred", "Important"] as const;
export type EmailPseudoFolder = (typeof EMAIL_PSEUDO_FOLDERS)[number];

/** So many characters may the text of a mail have, with the pictures that stand in it. */
export const LONGEST_MAIL = 200_000;
