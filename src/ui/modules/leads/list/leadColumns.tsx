import { CONVERTED_STAGE, LOST_STATUS } from "@/contract/constants/leads";
import type { Lead } from "@/contract/leads";
import { leadScoreOf } from "@/rules/leads/pipeline";
import type { BadgeVariant } from "@/ui/kit/Badge";
import {
  amountColumn,
  badgeColumn,
  codeColumn,
  dateColumn,
  nameColumn,
  numberColumn,
  textColumn,
} from "@/ui/kit/tables/columns";
import type { TableColumn } from "@/ui/kit/tables/DataTable";
import { formatMobile } from "@/ui/kit/text";

const STAGE_VARIANTS: Record<string, BadgeVariant> = {
  [CONVERTED_STAGE]: "success",
  [LOST_STATUS]: "danger",
  "New Lead": "info",
  "Proposal Sent": "warning",
  Negotiation: "warning",
};

export const leadColumns: TableColumn<Lead>[] = [
  dateColumn("Created On", ({ createdAt }) => createdAt),
  dateColumn("Updated On", ({ updatedAt }) => updatedAt),
  nameColumn("Business Name", ({ businessName }) => businessName, { width: 200 }),
  textColumn("Business Entity", ({ businessEntity }) => businessEntity, { width: 186 }),
  textColumn("Contact Person", ({ contactPersonName }) => contactPersonName, { width: 130 }),
  codeColumn("Contact No", ({ mobile }) => mobile && formatMobile(mobile)),
  numberColumn("Lead Score", ({ leadScore }) => leadScoreOf(leadScore), { width: 92 }),
  badgeColumn(
    "Stage",
    ({ stage }) => stage,
    ({ stage }) => STAGE_VARIANTS[stage] ?? "neutral",
  ),
  // A deal value of 0 means that no value is agreed yet.
  amountColumn("Deal Value", ({ dealValue }) => dealValue || undefined, { width: 120 }),
];
