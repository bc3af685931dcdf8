import type { LucideIcon } from "lucide-react";
import type { ComponentProps, ReactNode } from "react";
import type { ModuleId } from "@/contract/constants/permissions";
import { useAuthStore, usePermissions } from "@/ui/data/authStore";
import { EmptyState } from "@/ui/kit/EmptyState";
import { SectionCard } from "@/ui/kit/SectionCard";
import { nameColumn } from "@/ui/kit/tables/columns";
import { DataTable, type TableColumn } from "@/ui/kit/tables/DataTable";
import { TwoLineCell } from "@/ui/kit/tables/TwoLineCell";
import { personInitials } from "@/ui/kit/text";
import { DecisionButtons } from "@/ui/modules/requests/DecisionButtons";
import type { useRequestDecision } from "@/ui/modules/requests/useRequestDecision";
import { QueryState } from "@/ui/records/QueryState";

interface Request {
  id: string;
  userId: string;
  employeeName: string | null;
  status: string;
  decidesHimself?: boolean;
}

interface RequestsCardProps<R> {
  icon: LucideIcon;
  title: string;
  query: ComponentProps<typeof QueryState>["query"] & { data: R[] | undefined };
  /** The requests in the plural, such as "leave applications". */
  noun: string;
  columns: TableColumn<R>[];
  decision: ReturnType<typeof useRequestDecision>;
  /** Users need the right to approve in this module to decide on the requests. */
  module: ModuleId;
  createButton: ReactNode;
}

/** A list of staff requests, with buttons to approve and reject them. */
export function RequestsCard<R extends Request>({
  icon,
  title,
  query,
  noun,
  columns,
  decision,
  module,
  createButton,
}: RequestsCardProps<R>) {
  const ownId = useAuthStore(({ userId }) => userId);
  const { can, isModuleEnabled } = usePermissions();
  const canDecide = can(module, "approve") && isModuleEnabled(module);
  const requests = query.data ?? [];
  const applicantColumn = nameColumn<R>(
    "Applicant",
    ({ employeeName, userId }) => (
      <TwoLineCell
        initials={employeeName ? personInitials(employeeName) : "?"}
        primary={employeeName ?? userId}
        avatarShape="circle"
      />
    ),
    { width: 172 },
  );
  const decisionColumn: TableColumn<R> = {
    header: "Actions",
    width: 162,
    pinned: "end",
    blocksRowClick: true,
    cell: ({ id, userId, status, decidesHimself }) =>
      // Users can't decide on their own requests. The server makes an exception for the firm's owner, if no other user
      // can decide, and sets `decidesHimself`.
      status === "pending" &&
      (userId !== ownId || decidesHimself) && <DecisionButtons requestId={id} decision={decision} />,
  };
  return (
    <SectionCard
      icon={icon}
      title={title}
      count={query.data?.length}
      actions={createButton}
      className="min-h-75 flex-1 short:min-h-60"
    >
      <DataTable
        fillHeight
        columns={[applicantColumn, ...columns, ...(canDecide ? [decisionColumn] : [])]}
        data={requests}
        emptyState={
          <QueryState query={query} noun={noun}>
            <EmptyState icon={icon} title={`No ${noun}`} />
          </QueryState>
        }
      />
    </SectionCard>
  );
}
