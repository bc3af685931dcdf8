import { useQuery } from "@tanstack/react-query";
import type { PageInput } from "@/contract/registry";
import { callApi } from "./engine/callApi";
import { useChange } from "./engine/useChange";

/** The accounts of one billing organisation, or of all. */
export const useBankAccounts = (billingOrgId?: string) =>
  useQuery({
    queryKey: ["bankAccounts", "list", billingOrgId],
    queryFn: async () => (await callApi("bankAccounts.list", { billingOrgId })).items,
  });

export const useCreateBankAccount = () =>
  useChange(
    (input: PageInput<"bankAccounts.create">) => callApi("bankAccounts.create", input),
    "bank-accounts",
  );
export const useSetPrimaryBankAccount = () =>
  useChange((id: string) => callApi("bankAccounts.setPrimary", { id }), "bank-accounts");
export const useDeleteBankAccount = () =>
  useChange((id: string) => callApi("bankAccounts.delete", { id }), "bank-accounts");
