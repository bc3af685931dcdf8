const MB = 1024 * 1024;
const MOST_MB = 25;

/** Why a mail of so many bytes can't be sent. */
export const mailSizeError = (bytes: number): string | undefined =>
  bytes > MOST_MB * MB
    ? `With its attachments this mail has ${Math.ceil(bytes / MB)} MB. Mail servers take ${MOST_MB} MB: leave something out, or send it in two.`
    : undefined;
