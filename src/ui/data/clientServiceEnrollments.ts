import type { RendererInput } from "@/contract/registry";
import { callApi } from "./api/callApi";
import { useQueryById } from "./api/useQueryById";

export const clientServiceEnrollmentsHttpSource = {
  list: async (clientId: string) => (await callApi("clientServiceEnrollments.list", { clientId })).items,
  toggle: (input: RendererInput<"clientServiceEnrollments.toggle">) =>
    callApi("clientServiceEnrollments.toggle", input),
};

/** All services of the firm's catalogue with this client's terms, even if the client doesn't use them. */
export const useClientServiceEnrollments = (clientId?: string) =>
  useQueryById(["clientServiceEnrollments"], clientServiceEnrollmentsHttpSource.list, clientId);
