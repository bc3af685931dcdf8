import { mkdir, open, rename, rm } from "node:fs/promises";
import { join } from "node:path";
import type { Clock } from "@server/store/clock";
import { MailServiceUnavailableError } from "./mailErrors";
import { encodeServerMail, type ServerMail } from "./serverMail";

const NOT_SENT =
  "Nothing was sent: Kavlo's server can't write into its outbox. Ask whoever looks after it to check the disk.";

export const outboxFolder = (dataFolder: string): string => join(dataFolder, "outbox");

/** Puts each message into a file of its own, in the folder from which messages are delivered. */
export function createOutboxSender(
  { dataFolder, senderAddress }: { dataFolder: string; senderAddress: string },
  clock: Clock,
): (message: ServerMail) => Promise<void> {
  const folder = outboxFolder(dataFolder);
  let number = 0;
  return async (message) => {
    const name = `${clock.now().replace(/\D/g, "")}-${String(++number).padStart(6, "0")}.txt`;
    const content = isMail(message)
      ? (await encodeServerMail(message, senderAddress, clock.now())).bytes
      : `To: ${message.to}\nSubject: ${message.subject}\n\n${message.text}\n`;
    const begun = join(folder, `.${name}`);
    try {
      await mkdir(folder, { recursive: true, mode: 0o700 });
      const file = await open(begun, "w", 0o600);
      try {
        await file.writeFile(content);
        await file.sync();
      } finally {
        await file.close();
      }
      // Whoever delivers finds whole messages only, and what counts as sent outlasts a power cut.
      await rename(begun, join(folder, name));
    } catch (error) {
      console.error(error);
      await rm(begun, { force: true }).catch(() => {});
      throw new MailServiceUnavailableError("server_error", NOT_SENT);
    }
  };
}

/** A mobile number gets a short text instead. */
const isMail = ({ to }: ServerMail) => to.every((address) => address.includes("@"));
