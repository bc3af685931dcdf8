import { tenantApprovalStatusSchema } from "./auth";
import { emptyOutputSchema, idSchema, itemsOf, object, type Read, text, timestamp, uuid } from "./fields";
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
export const rejectTenantInputSchema = object({ id: uuid(), reason: text({ max: 1000 }).optional() });

export const platformAdminOperations = {
  "platformAdmin.listTenants": get(
    "/v1/platform/tenants",
    listPlatformTenantsQuerySchema,
    itemsOf(platformTenantSummarySchema),
  ),
  "platformAdmin.approveTenant": post("/v1/platform/tenants/approve", idSchema, platformTenantSummarySchema),
  "platformAdmin.rejectTenant": post(
    "/v1/platform/tenants/reject",
    rejectTenantInputSchema,
    platformTenantSummarySchema,
  ),
  "platformAdmin.deleteTenant": post("/v1/platform/tenants/delete", idSchema, emptyOutputSchema),
};
