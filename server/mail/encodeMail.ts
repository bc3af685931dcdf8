import type { UploadedFile } from "@server/store/files";
import { createTransport } from "nodemailer";
import { removeDirectionMarks } from "@/contract/constants/files";

export interface MailFields {
  from: { name: string; address: string };
  /** The address for replies. By default, they go to the sender. */
  replyTo?: string;
  to: readonly string[];
  cc?: readonly string[];
  bcc?: readonly string[];
  subject: string;
  text?: string;
  html?: string;
  /** The `Message-ID` of the mail to which this one replies. */
  inReplyTo?: string;
  attachments?: readonly UploadedFile[];
  /** A timestamp. */
  date: string;
}

/** A mail in the MIME format, in which mail servers transfer it. */
export interface EncodedMail {
  bytes: Buffer;
  envelope: { from: string | false; to: string[] };
  messageId: string;
}

const mimeEncoder = createTransport({
  streamTransport: true,
  buffer: true,
  newline: "windows",
  disableFileAccess: true,
  disableUrlAccess: true,
});

export async function encodeMail({
  to,
  cc,
  bcc,
  attachments,
  inReplyTo,
  text,
  html,
  ...otherFields
}: MailFields): Promise<EncodedMail> {
  const { message, envelope, messageId } = await mimeEncoder.sendMail({
    ...otherFields,
    html,
    // If the mail had no text, its attachment would become the text.
    text: text || html ? text : " ",
    to: [...to],
    cc: [...(cc ?? [])],
    // Only the envelope contains the `bcc` addresses, because all recipients can read the headers.
    envelope: { from: otherFields.from.address, to: [...to, ...(cc ?? []), ...(bcc ?? [])] },
    inReplyTo,
    references: inReplyTo,
    // Images with a data URL become attachments of the text, because most mail programs don't show data URLs.
    attachDataUrls: true,
    attachments: attachments?.map(({ fileName, mimeType, base64Data }) => ({
      filename: removeDirectionMarks(fileName),
      contentType: mimeType,
      content: base64Data,
      encoding: "base64",
    })),
  });
  return { bytes: message as Buffer, envelope, messageId };
}
