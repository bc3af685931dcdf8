import { deviceFields, otpCode, requestOtpOutputSchema, verifyOtpOutputSchema } from "./auth";
import { boolean, email, mobile, object, text, uuid } from "./fields";
import { post, signedOut } from "./operation";

export const registerRequestOtpInputSchema = object({ email: email(320), deviceId: uuid() });

/** The owner becomes the new firm's first user. */
export const registerVerifyInputSchema = object({
  challengeId: uuid(),
  code: otpCode(),
  firmName: text({ min: 2, max: 200 }),
  name: text({ min: 1, max: 200 }),
  email: email(320),
  mobile: mobile({ min: 6, max: 20 }).optional(),
  ...deviceFields,
  trustDevice: boolean().default(true),
});

export const organizationOperations = {
  "organizations.registerRequestOtp": signedOut(
    post("/v1/organizations/register/request-otp", registerRequestOtpInputSchema, requestOtpOutputSchema),
  ),
  "organizations.registerVerify": signedOut(
    post("/v1/organizations/register/verify", registerVerifyInputSchema, verifyOtpOutputSchema),
  ),
};
