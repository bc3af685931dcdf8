import {
  deviceFields,
  otpCode,
  refreshInputSchema,
  refreshOutputSchema,
  requestOtpOutputSchema,
  tokenPairFields,
} from "./auth";
import { PORTAL_TAB_CATALOG, type PortalTabId } from "./constants/portal";
import { boolean, email, emptyOutputSchema, type Infer, listOf, object, text, uuid } from "./fields";
import { get, post, withoutSignIn } from "./operation";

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
export type ClientAuthenticatedIdentity = Infer<typeof clientAuthenticatedIdentitySchema>;

export const clientRequestOtpInputSchema = object({ email: email(), ...deviceFields });
export const clientVerifyOtpInputSchema = object({ challengeId: uuid(), code: otpCode(), ...deviceFields });
export const clientVerifyOtpOutputSchema = object({
  ...tokenPairFields,
  identity: clientAuthenticatedIdentitySchema,
});
export const clientVerifyMagicLinkInputSchema = object({
  /** The token in the sign-in link that the contact gets by e-mail. */
  token: text({ min: 1 }),
  deviceId: uuid(),
});

export const clientAuthOperations = {
  "clientAuth.requestOtp": withoutSignIn(
    post("/v1/portal/auth/otp/request", clientRequestOtpInputSchema, requestOtpOutputSchema),
  ),
  "clientAuth.verifyOtp": withoutSignIn(
    post("/v1/portal/auth/otp/verify", clientVerifyOtpInputSchema, clientVerifyOtpOutputSchema),
  ),
  "clientAuth.refresh": withoutSignIn(
    post("/v1/portal/auth/refresh", refreshInputSchema, refreshOutputSchema),
  ),
  "clientAuth.logout": withoutSignIn(post("/v1/portal/auth/logout", refreshInputSchema, emptyOutputSchema)),
  "clientAuth.me": get("/v1/portal/auth/me", emptyOutputSchema, clientAuthenticatedIdentitySchema),
  "clientAuth.verifyMagicLink": withoutSignIn(
    post("/v1/portal/auth/magic-link/verify", clientVerifyMagicLinkInputSchema, clientVerifyOtpOutputSchema),
  ),
};
