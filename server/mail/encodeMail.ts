import type { UploadedFile } from "@server/store/files";
import { createTransport } from "nodemailer";
import { removeDirectionMarks } from "@/contract/constants/files";

/** What a mail says, and to whom. */
export interface MailFields {
  from: { name: string; address: string };
  /** Where answers go, when not to the sender. */
  replyTo?: string;
  to: readonly string[];
  cc?: readonly string[];
  bcc?: readonly string[];
  subject: string;
  text?: string;
  html?: string;
  /** The Message-Id of the mail that it answers. */
  inReplyTo?: string;
  attachments?: readonly UploadedFile[];
  /** The instant of its writing. */
  date: string;
}

/** A mail as it travels. */
export interface EncodedMail {
  bytes: Buffer;
  envelope: { from: string | false; to: string[] };
  messageId: string;
}

const writer = createTransport({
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
  ...letter
}: MailFields): Promise<EncodedMail> {
  const { message, envelope, messageId } = await writer.sendMail({
    ...letter,
    html,
    // Without any text an attachment would be the mail itself.
    text: text || html ? text : " ",
    to: [...to],
    cc: [...(cc ?? [])],
    // Blind copies stand here alone: in the head everybody would read who has one.
    envelope: { from: letter.from.address, to: [...to, ...(cc ?? []), ...(bcc ?? [])] },
    inReplyTo,
    references: inReplyTo,
    // Most programs show no picture that stands in the text itself.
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
