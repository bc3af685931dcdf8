import type { MouseEvent } from "react";
import type { TenantApprovalStatus } from "@/contract/choices/auth";
import type { PlatformTenantSummary } from "@/contract/platformAdmin";
import { Avatar } from "@/ui/kit/Avatar";
import { Badge, type BadgeVariant } from "@/ui/kit/Badge";
import { Button } from "@/ui/kit/Button";
import type { TableColumn } from "@/ui/kit/DataTable";
import { formatDateOnly } from "@/ui/kit/dates";
import { businessInitials, spacedMobile } from "@/ui/kit/words";

const STATUS_VARIANT: Record<TenantApprovalStatus, BadgeVariant> = {
  pending_approval: "warning",
  active: "success",
  rejected: "danger",
  suspended: "neutral",
};

interface Decisions {
  approve: (firm: PlatformTenantSummary) => void;
  reject: (firm: PlatformTenantSummary) => void;
  remove: (firm: PlatformTenantSummary) => void;
}

/** The second click of a double click would meet the firm that has moved up into the place of the first. */
const once = (decide: () => void) => (event: MouseEvent) => {
  if (event.detail < 2) decide();
};

export const firmColumns = ({ approve, reject, remove }: Decisions): TableColumn<PlatformTenantSummary>[] => [
  {
    id: "firm",
    header: "Firm",
    cell: ({ record: { firmName } }) => (
      <div className="flex items-center gap-2.5">
        <Avatar initials={businessInitials(firmName)} size={34} />
        <span className="truncate font-semibold text-primary" title={firmName}>
          {firmName}
        </span>
      </div>
    ),
  },
  { id: "owner", header: "Owner", cell: ({ record }) => record.ownerName ?? "—" },
  {
    id: "email",
    header: "Email",
    cell: ({ record }) =>
      record.ownerEmail ? <span className="text-blue-text">{record.ownerEmail}</span> : "—",
  },
  {
    id: "mobile",
    header: "Mobile",
    cell: ({ record }) =>
      record.ownerMobile ? (
        <span className="font-mono text-small">{spacedMobile(record.ownerMobile)}</span>
      ) : (
        "—"
      ),
  },
  {
    id: "registered",
    header: "Registered",
    cell: ({ record }) => <span className="font-mono text-small">{formatDateOnly(record.registeredAt)}</span>,
  },
  {
    id: "status",
    header: "Status",
    cell: ({ record: { status, rejectionReason } }) => (
      <>
        <Badge variant={STATUS_VARIANT[status]}>{status}</Badge>
        {rejectionReason && (
          <p className="truncate text-faint text-tiny" title={rejectionReason}>
            {rejectionReason}
          </p>
        )}
      </>
    ),
  },
  {
    id: "actions",
    header: "Actions",
    size: 236,
    cell: ({ record }) =>
      record.status !== "active" && (
        <div className="flex gap-1.5">
          <Button variant="tinted" size="sm" onClick={once(() => approve(record))}>
            Approve
          </Button>
          {record.status === "pending_approval" && (
            <Button variant="danger" size="sm" onClick={once(() => reject(record))}>
              Reject
            </Button>
          )}
          <Button size="sm" onClick={() => remove(record)}>
            Delete
          </Button>
        </div>
      ),
  },
];
