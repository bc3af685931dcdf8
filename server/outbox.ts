import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { Desk } from "./answers";
import type { Clock } from "./clock";

/** Puts each message into a file of its own, in the folder from which messages are delivered. */
export function sendToOutbox(dataFolder: string, clock: Clock): Desk["send"] {
  const folder = join(dataFolder, "outbox");
  let number = 0;
  return ({ to, subject, text }) => {
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    const name = `${clock.now().replace(/\D/g, "")}-${String(++number).padStart(6, "0")}.txt`;
    writeFileSync(join(folder, name), `To: ${to}\nSubject: ${subject}\n\n${text}\n`, { mode: 0o600 });
  };
}
