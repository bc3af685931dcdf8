import { createCipheriv, createDecipheriv, randomBytes } from "node:crypto";
import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { SafeStorage } from "electron";
import { app } from "./app";

const ALGORITHM = "aes-256-gcm";

/** Each data folder has its own key, which is created on first use. */
function getOrCreateKey(): Buffer {
  const file = join(app.getPath("userData"), "safe-storage.key");
  try {
    return readFileSync(file);
  } catch {
    const newKey = randomBytes(32);
    writeFileSync(file, newKey, { mode: 0o600 });
    return newKey;
  }
}

async function checkIsReady() {
  if (!app.isReady()) throw new Error("safeStorage cannot be used before app is ready");
}

export const safeStorage = {
  isAsyncEncryptionAvailable: async () => app.isReady(),
  getSelectedStorageBackend: () => "gnome_libsecret" as const,
  async encryptStringAsync(text: string) {
    await checkIsReady();
    const initializationVector = randomBytes(12);
    const cipher = createCipheriv(ALGORITHM, getOrCreateKey(), initializationVector);
    const encryptedText = Buffer.concat([cipher.update(text, "utf8"), cipher.final()]);
    return Buffer.concat([initializationVector, cipher.getAuthTag(), encryptedText]);
  },
  async decryptStringAsync(encrypted: Buffer) {
    await checkIsReady();
    const decipher = createDecipheriv(ALGORITHM, getOrCreateKey(), encrypted.subarray(0, 12));
    decipher.setAuthTag(encrypted.subarray(12, 28));
    const result = Buffer.concat([decipher.update(encrypted.subarray(28)), decipher.final()]).toString(
      "utf8",
    );
    return { result, shouldReEncrypt: false };
  },
} satisfies Partial<SafeStorage>;
