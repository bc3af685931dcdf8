import { profileOfAdministrator, profileOfMember } from "@server/business/firms";
import { answers, type Desk } from "@server/door/answers";
import { checkCode, sendCode } from "@server/door/codes";
import { maySignIn, rightsOf } from "@server/door/rights";
import { endSession, refreshSession, startSession } from "@server/door/sessions";
import { normalIdentifier } from "@server/store/identifiers";
import { Refusal } from "@server/store/refusal";
import type { Administrator, Session } from "@server/store/tables/platform";
import type { Staff } from "@server/store/tables/team";
import type { AuthenticatedUser, authOperations } from "@/contract/auth";
import type { Output } from "@/contract/registry";

/** Who signs in with an e-mail address or a mobile number. */
function accountOf({ store }: Desk, identifier: string): Staff | Administrator {
  const isMobile = /^\+\d*$/.test(identifier);
  const administrator = store.server.find("administrators", { email: identifier });
  if (administrator) return administrator;
  const found = store.inEveryFirm("staff", isMobile ? { mobile: identifier } : { email: identifier });
  const working = found.filter(maySignIn);
  if (working.length > 1) {
    throw new Refusal(
      "conflict",
      "Several people have this mobile number. Sign in with your e-mail address.",
    );
  }
  const staff = working[0] ?? found[0];
  if (!staff) {
    const what = isMobile ? "mobile number" : "e-mail address";
    throw new Refusal(
      "not_found",
      `Nobody is registered with this ${what}. Check it, or register your firm.`,
    );
  }
  if (!maySignIn(staff)) {
    throw new Refusal("forbidden", "This account has been deactivated. Ask your firm's administrator.");
  }
  return staff;
}

export const auth = answers<typeof authOperations>({
  "auth.requestOtp": {
    right: "nobody",
    run: (desk, { identifierKind, identifier, deviceId }) => {
      const address = normalIdentifier(identifierKind, identifier);
      accountOf(desk, address);
      return sendCode(desk, { purpose: "signIn", identifier: address, deviceId });
    },
  },
  "auth.verifyOtp": {
    right: "nobody",
    run: (desk, { challengeId, code, deviceId, trustDevice }) => {
      const address = checkCode(desk, { challengeId, code, deviceId, purpose: "signIn" });
      return signIn(desk, accountOf(desk, address), { deviceId, trusted: trustDevice });
    },
  },
  "auth.refresh": { right: "nobody", run: (desk, { refreshToken }) => refreshSession(desk, refreshToken) },
  "auth.logout": {
    right: "nobody",
    run: (desk, { refreshToken }) => {
      endSession(desk, refreshToken);
      return {};
    },
  },
  "auth.me": {
    right: "signedIn",
    run: (request) =>
      "administrator" in request ? profileOfAdministrator(request.administrator) : profileOfMember(request),
  },
});

export function signIn(
  desk: Desk,
  account: Staff | Administrator,
  device: Pick<Session, "deviceId" | "trusted">,
): Output<"auth.verifyOtp"> {
  const firmId = "firmId" in account ? account.firmId : null;
  const tokens = startSession(desk, { ...device, userId: account.id, firmId });
  return { ...tokens, user: profileOf(desk, account) };
}

function profileOf({ store, clock }: Desk, account: Staff | Administrator): AuthenticatedUser {
  if (!("firmId" in account)) return profileOfAdministrator(account);
  const firm = store.firm(account.firmId, { id: account.id, now: clock.now });
  const firmRecord = store.server.need("firms", account.firmId);
  return profileOfMember({ firm, firmRecord, caller: account, rights: rightsOf(firm, account) });
}
