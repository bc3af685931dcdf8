import type { PageInput } from "@/contract/registry";
import { callApi } from "./engine/callApi";

/** A new firm signs up. Whoever proves its e-mail address is signed in as its first user. */
export const organizationsHttpSource = {
  registerRequestOtp: (input: PageInput<"organizations.registerRequestOtp">) =>
    callApi("organizations.registerRequestOtp", input),
  registerVerify: (input: PageInput<"organizations.registerVerify">) =>
    callApi("organizations.registerVerify", input),
};
