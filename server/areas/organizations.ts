import { createFirm } from "@server/business/firms";
import { answers, type Desk } from "@server/door/answers";
import { checkCode, sendCode } from "@server/door/codes";
import { normalEmail } from "@server/store/identifiers";
import { Refusal } from "@server/store/refusal";
import { mobileNumberIn } from "@/contract/mobileNumber";
import type { organizationOperations } from "@/contract/organizations";
import { signIn } from "./auth";

function refuseWhenTaken({ store }: Desk, email: string, mobile?: string): void {
  const isTaken =
    store.inEveryFirm("staff", { email }).length > 0 || store.server.find("administrators", { email });
  if (isTaken)
    throw new Refusal("conflict", "This e-mail address is registered already. Sign in with it instead.");
  if (mobile && store.inEveryFirm("staff", { mobile }).length > 0) {
    throw new Refusal(
      "conflict",
      "This mobile number is registered already. Sign in with it, or leave it out.",
    );
  }
}

export const organizations = answers<typeof organizationOperations>({
  "organizations.registerRequestOtp": {
    right: "nobody",
    run: (desk, { email, deviceId }) => {
      const identifier = normalEmail(email);
      refuseWhenTaken(desk, identifier);
      return sendCode(desk, { purpose: "register", identifier, deviceId });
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
      if (checkCode(desk, { challengeId, code, deviceId, purpose: "register" }) !== address) {
        throw new Refusal("validation_failed", "The code went to another e-mail address. Ask for a new one.");
      }
      const { staff } = createFirm(desk, { name: firmName, owner: { name, email: address, mobile } });
      return signIn(desk, staff, { deviceId, trusted: trustDevice });
    },
  },
});
