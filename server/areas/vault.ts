import { randomUUID } from "node:crypto";
import { answers } from "@server/answers";
import { checkCode, sendCode } from "@server/codes";
import { Refusal } from "@server/refusal";
import type { vaultOperations } from "@/contract/vault";

/** How long a confirmation by code lets its session reveal secrets. */
const STEPPED_UP_SECONDS = 15 * 60;

export const vault = answers<typeof vaultOperations>({
  "vault.storeSecret": {
    right: "passwords:create",
    run: ({ firm, vault }, { plaintext, ...secret }) => {
      const id = randomUUID();
      const summary = `stored the secret ${secret.label}`;
      firm.change(
        "secrets",
        { ...secret, id, sealed: vault.seal(plaintext) },
        { action: "secret.created", summary },
      );
      return { id };
    },
  },
  "vault.revealSecret": {
    right: "passwords:reveal",
    run: ({ store, firm, vault, clock, sessionId }, { secretId }) => {
      const session = store.server.get("sessions", sessionId);
      if (!session?.steppedUpUntil || session.steppedUpUntil <= clock.now()) {
        throw new Refusal("forbidden", "Confirm with a one-time code first.");
      }
      const { label, sealed } = firm.need("secrets", secretId, "This secret");
      firm.log({ action: "secret.revealed", entityId: secretId, summary: `revealed the secret ${label}` });
      return { label, plaintext: vault.open(sealed) };
    },
  },
  "vault.stepUpRequest": {
    right: "member",
    run: (request) => {
      const { email, id } = request.caller;
      const { resendAfterSeconds: _, ...challenge } = sendCode(request, {
        purpose: "stepUp",
        identifier: email,
        deviceId: id,
      });
      return challenge;
    },
  },
  "vault.stepUpVerify": {
    right: "member",
    run: (request, { challengeId, code }) => {
      const { store, clock, sessionId, caller } = request;
      checkCode(request, { challengeId, code, purpose: "stepUp", deviceId: caller.id });
      const session = store.server.need("sessions", sessionId, "This sign-in");
      store.server.write("sessions", { ...session, steppedUpUntil: clock.in(STEPPED_UP_SECONDS) });
      return { verified: true };
    },
  },
});
