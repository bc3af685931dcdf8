import { queryOptions, useQuery } from "@tanstack/react-query";
import type { BillingOrg } from "@/contract/billingOrgs";
import { OPTIONS_NOT_LOADED, type SelectOption } from "@/ui/kit/fields/selectOptions";
import { callApi } from "./api/callApi";
import { useApiMutation } from "./api/useApiMutation";

const billingOrgsQuery = queryOptions({
  queryKey: ["billingOrgs", "list"],
  queryFn: async () => (await callApi("billingOrgs.list", {})).items,
});

/** The organisations in whose names the firm issues invoices. */
export const useBillingOrgs = () => useQuery(billingOrgsQuery);

const toOptions = (billingOrgs: BillingOrg[]): SelectOption[] =>
  billingOrgs.map(({ id, legalName }) => ({ value: id, label: legalName }));
export const useBillingOrgOptions = () =>
  useQuery({ ...billingOrgsQuery, select: toOptions }).data ?? OPTIONS_NOT_LOADED;

export const useCreateBillingOrg = () => useApiMutation("billingOrgs.create");
export const useUpdateBillingOrg = () => useApiMutation("billingOrgs.update");
export const useUploadBillingOrgLogo = () => useApiMutation("billingOrgs.uploadLogo");
