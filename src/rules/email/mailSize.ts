const MB = 1024 * 1024;
const MAX_MB = 25;

/** The error for a mail that is too large, or undefined. */
export const mailSizeError = (bytes: number): string | undefined =>
  bytes > MAX_MB * MB
    ? `With its attachments, this mail has ${Math.ceil(bytes / MB)} MB. Mail servers accept at most ${MAX_MB} MB. Remove an attachment, or send several mails.`
    : undefined;
