import {
  deviceFields,
  otpCode,
  refreshInputSchema,
  refreshOutputSchema,
  requestOtpOutputSchema,
  tokenPairFields,
} from "./auth";
import { PORTAL_TAB_CATALOG, type PortalTabId } from "./choices/portal";
import { boolean, email, emptyOutputSchema, listOf, object, type Read, text, uuid } from "./fields";
import { get, post, signedOut } from "./operation";

/** Which tabs of the client portal a contact may use. */
const clientPortalModuleAccessSchema = object(
  Object.fromEntries(PORTAL_TAB_CATALOG.map(({ id }) => [id, boolean()])) as Record<
    PortalTabId,
    ReturnType<typeof boolean>
  >,
);

/** A client's contact who is signed in to the client portal. */
export const clientAuthenticatedIdentitySchema = object({
  tenantId: uuid(),
  email: email(),
  /** The clients whose portal the contact may open. */
  clients: listOf(object({ id: uuid(), businessName: text() })),
  access: clientPortalModuleAccessSchema,
});
export type ClientAuthenticatedIdentity = Read<typeof clientAuthenticatedIdentitySchema>;

export const clientRequestOtpInputSchema = object({ email: email(), ...deviceFields });
export const clientVerifyOtpInputSchema = object({ challengeId: uuid(), code: otpCode(), ...deviceFields });
export const clientVerifyOtpOutputSchema = object({
  ...tokenPairFields,
  identity: clientAuthenticatedIdentitySchema,
});
export const clientVerifyMagicLinkInputSchema = object({
  /** From the link that was sent by e-mail. */
  token: text({ min: 1 }),
  deviceId: uuid(),
});

export const clientAuthOperations = {
  "clientAuth.requestOtp": signedOut(
    post("/v1/portal/auth/otp/request", clientRequestOtpInputSchema, requestOtpOutputSchema),
  ),
  "clientAuth.verifyOtp": signedOut(
    post("/v1/portal/auth/otp/verify", clientVerifyOtpInputSchema, clientVerifyOtpOutputSchema),
  ),
  "clientAuth.refresh": signedOut(post("/v1/portal/auth/refresh", refreshInputSchema, refreshOutputSchema)),
  "clientAuth.logout": signedOut(post("/v1/portal/auth/logout", refreshInputSchema, emptyOutputSchema)),
  "clientAuth.me": get("/v1/portal/auth/me", emptyOutputSchema, clientAuthenticatedIdentitySchema),
  "clientAuth.verifyMagicLink": signedOut(
    post("/v1/portal/auth/magic-link/verify", clientVerifyMagicLinkInputSchema, clientVerifyOtpOutputSchema),
  ),
};
