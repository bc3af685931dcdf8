import { findCodeRecipients, getRecipientAccountOrThrow } from "@server/api/accountLookup";
import { defineHandlers, type ServerContext } from "@server/api/defineHandlers";
import { redeemCode, sendOneTimeCodes } from "@server/api/oneTimeCodes";
import { getStaffRights } from "@server/api/rights";
import { endSession, refreshSession, startSession } from "@server/api/sessions";
import { administratorProfile, memberProfile } from "@server/business/firms";
import { normalizeEmailOrMobile } from "@server/store/identifiers";
import type { Administrator, Session } from "@server/store/tables/platform";
import type { StaffMember } from "@server/store/tables/team";
import type { AuthenticatedUser, authOperations } from "@/contract/auth";
import type { Output } from "@/contract/registry";

export const auth = defineHandlers<typeof authOperations>({
  "auth.requestOtp": {
    right: "public",
    run: (context, { identifierKind, identifier, deviceId }) => {
      const address = normalizeEmailOrMobile(identifierKind, identifier);
      const recipients = findCodeRecipients(context, address);
      return sendOneTimeCodes(context, { purpose: "signIn", identifier: address, deviceId }, recipients);
    },
  },
  "auth.verifyOtp": {
    right: "public",
    run: (context, { challengeId, code, deviceId, trustDevice }) => {
      const recipient = redeemCode(context, { challengeId, code, deviceId, purpose: "signIn" });
      return signIn(context, getRecipientAccountOrThrow(context, recipient), {
        deviceId,
        trusted: trustDevice,
      });
    },
  },
  "auth.refresh": {
    right: "public",
    run: (context, { refreshToken }) => refreshSession(context, refreshToken, "firm"),
  },
  "auth.logout": {
    right: "public",
    run: (context, { refreshToken }) => {
      endSession(context, refreshToken, "firm");
      return {};
    },
  },
  "auth.me": {
    right: "signedIn",
    run: (request) =>
      "administrator" in request ? administratorProfile(request.administrator) : memberProfile(request),
  },
});

export function signIn(
  context: ServerContext,
  account: StaffMember | Administrator,
  device: Pick<Session, "deviceId" | "trusted">,
): Output<"auth.verifyOtp"> {
  const firmId = "firmId" in account ? account.firmId : null;
  const tokens = startSession(context, { ...device, userId: account.id, firmId });
  return { ...tokens, user: getProfile(context, account) };
}

function getProfile(
  { store, clock, settings }: ServerContext,
  account: StaffMember | Administrator,
): AuthenticatedUser {
  if (!("firmId" in account)) return administratorProfile(account);
  const firm = store.firm(account.firmId, { id: account.id, now: clock.now });
  const firmRecord = store.server.getOrThrow("firms", account.firmId);
  return memberProfile({
    firm,
    firmRecord,
    caller: account,
    rights: getStaffRights(firm, account),
    settings,
  });
}
