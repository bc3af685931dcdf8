import type { MouseEvent } from "react";
import type { TenantApprovalStatus } from "@/contract/constants/auth";
import type { PlatformTenantSummary } from "@/contract/platformAdmin";
import { Badge, type BadgeVariant } from "@/ui/kit/Badge";
import { Button } from "@/ui/kit/Button";
import { HUES } from "@/ui/kit/hues";
import { codeColumn, dateColumn, nameColumn, textColumn } from "@/ui/kit/tables/columns";
import type { TableColumn } from "@/ui/kit/tables/DataTable";
import { TwoLineCell } from "@/ui/kit/tables/TwoLineCell";
import { businessInitials, formatMobile } from "@/ui/kit/text";

const STATUS_VARIANT: Record<TenantApprovalStatus, BadgeVariant> = {
  pending_approval: "warning",
  active: "success",
  rejected: "danger",
  suspended: "neutral",
};

interface FirmActions {
  approve: (firm: PlatformTenantSummary) => void;
  reject: (firm: PlatformTenantSummary) => void;
  remove: (firm: PlatformTenantSummary) => void;
}

/** The second click of a double click would decide about the next firm, which has moved up. */
const ignoreDoubleClick = (onClick: () => void) => (event: MouseEvent) => {
  if (event.detail < 2) onClick();
};

export const firmColumns = ({
  approve,
  reject,
  remove,
}: FirmActions): TableColumn<PlatformTenantSummary>[] => [
  nameColumn("Firm", ({ firmName }) => (
    <TwoLineCell initials={businessInitials(firmName)} primary={firmName} />
  )),
  textColumn("Owner", ({ ownerName }) => ownerName, { width: 140 }),
  textColumn(
    "Email",
    ({ ownerEmail }) => ownerEmail && <span className={HUES.blue.text}>{ownerEmail}</span>,
    { width: 200 },
  ),
  codeColumn("Mobile", ({ ownerMobile }) => ownerMobile && formatMobile(ownerMobile)),
  dateColumn("Registered", ({ registeredAt }) => registeredAt),
  {
    header: "Status",
    width: 150,
    cell: ({ status, rejectionReason }) => (
      <>
        <Badge variant={STATUS_VARIANT[status]}>{status}</Badge>
        {rejectionReason && <p className="truncate text-faint text-tiny">{rejectionReason}</p>}
      </>
    ),
  },
  {
    header: "Actions",
    width: 236,
    pinned: "end",
    cell: (firm) =>
      firm.status !== "active" && (
        <div className="flex gap-1.5">
          <Button variant="tinted" size="sm" onClick={ignoreDoubleClick(() => approve(firm))}>
            Approve
          </Button>
          {firm.status === "pending_approval" && (
            <Button variant="danger" size="sm" onClick={ignoreDoubleClick(() => reject(firm))}>
              Reject
            </Button>
          )}
          <Button size="sm" onClick={() => remove(firm)}>
            Delete
          </Button>
        </div>
      ),
  },
];
