import { useQuery } from "@tanstack/react-query";
import type { PageInput } from "@/contract/registry";
import { callApi } from "./callApi";
import { useChange } from "./useChange";

/** Under whose names the firm bills its clients. */
export const useBillingOrgs = () =>
  useQuery({
    queryKey: ["billingOrgs", "list"],
    queryFn: async () => (await callApi("billingOrgs.list", {})).items,
  });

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
