import { createCipheriv, createDecipheriv, createHmac, randomBytes } from "node:crypto";
import { existsSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";

/** Encrypts what the firm entrusts to the server and wants back: passwords, mailboxes, secrets. */
export interface Vault {
  seal: (text: string) => string;
  open: (sealed: string) => string;
  /** Tells the same text again. Without the key nobody can find out what it was, not even by trying. */
  digest: (text: string) => string;
}

const IV_BYTES = 12;
const TAG_BYTES = 16;

/** The key is made at the first start and lies beside the records, readable by the server alone. */
export function openVault(dataFolder: string): Vault {
  const file = join(dataFolder, "vault.key");
  if (!existsSync(file)) writeFileSync(file, randomBytes(32), { mode: 0o600, flag: "wx" });
  const key = readFileSync(file);
  return {
    seal: (text) => {
      const iv = randomBytes(IV_BYTES);
      const cipher = createCipheriv("aes-256-gcm", key, iv);
      const sealed = Buffer.concat([cipher.update(text, "utf8"), cipher.final()]);
      return Buffer.concat([iv, cipher.getAuthTag(), sealed]).toString("base64");
    },
    open: (sealed) => {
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
