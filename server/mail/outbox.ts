import { mkdir, open, rename, rm } from "node:fs/promises";
import { join } from "node:path";
import type { Clock } from "@server/store/clock";
import { MailServiceUnavailableError } from "./mailErrors";
import { encodeServerMail, type ServerMail } from "./serverMail";

const WRITE_FAILED_MESSAGE =
  "Nothing was sent, because Kavlo's server can't write to its outbox. Ask the person who manages the server to check the disk.";

export const outboxFolder = (dataFolder: string): string => join(dataFolder, "outbox");

/**
 * Returns a function that writes each of the server's own mails to a file in the outbox folder. It is used without a
 * mail relay, so another program must deliver these files.
 */
export function createOutboxSender(
  { dataFolder, senderAddress }: { dataFolder: string; senderAddress: string },
  clock: Clock,
): (mail: ServerMail) => Promise<void> {
  const folder = outboxFolder(dataFolder);
  let number = 0;
  return async (mail) => {
    const name = `${clock.now().replace(/\D/g, "")}-${String(++number).padStart(6, "0")}.txt`;
    const content = hasOnlyEmailAddresses(mail)
      ? (await encodeServerMail(mail, senderAddress, clock.now())).bytes
      : `To: ${mail.to}\nSubject: ${mail.subject}\n\n${mail.text}\n`;
    const temporaryFile = join(folder, `.${name}`);
    try {
      await mkdir(folder, { recursive: true, mode: 0o700 });
      const file = await open(temporaryFile, "w", 0o600);
      try {
        await file.writeFile(content);
        await file.sync();
      } finally {
        await file.close();
      }
      // The file gets its name only after it is completely on disk, so the delivering program never reads half a mail.
      await rename(temporaryFile, join(folder, name));
    } catch (error) {
      console.error(error);
      await rm(temporaryFile, { force: true }).catch(() => {});
      throw new MailServiceUnavailableError("server_error", WRITE_FAILED_MESSAGE);
    }
  };
}

/**
 * Sign-in codes can also go to a mobile number, as a text message. Its file in the outbox isn't a mail, but contains
 * the number and the text.
 */
const hasOnlyEmailAddresses = ({ to }: ServerMail) => to.every((address) => address.includes("@"));
