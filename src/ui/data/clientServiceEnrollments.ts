import type { PageInput } from "@/contract/registry";
import { callApi } from "./callApi";
import { useById } from "./useById";
import { useChange } from "./useChange";

export const listClientServiceEnrollments = async (clientId: string) =>
  (await callApi("clientServiceEnrollments.list", { clientId })).items;

/** Every service of the catalogue on a client's terms, also those that he doesn't take. */
export const useClientServiceEnrollments = (clientId?: string) =>
  useById(["clientServiceEnrollments"], listClientServiceEnrollments, clientId);

export const useToggleClientServiceEnrollment = (clientId: string) =>
  useChange(
    (terms: Omit<PageInput<"clientServiceEnrollments.toggle">, "clientId">) =>
      callApi("clientServiceEnrollments.toggle", { clientId, ...terms }),
    "client-service-enrollments",
  );
