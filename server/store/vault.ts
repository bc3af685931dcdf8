import { createCipheriv, createDecipheriv, createHmac, randomBytes } from "node:crypto";
import { existsSync, readFileSync, renameSync, statSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { Refusal } from "./refusal";

/**
 * Encrypts what the firm entrusts to the server and wants back: passwords, mailboxes, secrets. Records hold it in a field
 * called `sealed`, by which the next start knows whether the key is still the right one. It is empty once that was lost.
 */
export interface Vault {
  seal: (text: string) => string;
  open: (sealed: string) => string;
  /** Tells the same text again. Without the key nobody can find out what it was, not even by trying. */
  digest: (text: string) => string;
}

const IV_BYTES = 12;
const TAG_BYTES = 16;

const KEY_BYTES = 32;
/** It lies beside the records, readable by the server alone. */
const keyIn = (folder: string) => join(folder, "vault.key");
export const hasKey = (folder: string): boolean =>
  statSync(keyIn(folder), { throwIfNoEntry: false })?.size === KEY_BYTES;

export function makeKey(folder: string): void {
  writeFileSync(keyIn(folder), randomBytes(KEY_BYTES), { mode: 0o600, flush: true });
}

/** Keeps a key that doesn't fit under another name. */
export function setKeyAside(folder: string): void {
  if (existsSync(keyIn(folder))) renameSync(keyIn(folder), `${keyIn(folder)}-${Date.now()}`);
}

export function openVault(folder: string): Vault {
  const key = readFileSync(keyIn(folder));
  return {
    seal: (text) => {
      const iv = randomBytes(IV_BYTES);
      const cipher = createCipheriv("aes-256-gcm", key, iv);
      const sealed = Buffer.concat([cipher.update(text, "utf8"), cipher.final()]);
      return Buffer.concat([iv, cipher.getAuthTag(), sealed]).toString("base64");
    },
    open: (sealed) => {
      if (!sealed) throw new Refusal("not_found", "This password isn't kept any more. Enter it again.");
      const bytes = Buffer.from(sealed, "base64");
      const decipher = createDecipheriv("aes-256-gcm", key, bytes.subarray(0, IV_BYTES));
      decipher.setAuthTag(bytes.subarray(IV_BYTES, IV_BYTES + TAG_BYTES));
      return (
        decipher.update(bytes.subarray(IV_BYTES + TAG_BYTES), undefined, "utf8") + decipher.final("utf8")
      );
    },
    digest: (text) => createHmac("sha256", key).update(text).digest("base64"),
  };
}
