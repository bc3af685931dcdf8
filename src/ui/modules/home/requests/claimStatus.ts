import type { ReimbursementStatus } from "@/contract/choices/reimbursement";
import type { BadgeVariant } from "@/ui/kit/Badge";

export const REIMBURSEMENT_STATUS_VARIANT: Record<ReimbursementStatus, BadgeVariant> = {
  pending: "warning",
  approved: "success",
  rejected: "danger",
  paid: "neutral",
};
