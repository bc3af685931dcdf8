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
import type { useDecision } from "@/ui/modules/requests/useDecision";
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
  /** What is loaded: "leave applications". Without any it says that there are none. */
  what: string;
  columns: TableColumn<R>[];
  decision: ReturnType<typeof useDecision>;
  /** Whose right to approve it takes. */
  module: ModuleId;
  /** Asks for one more. */
  action: ReactNode;
}

/** What the staff ask for, and the buttons to decide on it. */
export function RequestsCard<R extends Request>({
  icon,
  title,
  query,
  what,
  columns,
  decision,
  module,
  action,
}: RequestsCardProps<R>) {
  const ownId = useAuthStore(({ userId }) => userId);
  const { can, isModuleEnabled } = usePermissions();
  const canDecide = can(module, "approve") && isModuleEnabled(module);
  const requests = query.data ?? [];
  const applicant = nameColumn<R>(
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
  const decide: TableColumn<R> = {
    header: "Actions",
    width: 162,
    pinned: "end",
    blocksRowClick: true,
    cell: ({ id, userId, status, decidesHimself }) =>
      // Nobody decides on his own, as long as somebody else may.
      status === "pending" &&
      (userId !== ownId || decidesHimself) && <DecisionButtons id={id} decision={decision} />,
  };
  return (
    <SectionCard
      icon={icon}
      title={title}
      count={query.data?.length}
      actions={action}
      className="min-h-75 flex-1 short:min-h-60"
    >
      <DataTable
        fillHeight
        columns={[applicant, ...columns, ...(canDecide ? [decide] : [])]}
        data={requests}
        emptyState={
          <QueryState query={query} noun={what}>
            <EmptyState icon={icon} title={`No ${what}`} />
          </QueryState>
        }
      />
    </SectionCard>
  );
}
