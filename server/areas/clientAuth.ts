import { answers, type Desk } from "@server/door/answers";
import { checkCode, checkLink, sendCodes } from "@server/door/codes";
import { guestOf, openTabs } from "@server/door/portal";
import { endSession, refreshSession, startSession } from "@server/door/sessions";
import type { WholeFirm } from "@server/store/firm";
import { normalEmail } from "@server/store/identifiers";
import { Refusal } from "@server/store/refusal";
import type { Recipient } from "@server/store/tables/platform";
import { PORTAL_TAB_CATALOG, type PortalTabId } from "@/contract/choices/portal";
import type { ClientAuthenticatedIdentity, clientAuthOperations } from "@/contract/clientAuth";
import type { Output } from "@/contract/registry";

const firmOf = ({ store, clock }: Desk, id: string): WholeFirm =>
  store.firm(id, { id: null, now: clock.now });

/** The firms with a client that names this address. Each mails a code of its own. */
const recipientsFor = (desk: Desk, email: string): Recipient[] =>
  desk.store.server
    .list("firms", { status: "active" })
    .filter(({ id }) => guestOf(firmOf(desk, id), email))
    .map(({ id }) => ({ userId: email, firmId: id, to: email }));

function identityOf(firm: WholeFirm, email: string): ClientAuthenticatedIdentity {
  const guest = guestOf(firm, email);
  if (!guest) throw new Refusal("forbidden", "This address no longer opens the client portal.");
  const open = openTabs(firm);
  return {
    tenantId: firm.id,
    email,
    clients: firm
      .list("clients", { id: guest.clients })
      .map(({ id, businessName }) => ({ id, businessName })),
    access: Object.fromEntries(PORTAL_TAB_CATALOG.map(({ id }) => [id, open.has(id)])) as Record<
      PortalTabId,
      boolean
    >,
  };
}

function signIn(desk: Desk, { userId, firmId }: Recipient, deviceId: string): Output<"clientAuth.verifyOtp"> {
  // Every code of the portal was sent for a firm.
  const identity = identityOf(firmOf(desk, firmId!), userId);
  const tokens = startSession(desk, { userId, firmId, deviceId, trusted: false, isPortal: true });
  return { ...tokens, identity };
}

export const clientAuth = answers<typeof clientAuthOperations>({
  "clientAuth.requestOtp": {
    right: "nobody",
    run: (desk, { email, deviceId }) => {
      const identifier = normalEmail(email);
      const recipients = recipientsFor(desk, identifier);
      if (recipients.length === 0) {
        throw new Refusal(
          "not_found",
          "No client portal opens with this address. Check it, or ask your accountant.",
        );
      }
      return sendCodes(desk, { purpose: "portal", identifier, deviceId }, recipients);
    },
  },
  "clientAuth.verifyOtp": {
    right: "nobody",
    run: (desk, { challengeId, code, deviceId }) =>
      signIn(desk, checkCode(desk, { challengeId, code, deviceId, purpose: "portal" }), deviceId),
  },
  "clientAuth.verifyMagicLink": {
    right: "nobody",
    run: (desk, { token, deviceId }) =>
      signIn(desk, checkLink(desk, { token, deviceId, purpose: "portal" }), deviceId),
  },
  "clientAuth.refresh": {
    right: "nobody",
    run: (desk, { refreshToken }) => refreshSession(desk, refreshToken, "portal"),
  },
  "clientAuth.logout": {
    right: "nobody",
    run: (desk, { refreshToken }) => {
      endSession(desk, refreshToken, "portal");
      return {};
    },
  },
  "clientAuth.me": {
    right: "portal",
    tabs: "always",
    run: ({ firm, contact }) => identityOf(firm.whole, contact.email),
  },
});
