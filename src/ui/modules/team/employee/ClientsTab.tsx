import { Users } from "lucide-react";
import type { UserClientAssignment } from "@/contract/clientAssignees";
import { useUserClientAssignments } from "@/ui/data/clientAssignees";
import { EmptyState } from "@/ui/kit/EmptyState";
import { badgeColumn, codeColumn, nameColumn, textColumn } from "@/ui/kit/tables/columns";
import { DataTable } from "@/ui/kit/tables/DataTable";
import { openClient } from "@/ui/modules/clients/openClient";
import { QueryState } from "@/ui/records/QueryState";

const COLUMNS = [
  nameColumn<UserClientAssignment>("Client", ({ clientId, businessName }) => (
    <button
      type="button"
      className="max-w-full truncate font-semibold text-brand hover:underline"
      onClick={() => openClient({ id: clientId, businessName })}
    >
      {businessName}
    </button>
  )),
  codeColumn<UserClientAssignment>("Client ID", ({ clientCode }) => clientCode),
  badgeColumn<UserClientAssignment>(
    "Status",
    ({ status }) => status,
    ({ status }) => (status === "Active" ? "success" : "neutral"),
  ),
  textColumn<UserClientAssignment>("Role", ({ role }) => role),
];

export function ClientsTab({ employeeId }: { employeeId: string }) {
  const query = useUserClientAssignments(employeeId);
  return query.data?.length ? (
    <DataTable columns={COLUMNS} data={query.data} />
  ) : (
    <QueryState query={query} noun="clients">
      <EmptyState
        icon={Users}
        title="No clients assigned"
        description="Clients assigned to this team member (as Assignee or Auditor) will appear here."
      />
    </QueryState>
  );
}
