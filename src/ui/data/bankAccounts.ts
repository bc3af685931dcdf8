import { useQuery } from "@tanstack/react-query";
import { callApi } from "./api/callApi";
import { sendId, useApiMutation } from "./api/useApiMutation";

/** The bank accounts of one billing organisation, or of all. */
export const useBankAccounts = (billingOrgId?: string) =>
  useQuery({
    queryKey: ["bankAccounts", "list", billingOrgId],
    queryFn: async () => (await callApi("bankAccounts.list", { billingOrgId })).items,
  });

export const useCreateBankAccount = () => useApiMutation("bankAccounts.create");
export const useSetPrimaryBankAccount = () => useApiMutation("bankAccounts.setPrimary", sendId);
export const useDeleteBankAccount = () => useApiMutation("bankAccounts.delete", sendId);
