import { createCipheriv, createDecipheriv, randomBytes } from "node:crypto";
import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { SafeStorage } from "electron";
import { app } from "./app";

const algorithm = "aes-256-gcm";

/** A key of its own for each data folder, made at first use. */
function key(): Buffer {
  const file = join(app.getPath("userData"), "safe-storage.key");
  try {
    return readFileSync(file);
  } catch {
    const made = randomBytes(32);
    writeFileSync(file, made, { mode: 0o600 });
    return made;
  }
}

async function ready() {
  if (!app.isReady()) throw new Error("safeStorage cannot be used before app is ready");
}

export const safeStorage = {
  isAsyncEncryptionAvailable: async () => app.isReady(),
  getSelectedStorageBackend: () => "gnome_libsecret" as const,
  async encryptStringAsync(text: string) {
    await ready();
    const start = randomBytes(12);
    const cipher = createCipheriv(algorithm, key(), start);
    const body = Buffer.concat([cipher.update(text, "utf8"), cipher.final()]);
    return Buffer.concat([start, cipher.getAuthTag(), body]);
  },
  async decryptStringAsync(encrypted: Buffer) {
    await ready();
    const decipher = createDecipheriv(algorithm, key(), encrypted.subarray(0, 12));
    decipher.setAuthTag(encrypted.subarray(12, 28));
    const result = Buffer.concat([decipher.update(encrypted.subarray(28)), decipher.final()]).toString(
      "utf8",
    );
    return { result, shouldReEncrypt: false };
  },
} satisfies Partial<SafeStorage>;
