import { tenantApprovalStatusSchema } from "./auth";
import { emptyOutputSchema, listOf, object, type Read, text, timestamp, uuid } from "./fields";
import { get, post } from "./operation";

/** A firm as the platform administrator sees it. */
export const platformTenantSummarySchema = object({
  id: uuid(),
  firmName: text(),
  ownerName: text().nullable(),
  ownerEmail: text().nullable(),
  ownerMobile: text().nullable(),
  registeredAt: timestamp(),
  status: tenantApprovalStatusSchema,
  rejectionReason: text().nullable(),
});
export type PlatformTenantSummary = Read<typeof platformTenantSummarySchema>;

export const listPlatformTenantsQuerySchema = object({ status: tenantApprovalStatusSchema.optional() });
export const listPlatformTenantsOutputSchema = object({ items: listOf(platformTenantSummarySchema) });
export const approveTenantInputSchema = object({ id: uuid() });
export const rejectTenantInputSchema = object({ id: uuid(), reason: text({ max: 1000 }).optional() });
export const deleteTenantInputSchema = object({ id: uuid() });

export const platformAdminOperations = {
  "platformAdmin.listTenants": get(
    "/v1/platform/tenants",
    listPlatformTenantsQuerySchema,
    listPlatformTenantsOutputSchema,
  ),
  "platformAdmin.approveTenant": post(
    "/v1/platform/tenants/approve",
    approveTenantInputSchema,
    platformTenantSummarySchema,
  ),
  "platformAdmin.rejectTenant": post(
    "/v1/platform/tenants/reject",
    rejectTenantInputSchema,
    platformTenantSummarySchema,
  ),
  "platformAdmin.deleteTenant": post(
    "/v1/platform/tenants/delete",
    deleteTenantInputSchema,
    emptyOutputSchema,
  ),
};
