import { tenantApprovalStatusSchema } from "./auth";
import {
  emptyOutputSchema,
  type Infer,
  idSchema,
  itemsSchema,
  object,
  text,
  timestamp,
  uuid,
} from "./fields";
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
export type PlatformTenantSummary = Infer<typeof platformTenantSummarySchema>;

export const listPlatformTenantsQuerySchema = object({ status: tenantApprovalStatusSchema.optional() });
export const rejectTenantInputSchema = object({ id: uuid(), reason: text({ max: 1000 }).optional() });

export const platformAdminOperations = {
  "platformAdmin.listTenants": get(
    "/v1/platform/tenants",
    listPlatformTenantsQuerySchema,
    itemsSchema(platformTenantSummarySchema),
  ),
  "platformAdmin.approveTenant": post("/v1/platform/tenants/approve", idSchema, platformTenantSummarySchema),
  "platformAdmin.rejectTenant": post(
    "/v1/platform/tenants/reject",
    rejectTenantInputSchema,
    platformTenantSummarySchema,
  ),
  "platformAdmin.deleteTenant": post("/v1/platform/tenants/delete", idSchema, emptyOutputSchema),
};
