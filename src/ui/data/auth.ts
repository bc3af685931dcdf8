import type { PageInput } from "@/contract/registry";
import { callApi } from "./engine/callApi";

/** Signing in and out. The host keeps the tokens; the page only learns who the user is. */
export const authHttpSource = {
  requestOtp: (input: PageInput<"auth.requestOtp">) => callApi("auth.requestOtp", input),
  verifyOtp: (input: PageInput<"auth.verifyOtp">) => callApi("auth.verifyOtp", input),
  me: (input: PageInput<"auth.me">) => callApi("auth.me", input),
  logout: async () => {
    await callApi("auth.logout", {});
  },
};
