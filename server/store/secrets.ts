import { createHash, randomBytes, randomInt } from "node:crypto";

/** What is kept of a token or a code: enough to know it again, useless to whoever reads the file. */
export const hashOf = (secret: string): string => createHash("sha256").update(secret).digest("hex");

export const newToken = (): string => randomBytes(32).toString("base64url");
export const newCode = (): string => String(randomInt(1_000_000)).padStart(6, "0");
