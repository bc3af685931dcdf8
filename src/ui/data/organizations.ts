import type { RendererInput } from "@/contract/registry";
import { callApi } from "./api/callApi";

/** Registers a new firm. After confirming the e-mail address, the user is signed in as the firm's first user. */
export const organizationsHttpSource = {
  registerRequestOtp: (input: RendererInput<"organizations.registerRequestOtp">) =>
    callApi("organizations.registerRequestOtp", input),
  registerVerify: (input: RendererInput<"organizations.registerVerify">) =>
    callApi("organizations.registerVerify", input),
};
