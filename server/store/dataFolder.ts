import { chmodSync, readdirSync } from "node:fs";
import { join } from "node:path";

/** PAN and Aadhaar numbers lie here, so nobody else who uses the machine may read them. */
export function closeToOthers(dataFolder: string): void {
  chmodSync(dataFolder, 0o700);
  // The vault's key and the messages are written like this from the start.
  for (const file of readdirSync(dataFolder)) {
    if (file.startsWith("kavlo.db")) chmodSync(join(dataFolder, file), 0o600);
  }
}
