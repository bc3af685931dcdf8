import { useQuery } from "@tanstack/react-query";
import type { RendererInput } from "@/contract/registry";
import { callApi } from "./api/callApi";
import { succeedIfDeleted, succeedIfRemoved } from "./api/deletion";

type TenantFilter = RendererInput<"platformAdmin.listTenants">;

/** For the platform administrator, who reviews the firms that have registered. */
export const platformAdminHttpSource = {
  listTenants: (query: TenantFilter) => callApi("platformAdmin.listTenants", query),
  approveTenant: (id: string) => succeedIfRemoved(id, callApi("platformAdmin.approveTenant", { id })),
  rejectTenant: (id: string, reason?: string) =>
    succeedIfRemoved(id, callApi("platformAdmin.rejectTenant", { id, reason })),
  deleteTenant: (id: string) => succeedIfDeleted(id, callApi("platformAdmin.deleteTenant", { id })),
};

export const usePlatformTenants = (filter: TenantFilter) =>
  useQuery({
    queryKey: ["platformAdmin", "tenants", filter.status ?? "all"],
    queryFn: () => platformAdminHttpSource.listTenants(filter),
  });
