import { otpCode } from "./auth";
import { boolean, emptyOutputSchema, number, object, text, uuid } from "./fields";
import { post } from "./operation";

/** Stores an encrypted secret for a record of any type. */
export const storeSecretInputSchema = object({
  /** The type of the record with the id `ownerId`. */
  ownerType: text({ min: 1, max: 100 }),
  ownerId: uuid(),
  label: text({ min: 1, max: 200 }),
  plaintext: text({ min: 1, max: 10_000 }),
});
export const storeSecretOutputSchema = object({ id: uuid() });

export const revealSecretInputSchema = object({ secretId: uuid() });
export const revealSecretOutputSchema = object({ label: text(), plaintext: text() });

export const stepUpRequestOutputSchema = object({
  challengeId: uuid(),
  maskedIdentifier: text(),
  expiresInSeconds: number(),
});
export const stepUpVerifyInputSchema = object({ challengeId: uuid(), code: otpCode() });
export const stepUpVerifyOutputSchema = object({ verified: boolean() });

export const vaultOperations = {
  "vault.storeSecret": post("/v1/vault/secrets", storeSecretInputSchema, storeSecretOutputSchema),
  "vault.revealSecret": post("/v1/vault/secrets/reveal", revealSecretInputSchema, revealSecretOutputSchema),
  "vault.stepUpRequest": post("/v1/vault/step-up/request", emptyOutputSchema, stepUpRequestOutputSchema),
  "vault.stepUpVerify": post("/v1/vault/step-up/verify", stepUpVerifyInputSchema, stepUpVerifyOutputSchema),
};
