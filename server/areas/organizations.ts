import { randomUUID } from "node:crypto";
import { createFirm } from "@server/business/firms";
import { answers, type Desk } from "@server/door/answers";
import { checkCode, sendCodes } from "@server/door/codes";
import { holderOf } from "@server/door/identities";
import { normalEmail } from "@server/store/identifiers";
import { Refusal } from "@server/store/refusal";
import { mobileNumberIn } from "@/contract/mobileNumber";
import type { organizationOperations } from "@/contract/organizations";
import { signIn } from "./auth";

function refuseWhenTaken(desk: Desk, email: string, mobile?: string): void {
  if (holderOf(desk, email))
    throw new Refusal("conflict", "This e-mail address is registered already. Sign in with it instead.");
  if (mobile && holderOf(desk, mobile)) {
    throw new Refusal(
      "conflict",
      "This mobile number is registered already. Sign in with it, or leave it out.",
    );
  }
}

export const organizations = answers<typeof organizationOperations>({
  "organizations.registerRequestOtp": {
    right: "nobody",
    run: ({ network, ...desk }, { email, deviceId }) => {
      const identifier = normalEmail(email);
      refuseWhenTaken(desk, identifier);
      // The address is the owner's from the start, so the code names him before he is there.
      const owner = { userId: randomUUID(), firmId: null, to: identifier };
      return sendCodes(desk, { purpose: "register", identifier, deviceId, network }, [owner]);
    },
  },
  "organizations.registerVerify": {
    right: "nobody",
    run: (desk, { challengeId, code, deviceId, trustDevice, firmName, name, email, mobile }) => {
      const address = normalEmail(email);
      // Before the code is spent: whoever mends the form can use it again.
      if (mobile && !mobileNumberIn(mobile)) {
        throw new Refusal(
          "validation_failed",
          "This mobile number isn't complete. Correct it, or leave it out.",
        );
      }
      refuseWhenTaken(desk, address, mobile);
      const { userId: id, to } = checkCode(desk, { challengeId, code, deviceId, purpose: "register" });
      if (to !== address) {
        throw new Refusal("validation_failed", "The code went to another e-mail address. Ask for a new one.");
      }
      const { staff } = createFirm(desk, { name: firmName, owner: { id, name, email: address, mobile } });
      return signIn(desk, staff, { deviceId, trusted: trustDevice });
    },
  },
});
