import { deviceFields, otpCode, requestOtpOutputSchema, verifyOtpOutputSchema } from "./auth";
import { boolean, email, mobile, object, text, uuid } from "./fields";
import { post, withoutSignIn } from "./operation";

export const registerRequestOtpInputSchema = object({ email: email(320), deviceId: uuid() });

/** Registers a firm. The name, e-mail address and mobile number are those of its owner, who becomes the first user. */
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
  "organizations.registerRequestOtp": withoutSignIn(
    post("/v1/organizations/register/request-otp", registerRequestOtpInputSchema, requestOtpOutputSchema),
  ),
  "organizations.registerVerify": withoutSignIn(
    post("/v1/organizations/register/verify", registerVerifyInputSchema, verifyOtpOutputSchema),
  ),
};
