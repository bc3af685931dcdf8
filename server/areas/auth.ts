import { profileOfAdministrator, profileOfMember } from "@server/business/firms";
import { answers, type Desk } from "@server/door/answers";
import { checkCode, sendCodes } from "@server/door/codes";
import { accountOf, recipientsFor } from "@server/door/identities";
import { rightsOf } from "@server/door/rights";
import { endSession, refreshSession, startSession } from "@server/door/sessions";
import { normalIdentifier } from "@server/store/identifiers";
import type { Administrator, Session } from "@server/store/tables/platform";
import type { Staff } from "@server/store/tables/team";
import type { AuthenticatedUser, authOperations } from "@/contract/auth";
import type { Output } from "@/contract/registry";

export const auth = answers<typeof authOperations>({
  "auth.requestOtp": {
    right: "nobody",
    run: (desk, { identifierKind, identifier, deviceId }) => {
      const address = normalIdentifier(identifierKind, identifier);
      const recipients = recipientsFor(desk, address);
      return sendCodes(desk, { purpose: "signIn", identifier: address, deviceId }, recipients);
    },
  },
  "auth.verifyOtp": {
    right: "nobody",
    run: (desk, { challengeId, code, deviceId, trustDevice }) => {
      const recipient = checkCode(desk, { challengeId, code, deviceId, purpose: "signIn" });
      return signIn(desk, accountOf(desk, recipient), { deviceId, trusted: trustDevice });
    },
  },
  "auth.refresh": {
    right: "nobody",
    run: (desk, { refreshToken }) => refreshSession(desk, refreshToken, "firm"),
  },
  "auth.logout": {
    right: "nobody",
    run: (desk, { refreshToken }) => {
      endSession(desk, refreshToken, "firm");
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

function profileOf({ store, clock, settings }: Desk, account: Staff | Administrator): AuthenticatedUser {
  if (!("firmId" in account)) return profileOfAdministrator(account);
  const firm = store.firm(account.firmId, { id: account.id, now: clock.now });
  const firmRecord = store.server.need("firms", account.firmId);
  return profileOfMember({ firm, firmRecord, caller: account, rights: rightsOf(firm, account), settings });
}
