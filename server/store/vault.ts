import { createCipheriv, createDecipheriv, createHmac, randomBytes } from "node:crypto";
import { existsSync, readFileSync, renameSync, statSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { Refusal } from "./refusal";

/**
 * Encrypts passwords and other secrets that users want to read again. Records store them in the field `sealed`, which
 * is empty after the key was lost. When the server starts, it decrypts one of them to check the key.
 */
export interface Vault {
  encrypt: (text: string) => string;
  decrypt: (encryptedText: string) => string;
  /** Returns the same digest for the same text. Without the key, nobody can find the text by trying. */
  digest: (text: string) => string;
}

const IV_BYTES = 12;
const TAG_BYTES = 16;

const KEY_BYTES = 32;
/** The key is stored beside the database. Only the server's system user may read it. */
const vaultKeyPath = (folder: string) => join(folder, "vault.key");
export const hasVaultKey = (folder: string): boolean =>
  statSync(vaultKeyPath(folder), { throwIfNoEntry: false })?.size === KEY_BYTES;

export function createVaultKey(folder: string): void {
  writeFileSync(vaultKeyPath(folder), randomBytes(KEY_BYTES), { mode: 0o600, flush: true });
}

export function renameOldVaultKey(folder: string): void {
  if (existsSync(vaultKeyPath(folder)))
    renameSync(vaultKeyPath(folder), `${vaultKeyPath(folder)}-${Date.now()}`);
}

export function openVault(folder: string): Vault {
  const key = readFileSync(vaultKeyPath(folder));
  return {
    encrypt: (text) => {
      const iv = randomBytes(IV_BYTES);
      const cipher = createCipheriv("aes-256-gcm", key, iv);
      const encryptedText = Buffer.concat([cipher.update(text, "utf8"), cipher.final()]);
      return Buffer.concat([iv, cipher.getAuthTag(), encryptedText]).toString("base64");
    },
    decrypt: (encryptedText) => {
      if (!encryptedText)
        throw new Refusal("not_found", "This password isn't stored any more. Enter it again.");
      const bytes = Buffer.from(encryptedText, "base64");
      const decipher = createDecipheriv("aes-256-gcm", key, bytes.subarray(0, IV_BYTES));
      decipher.setAuthTag(bytes.subarray(IV_BYTES, IV_BYTES + TAG_BYTES));
      return (
        decipher.update(bytes.subarray(IV_BYTES + TAG_BYTES), undefined, "utf8") + decipher.final("utf8")
      );
    },
    digest: (text) => createHmac("sha256", key).update(text).digest("base64"),
  };
}
