import { useQuery } from "@tanstack/react-query";
import type { PageInput } from "@/contract/registry";
import { callApi } from "./engine/callApi";
import { untilDeleted, untilGone } from "./engine/deletion";

type TenantFilter = PageInput<"platformAdmin.listTenants">;

/** The platform administrator's review of the firms that signed up. */
export const platformAdminHttpSource = {
  listTenants: (query: TenantFilter) => callApi("platformAdmin.listTenants", query),
  approveTenant: (id: string) => untilGone(id, callApi("platformAdmin.approveTenant", { id })),
  rejectTenant: (id: string, reason?: string) =>
    untilGone(id, callApi("platformAdmin.rejectTenant", { id, reason })),
  deleteTenant: (id: string) => untilDeleted(id, callApi("platformAdmin.deleteTenant", { id })),
};

export const usePlatformTenants = (filter: TenantFilter) =>
  useQuery({
    queryKey: ["platformAdmin", "tenants", filter.status ?? "all"],
    queryFn: () => platformAdminHttpSource.listTenants(filter),
  });
