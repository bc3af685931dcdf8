import { useQuery } from "@tanstack/react-query";
import type { PageInput } from "@/contract/registry";
import { callApi } from "./engine/callApi";

type TenantFilter = PageInput<"platformAdmin.listTenants">;

/** The platform administrator's review of the firms that signed up. */
export const platformAdminHttpSource = {
  listTenants: (query: TenantFilter) => callApi("platformAdmin.listTenants", query),
  approveTenant: (id: string) => callApi("platformAdmin.approveTenant", { id }),
  rejectTenant: (id: string, reason?: string) => callApi("platformAdmin.rejectTenant", { id, reason }),
  deleteTenant: (id: string) => callApi("platformAdmin.deleteTenant", { id }),
};

export const usePlatformTenants = (filter: TenantFilter) =>
  useQuery({
    queryKey: ["platformAdmin", "tenants", filter.status ?? "all"],
    queryFn: () => platformAdminHttpSource.listTenants(filter),
  });
