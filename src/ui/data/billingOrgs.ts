import { useQuery } from "@tanstack/react-query";
import { callApi } from "./callApi";

/** Under whose names the firm bills its clients. */
export const useBillingOrgs = () =>
  useQuery({
    queryKey: ["billingOrgs", "list"],
    queryFn: async () => (await callApi("billingOrgs.list", {})).items,
  });
