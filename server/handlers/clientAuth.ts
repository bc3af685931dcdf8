import { defineHandlers, type ServerContext } from "@server/api/defineHandlers";
import { redeemCode, redeemLink, sendOneTimeCodes } from "@server/api/oneTimeCodes";
import { findPortalCaller, listEnabledPortalTabs } from "@server/api/portal";
import { endSession, refreshSession, startSession } from "@server/api/sessions";
import type { UnrestrictedFirm } from "@server/store/firm";
import { normalizeEmail } from "@server/store/identifiers";
import { Refusal } from "@server/store/refusal";
import type { CodeRecipient } from "@server/store/tables/platform";
import type { ClientAuthenticatedIdentity, clientAuthOperations } from "@/contract/clientAuth";
import { PORTAL_TAB_CATALOG, type PortalTabId } from "@/contract/constants/portal";
import type { Output } from "@/contract/registry";

const getFirm = ({ store, clock }: ServerContext, id: string): UnrestrictedFirm =>
  store.firm(id, { id: null, now: clock.now });

/** Each firm with a contact for this address sends its own code, so the entered code shows which portal to open. */
const listCodeRecipients = (context: ServerContext, email: string): CodeRecipient[] =>
  context.store.server
    .list("firms", { status: "active" })
    .filter(({ id }) => findPortalCaller(getFirm(context, id), email))
    .map(({ id }) => ({ userId: email, firmId: id, to: email }));

function getIdentityOrThrow(firm: UnrestrictedFirm, email: string): ClientAuthenticatedIdentity {
  const portalCaller = findPortalCaller(firm, email);
  if (!portalCaller)
    throw new Refusal("forbidden", "This e-mail address no longer has access to the client portal.");
  const enabledTabs = listEnabledPortalTabs(firm);
  return {
    tenantId: firm.id,
    email,
    clients: firm
      .list("clients", { id: portalCaller.clients })
      .map(({ id, businessName }) => ({ id, businessName })),
    access: Object.fromEntries(PORTAL_TAB_CATALOG.map(({ id }) => [id, enabledTabs.has(id)])) as Record<
      PortalTabId,
      boolean
    >,
  };
}

function signIn(
  context: ServerContext,
  { userId, firmId }: CodeRecipient,
  deviceId: string,
): Output<"clientAuth.verifyOtp"> {
  // `firmId` is only null for platform administrators, who get no codes for the portal.
  const identity = getIdentityOrThrow(getFirm(context, firmId!), userId);
  const tokens = startSession(context, { userId, firmId, deviceId, trusted: false, isPortal: true });
  return { ...tokens, identity };
}

export const clientAuth = defineHandlers<typeof clientAuthOperations>({
  "clientAuth.requestOtp": {
    right: "public",
    run: (context, { email, deviceId }) => {
      const identifier = normalizeEmail(email);
      const recipients = listCodeRecipients(context, identifier);
      if (recipients.length === 0) {
        throw new Refusal(
          "not_found",
          "This e-mail address has no access to a client portal. Check it, or ask your accountant.",
        );
      }
      return sendOneTimeCodes(context, { purpose: "portal", identifier, deviceId }, recipients);
    },
  },
  "clientAuth.verifyOtp": {
    right: "public",
    run: (context, { challengeId, code, deviceId }) =>
      signIn(context, redeemCode(context, { challengeId, code, deviceId, purpose: "portal" }), deviceId),
  },
  "clientAuth.verifyMagicLink": {
    right: "public",
    run: (context, { token, deviceId }) =>
      signIn(context, redeemLink(context, { token, deviceId, purpose: "portal" }), deviceId),
  },
  "clientAuth.refresh": {
    right: "public",
    run: (context, { refreshToken }) => refreshSession(context, refreshToken, "portal"),
  },
  "clientAuth.logout": {
    right: "public",
    run: (context, { refreshToken }) => {
      endSession(context, refreshToken, "portal");
      return {};
    },
  },
  "clientAuth.me": {
    right: "portal",
    tabs: "always",
    run: ({ firm, contact }) => getIdentityOrThrow(firm.unrestricted, contact.email),
  },
});
