import { identifierKinds, tenantApprovalStatuses } from "./constants/auth";
import {
  boolean,
  emptyOutputSchema,
  type Infer,
  listOf,
  number,
  object,
  oneOf,
  text,
  textMatching,
  uuid,
} from "./fields";
import { get, post, withoutSignIn } from "./operation";

const identifierKindSchema = oneOf(identifierKinds);
export const tenantApprovalStatusSchema = oneOf(tenantApprovalStatuses);

export const authenticatedUserSchema = object({
  id: uuid(),
  /** Null for a platform administrator, who belongs to no firm. */
  tenantId: uuid().nullable(),
  displayName: text(),
  orgName: text(),
  initials: text(),
  /**
   * Each permission is written "module:action:scope". The app uses them to hide actions, and the server checks them
   * again.
   */
  perms: listOf(text()),
  enabledModules: listOf(text()),
  tenantStatus: tenantApprovalStatusSchema,
  /** Platform administrators get an administration console instead of a firm's workspace. */
  isSuperAdmin: boolean(),
  /** Whether the server has a client portal. */
  hasClientPortal: boolean().optional(),
});
export type AuthenticatedUser = Infer<typeof authenticatedUserSchema>;

export const otpCode = () => textMatching(/^\d{6}$/, "code must be 6 digits");
export const tokenPairFields = { accessToken: text(), refreshToken: text() };
/** The device on which the user signs in. The main process adds the id. */
export const deviceFields = { deviceId: uuid(), deviceName: text({ max: 200 }).optional() };

export const requestOtpInputSchema = object({
  identifierKind: identifierKindSchema,
  /** The e-mail address, or the mobile number with its country code. */
  identifier: text({ min: 3, max: 320 }),
  ...deviceFields,
});
export const requestOtpOutputSchema = object({
  challengeId: uuid(),
  /** The partly hidden address or number to which the code was sent. */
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
/** The new refresh token replaces the one that was sent. */
export const refreshOutputSchema = object(tokenPairFields);

export const authOperations = {
  "auth.requestOtp": withoutSignIn(
    post("/v1/auth/otp/request", requestOtpInputSchema, requestOtpOutputSchema),
  ),
  "auth.verifyOtp": withoutSignIn(post("/v1/auth/otp/verify", verifyOtpInputSchema, verifyOtpOutputSchema)),
  "auth.refresh": withoutSignIn(post("/v1/auth/refresh", refreshInputSchema, refreshOutputSchema)),
  "auth.logout": withoutSignIn(post("/v1/auth/logout", refreshInputSchema, emptyOutputSchema)),
  "auth.me": get("/v1/auth/me", emptyOutputSchema, authenticatedUserSchema),
};
