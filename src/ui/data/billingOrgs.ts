import { queryOptions, useQuery } from "@tanstack/react-query";
import type { BillingOrg } from "@/contract/billingOrgs";
import { NO_OPTIONS, type SelectOption } from "@/ui/kit/fields/selectOptions";
import { callApi } from "./engine/callApi";
import { useChange } from "./engine/useChange";

const billingOrgsQuery = queryOptions({
  queryKey: ["billingOrgs", "list"],
  queryFn: async () => (await callApi("billingOrgs.list", {})).items,
});

/** Under whose names the firm bills its clients. */
export const useBillingOrgs = () => useQuery(billingOrgsQuery);

const asOptions = (billingOrgs: BillingOrg[]): SelectOption[] =>
  billingOrgs.map(({ id, legalName }) => ({ value: id, label: legalName }));
/** To choose one of them. */
export const useBillingOrgOptions = () =>
  useQuery({ ...billingOrgsQuery, select: asOptions }).data ?? NO_OPTIONS;

export const useCreateBillingOrg = () => useChange("billingOrgs.create");
export const useUpdateBillingOrg = () => useChange("billingOrgs.update");
export const useUploadBillingOrgLogo = () => useChange("billingOrgs.uploadLogo");
