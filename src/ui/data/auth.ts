import type { RendererInput } from "@/contract/registry";
import { callApi } from "./api/callApi";

/** Sign-in and sign-out. The access tokens stay in the main process. The renderer only gets the user's profile. */
export const authHttpSource = {
  requestOtp: (input: RendererInput<"auth.requestOtp">) => callApi("auth.requestOtp", input),
  verifyOtp: (input: RendererInput<"auth.verifyOtp">) => callApi("auth.verifyOtp", input),
  me: (input: RendererInput<"auth.me">) => callApi("auth.me", input),
  logout: async () => {
    await callApi("auth.logout", {});
  },
};
