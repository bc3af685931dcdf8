import type { PageInput } from "@/contract/registry";
import { callApi } from "./engine/callApi";
import { useById } from "./engine/useById";

export const clientServiceEnrollmentsHttpSource = {
  list: async (clientId: string) => (await callApi("clientServiceEnrollments.list", { clientId })).items,
  toggle: (input: PageInput<"clientServiceEnrollments.toggle">) =>
    callApi("clientServiceEnrollments.toggle", input),
};

/** Every service of the catalogue on a client's terms, also those that he doesn't take. */
export const useClientServiceEnrollments = (clientId?: string) =>
  useById(["clientServiceEnrollments"], clientServiceEnrollmentsHttpSource.list, clientId);
