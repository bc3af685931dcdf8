import { queryOptions, useQuery } from "@tanstack/react-query";
import type { BillingOrg } from "@/contract/billingOrgs";
import type { PageInput } from "@/contract/registry";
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

export const useCreateBillingOrg = () =>
  useChange(
    (input: PageInput<"billingOrgs.create">) => callApi("billingOrgs.create", input),
    "billing-organizations",
  );
export const useUpdateBillingOrg = () =>
  useChange(
    (changes: PageInput<"billingOrgs.update">) => callApi("billingOrgs.update", changes),
    "billing-organizations",
  );
export const useUploadBillingOrgLogo = () =>
  useChange(
    (file: PageInput<"billingOrgs.uploadLogo">) => callApi("billingOrgs.uploadLogo", file),
    "billing-organizations",
  );
