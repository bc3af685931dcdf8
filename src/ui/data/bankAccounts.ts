import { useQuery } from "@tanstack/react-query";
import { callApi } from "./engine/callApi";
import { byId, useChange } from "./engine/useChange";

/** The accounts of one billing organisation, or of all. */
export const useBankAccounts = (billingOrgId?: string) =>
  useQuery({
    queryKey: ["bankAccounts", "list", billingOrgId],
    queryFn: async () => (await callApi("bankAccounts.list", { billingOrgId })).items,
  });

export const useCreateBankAccount = () => useChange("bankAccounts.create");
export const useSetPrimaryBankAccount = () => useChange("bankAccounts.setPrimary", byId);
export const useDeleteBankAccount = () => useChange("bankAccounts.delete", byId);
