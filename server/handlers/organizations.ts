import { randomUUID } from "node:crypto";
import { findVerifiedAccount } from "@server/api/accountLookup";
import { defineHandlers, type ServerContext } from "@server/api/defineHandlers";
import { redeemCode, sendOneTimeCodes } from "@server/api/oneTimeCodes";
import { createFirm } from "@server/business/firms";
import { normalizeEmail } from "@server/store/identifiers";
import { Refusal } from "@server/store/refusal";
import { normalizeMobileNumber } from "@/contract/mobileNumber";
import type { organizationOperations } from "@/contract/organizations";
import { signIn } from "./auth";

function checkNotRegistered(context: ServerContext, email: string, mobile?: string): void {
  if (findVerifiedAccount(context, email))
    throw new Refusal("conflict", "This e-mail address is already registered. Sign in with it instead.");
  if (mobile && findVerifiedAccount(context, mobile)) {
    throw new Refusal(
      "conflict",
      "This mobile number is already registered. Sign in with it, or leave this field empty.",
    );
  }
}

export const organizations = defineHandlers<typeof organizationOperations>({
  "organizations.registerRequestOtp": {
    right: "public",
    run: ({ network, ...context }, { email, deviceId }) => {
      const identifier = normalizeEmail(email);
      checkNotRegistered(context, identifier);
      // The code needs the id of its recipient, so the owner gets an id before the account exists.
      const owner = { userId: randomUUID(), firmId: null, to: identifier };
      return sendOneTimeCodes(context, { purpose: "register", identifier, deviceId, network }, [owner]);
    },
  },
  "organizations.registerVerify": {
    right: "public",
    run: (context, { challengeId, code, deviceId, trustDevice, firmName, name, email, mobile }) => {
      const address = normalizeEmail(email);
      // Check the form before the code is marked as used. The user can then correct the form and enter the same code
      // again.
      if (mobile && !normalizeMobileNumber(mobile)) {
        throw new Refusal(
          "validation_failed",
          "This mobile number isn't complete. Correct it, or leave this field empty.",
        );
      }
      checkNotRegistered(context, address, mobile);
      const { userId: id, to } = redeemCode(context, { challengeId, code, deviceId, purpose: "register" });
      if (to !== address) {
        throw new Refusal(
          "validation_failed",
          "This code was sent to another e-mail address. Ask for a new one.",
        );
      }
      const { staff } = createFirm(context, { name: firmName, owner: { id, name, email: address, mobile } });
      return signIn(context, staff, { deviceId, trusted: trustDevice });
    },
  },
});
