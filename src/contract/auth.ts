import { identifierKinds, tenantApprovalStatuses } from "./choices/auth";
import {
  boolean,
  emptyOutputSchema,
  listOf,
  matching,
  number,
  object,
  oneOf,
  type Read,
  text,
  uuid,
} from "./fields";
import { get, post, signedOut } from "./operation";

const identifierKindSchema = oneOf(identifierKinds);
export const tenantApprovalStatusSchema = oneOf(tenantApprovalStatuses);

export const authenticatedUserSchema = object({
  id: uuid(),
  /** Null for a platform administrator, who belongs to no firm. */
  tenantId: uuid().nullable(),
  displayName: text(),
  orgName: text(),
  initials: text(),
  /** Each "module:action:scope". They only decide what the page offers; the server enforces them. */
  perms: listOf(text()),
  enabledModules: listOf(text()),
  tenantStatus: tenantApprovalStatusSchema,
  /** A platform administrator, who gets the console instead of a firm's workspace. */
  isSuperAdmin: boolean(),
  /** Whether the server knows where clients sign in. */
  hasClientPortal: boolean().optional(),
});
export type AuthenticatedUser = Read<typeof authenticatedUserSchema>;

export const otpCode = () => matching(/^\d{6}$/, "code must be 6 digits");
export const tokenPairFields = { accessToken: text(), refreshToken: text() };
/** The device that signs in. The host fills in its own id. */
export const deviceFields = { deviceId: uuid(), deviceName: text({ max: 200 }).optional() };

export const requestOtpInputSchema = object({
  identifierKind: identifierKindSchema,
  /** The e-mail address, or the mobile number with its country code in front. */
  identifier: text({ min: 3, max: 320 }),
  ...deviceFields,
});
export const requestOtpOutputSchema = object({
  challengeId: uuid(),
  /** Where the code went, partly hidden. */
  maskedIdentifier: text(),
  expiresInSeconds: number(),
  resendAfterSeconds: number(),
});

export const verifyOtpInputSchema = object({
  challengeId: uuid(),
  code: otpCode(),
  ...deviceFields,
  /** Whether the user stays signed in on this device. */
  trustDevice: boolean().default(true),
});
export const verifyOtpOutputSchema = object({ ...tokenPairFields, user: authenticatedUserSchema });

export const refreshInputSchema = object({ refreshToken: text({ min: 1 }) });
/** The new refresh token replaces the one that was presented. */
export const refreshOutputSchema = object(tokenPairFields);

export const authOperations = {
  "auth.requestOtp": signedOut(post("/v1/auth/otp/request", requestOtpInputSchema, requestOtpOutputSchema)),
  "auth.verifyOtp": signedOut(post("/v1/auth/otp/verify", verifyOtpInputSchema, verifyOtpOutputSchema)),
  "auth.refresh": signedOut(post("/v1/auth/refresh", refreshInputSchema, refreshOutputSchema)),
  "auth.logout": signedOut(post("/v1/auth/logout", refreshInputSchema, emptyOutputSchema)),
  "auth.me": get("/v1/auth/me", emptyOutputSchema, authenticatedUserSchema),
};
