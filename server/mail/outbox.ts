import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { Clock } from "@server/store/clock";
import { Refusal } from "@server/store/refusal";
import { type Message, writeMessage } from "./message";

const NOT_SENT =
  "Nothing was sent: Kavlo's server can't write into its outbox. Ask whoever looks after it to check the disk.";

/** Puts each message into a file of its own, in the folder from which messages are delivered. */
export function sendToOutbox(
  { dataFolder, senderAddress }: { dataFolder: string; senderAddress: string },
  clock: Clock,
): (message: Message) => Promise<void> {
  const folder = join(dataFolder, "outbox");
  let number = 0;
  return async (message) => {
    const content = isMail(message)
      ? (await writeMessage(message, senderAddress, clock.now())).bytes
      : `To: ${message.to}\nSubject: ${message.subject}\n\n${message.text}\n`;
    const name = `${clock.now().replace(/\D/g, "")}-${String(++number).padStart(6, "0")}.txt`;
    try {
      mkdirSync(folder, { recursive: true, mode: 0o700 });
      writeFileSync(join(folder, name), content, { mode: 0o600 });
    } catch (error) {
      console.error(error);
      throw new Refusal("server_error", NOT_SENT);
    }
  };
}

/** A mobile number gets a short text instead. */
const isMail = ({ to }: Message) => to.every((address) => address.includes("@"));
