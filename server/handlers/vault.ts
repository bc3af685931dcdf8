import { defineHandlers } from "@server/api/defineHandlers";
import { redeemCode, sendOneTimeCodes } from "@server/api/oneTimeCodes";
import { Refusal } from "@server/store/refusal";
import type { vaultOperations } from "@/contract/vault";

/** How long secrets can be shown in a session after the user has entered a one-time code. */
const STEPPED_UP_SECONDS = 15 * 60;

export const vault = defineHandlers<typeof vaultOperations>({
  "vault.storeSecret": {
    right: "passwords:create",
    run: ({ firm, caller, vault }, { plaintext, ...secret }) => {
      const { id } = firm.add("secrets", { ...secret, userId: caller.id, sealed: vault.encrypt(plaintext) });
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
      const secret = firm.getOrThrow("secrets", secretId);
      firm.log("secrets", secret, { happened: "revealed", summary: `revealed the secret ${secret.label}` });
      return { label: secret.label, plaintext: vault.decrypt(secret.sealed) };
    },
  },
  "vault.stepUpRequest": {
    right: "anyStaff",
    run: async (request) => {
      const { email, id, firmId } = request.caller;
      const { resendAfterSeconds: _, ...challenge } = await sendOneTimeCodes(
        request,
        { purpose: "stepUp", identifier: email, deviceId: id },
        [{ userId: id, firmId, to: email }],
      );
      return challenge;
    },
  },
  "vault.stepUpVerify": {
    right: "anyStaff",
    run: (request, { challengeId, code }) => {
      const { store, clock, sessionId, caller } = request;
      redeemCode(request, { challengeId, code, purpose: "stepUp", deviceId: caller.id });
      const session = store.server.getOrThrow("sessions", sessionId);
      store.server.write("sessions", {
        ...session,
        steppedUpUntil: clock.secondsFromNow(STEPPED_UP_SECONDS),
      });
      return { verified: true };
    },
  },
});
