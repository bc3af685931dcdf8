import type { UploadedFile } from "@server/store/files";
import { type EncodedMail, encodeMail } from "./encodeMail";

/**
 * A mail that the server writes, such as a sign-in code, an invoice or a reminder. If `to` is a mobile number, it is a
 * text message.
 */
export interface ServerMail {
  to: readonly string[];
  cc?: readonly string[];
  /** The name of the firm that sends the mail. By default, Kavlo is named as sender. */
  from?: string;
  replyTo?: string;
  subject: string;
  text: string;
  /** A link below the text. */
  button?: { label: string; address: string };
  attachment?: UploadedFile;
}

const escapeHtml = (text: string) =>
  text.replace(/[&<>"]/g, (character) => `&#${character.charCodeAt(0)};`).replace(/\n/g, "<br>\n");

const BUTTON_STYLE =
  "display:inline-block;padding:10px 18px;border-radius:6px;background:#2a56d8;color:#fff;text-decoration:none";

export function encodeServerMail(
  { from = "Kavlo", subject, text, button, attachment, ...mail }: ServerMail,
  senderAddress: string,
  date: string,
): Promise<EncodedMail> {
  return encodeMail({
    ...mail,
    from: { name: from, address: senderAddress },
    // A line break in the subject would start another header.
    subject: subject.replace(/\s+/g, " "),
    attachments: attachment && [attachment],
    date,
    // Mails with a button contain the text twice, because plain text has no buttons, and some mail programs show no
    // HTML.
    ...(button
      ? {
          text: `${text}\n\n${button.label}: ${button.address}`,
          html: `<p>${escapeHtml(text)}</p>\n<p><a href="${escapeHtml(button.address)}" style="${BUTTON_STYLE}">${escapeHtml(button.label)}</a></p>`,
        }
      : { text }),
  });
}
