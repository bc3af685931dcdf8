import type { UploadedFile } from "@server/store/files";
import { type EncodedMail, encodeMail } from "./encodeMail";

/** What Kavlo sends for a firm, or on its own behalf, to e-mail addresses or a mobile number. */
export interface ServerMail {
  to: readonly string[];
  cc?: readonly string[];
  /** The firm that it is from. */
  from?: string;
  /** Where the firm wants its answers. */
  replyTo?: string;
  subject: string;
  text: string;
  /** Stands below the text. */
  button?: { label: string; address: string };
  attachment?: UploadedFile;
}

const inHtml = (text: string) =>
  text.replace(/[&<>"]/g, (sign) => `&#${sign.charCodeAt(0)};`).replace(/\n/g, "<br>\n");

const BUTTON_STYLE =
  "display:inline-block;padding:10px 18px;border-radius:6px;background:#2a56d8;color:#fff;text-decoration:none";

/** Writes it as a mail from this address. */
export function encodeServerMail(
  { from = "Kavlo", subject, text, button, attachment, ...message }: ServerMail,
  address: string,
  date: string,
): Promise<EncodedMail> {
  return encodeMail({
    ...message,
    from: { name: from, address },
    // A line break would begin another head line.
    subject: subject.replace(/\s+/g, " "),
    attachments: attachment && [attachment],
    date,
    // The same text twice, since only HTML has buttons and not every program shows HTML.
    ...(button
      ? {
          text: `${text}\n\n${button.label}: ${button.address}`,
          html: `<p>${inHtml(text)}</p>\n<p><a href="${inHtml(button.address)}" style="${BUTTON_STYLE}">${inHtml(button.label)}</a></p>`,
        }
      : { text }),
  });
}
