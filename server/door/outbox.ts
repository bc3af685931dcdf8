import { randomUUID } from "node:crypto";
import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { Clock } from "@server/store/clock";
import type { SentFile } from "@server/store/files";
import { Refusal } from "@server/store/refusal";
import type { Desk } from "./answers";

/** A text on its way to e-mail addresses or a mobile number. */
export interface Message {
  to: string;
  cc?: string;
  subject: string;
  text: string;
  /** Stands below the text, in a mail. */
  button?: { label: string; address: string };
  attachment?: SentFile;
}

const NOT_SENT =
  "Nothing was sent: Kavlo's server can't write into its outbox. Ask whoever looks after it to check the disk.";

/** Puts each message into a file of its own, in the folder from which messages are delivered. */
export function sendToOutbox(dataFolder: string, clock: Clock): Desk["send"] {
  const folder = join(dataFolder, "outbox");
  let number = 0;
  return (message) => {
    const name = `${clock.now().replace(/\D/g, "")}-${String(++number).padStart(6, "0")}.txt`;
    try {
      mkdirSync(folder, { recursive: true, mode: 0o700 });
      writeFileSync(join(folder, name), written(message), { mode: 0o600 });
    } catch (error) {
      console.error(error);
      throw new Refusal("server_error", NOT_SENT);
    }
  };
}

function written({ to, cc, subject, text, button, attachment }: Message): string {
  // A line break would begin another head line.
  const head = `To: ${to}\n${cc ? `Cc: ${cc}\n` : ""}Subject: ${subject.replace(/\s+/g, " ")}\n`;
  if (attachment) return `${head}${withFile(text, attachment)}\n`;
  return `${head}${button ? withButton(text, button) : `\n${text}`}\n`;
}

const LINE_OF_BASE64 = /.{1,76}/g;

function withFile(text: string, { fileName, mimeType, base64Data }: SentFile): string {
  const boundary = randomUUID();
  return `MIME-Version: 1.0
Content-Type: multipart/mixed; boundary="${boundary}"

--${boundary}
Content-Type: text/plain; charset=utf-8

${text}

--${boundary}
Content-Type: ${mimeType}
Content-Disposition: attachment; filename="${fileName}"
Content-Transfer-Encoding: base64

${base64Data.match(LINE_OF_BASE64)?.join("\n")}

--${boundary}--`;
}

const inHtml = (text: string) =>
  text.replace(/[&<>"]/g, (sign) => `&#${sign.charCodeAt(0)};`).replace(/\n/g, "<br>\n");

const BUTTON_STYLE =
  "display:inline-block;padding:10px 18px;border-radius:6px;background:#2a56d8;color:#fff;text-decoration:none";

/** The same text twice, since only HTML has buttons and not every program shows HTML. */
function withButton(text: string, { label, address }: NonNullable<Message["button"]>): string {
  const boundary = randomUUID();
  const link = `<a href="${inHtml(address)}" style="${BUTTON_STYLE}">${inHtml(label)}</a>`;
  return `MIME-Version: 1.0
Content-Type: multipart/alternative; boundary="${boundary}"

--${boundary}
Content-Type: text/plain; charset=utf-8

${text}

${label}: ${address}

--${boundary}
Content-Type: text/html; charset=utf-8

<p>${inHtml(text)}</p>
<p>${link}</p>

--${boundary}--`;
}
