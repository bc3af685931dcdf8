import { createHash, randomBytes, randomInt } from "node:crypto";

/** Only hashes of tokens and codes are stored, so that nobody can sign in with those from a stolen database. */
export const hashSecret = (secret: string): string => createHash("sha256").update(secret).digest("hex");

export const createToken = (): string => randomBytes(32).toString("base64url");
export const createOneTimeCode = (): string => String(randomInt(1_000_000)).padStart(6, "0");
