import type { DscStatus } from "@/contract/constants/dsc";
import { Badge, type BadgeVariant } from "@/ui/kit/Badge";
import { cn } from "@/ui/kit/cn";
import { formatDateOnly } from "@/ui/kit/dates";
import type { TableColumn } from "@/ui/kit/tables/DataTable";

const STATUS_VARIANT: Record<DscStatus, BadgeVariant> = {
  Active: "success",
  "Expiring soon": "warning",
  Expired: "danger",
};
const DATE_TONE: Record<DscStatus, string | undefined> = {
  Active: undefined,
  "Expiring soon": "text-warning",
  Expired: "text-danger",
};

/** Shows whether a license or certificate is active, expiring soon or expired. */
export const ExpiryBadge = ({ status }: { status: DscStatus }) => (
  <Badge variant={STATUS_VARIANT[status]}>{status}</Badge>
);

interface Expiring {
  expiryDate: string;
  status: DscStatus;
}

export const expiryColumn = <T extends Expiring>(header: string): TableColumn<T> => ({
  header,
  width: 114,
  cell: ({ expiryDate, status }) => (
    <span className={cn("font-mono text-small tracking-[-0.02em]", DATE_TONE[status])}>
      {formatDateOnly(expiryDate)}
    </span>
  ),
});

export const expiryStatusColumn = <T extends Expiring>(): TableColumn<T> => ({
  header: "Status",
  width: 124,
  cell: ({ status }) => <ExpiryBadge status={status} />,
});
