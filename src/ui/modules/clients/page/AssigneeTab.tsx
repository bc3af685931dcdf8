import { UserCheck, Users } from "lucide-react";
import { useState } from "react";
import type { ClientAssignee } from "@/contract/clientAssignees";
import type { ClientAssigneeRole } from "@/contract/constants/clientAssignees";
import { useAddClientAssignee, useClientAssignees, useRemoveClientAssignee } from "@/ui/data/clientAssignees";
import { useAssignableUsers } from "@/ui/data/team";
import { Button } from "@/ui/kit/Button";
import { EmptyState } from "@/ui/kit/EmptyState";
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from "@/ui/kit/overlays/DropdownMenu";
import { MoreMenu } from "@/ui/kit/overlays/MoreMenu";
import { showErrorToast } from "@/ui/kit/overlays/toastStore";
import { SectionCard } from "@/ui/kit/SectionCard";
import { SegmentedTabs } from "@/ui/kit/SegmentedTabs";
import { badgeColumn, nameColumn, textColumn } from "@/ui/kit/tables/columns";
import { DataTable, type TableColumn } from "@/ui/kit/tables/DataTable";
import { TwoLineCell } from "@/ui/kit/tables/TwoLineCell";
import { fullName, nameInitials } from "@/ui/kit/text";
import { QueryState } from "@/ui/records/QueryState";

const SUB_TABS: { id: ClientAssigneeRole; label: string }[] = [
  { id: "Assignee", label: "Assignee" },
  { id: "Auditor", label: "Auditor" },
];

const ROLES = {
  Assignee: { icon: Users, hue: "blue", nounWithArticle: "an assignee" },
  Auditor: { icon: UserCheck, hue: "purple", nounWithArticle: "an auditor" },
} as const;

/** The staff members who work for a client, and those who audit this work. One person can have both roles. */
export function AssigneeTab({ clientId }: { clientId: string }) {
  const query = useClientAssignees(clientId);
  const staffQuery = useAssignableUsers();
  const addMutation = useAddClientAssignee();
  const removeMutation = useRemoveClientAssignee();
  const [role, setRole] = useState<ClientAssigneeRole>("Assignee");

  const { icon, hue, nounWithArticle } = ROLES[role];
  const rows = query.data?.filter((assignee) => assignee.role === role) ?? [];
  const candidates = (staffQuery.data ?? []).filter(({ id }) => !rows.some(({ userId }) => userId === id));

  const addAssignee = (userId: string) =>
    addMutation
      .mutateAsync({ clientId, userId, role })
      .catch((error) => showErrorToast(`Could not add ${role.toLowerCase()}`, error));
  const removeAssignee = (id: string) =>
    removeMutation.mutateAsync(id).catch((error) => showErrorToast("Could not remove", error));

  return (
    <SectionCard
      icon={icon}
      hue={hue}
      title={role}
      count={query.data && rows.length}
      actions={
        <>
          <SegmentedTabs
            variant="pill"
            aria-label="Role"
            items={SUB_TABS}
            value={role}
            onValueChange={(id) => setRole(id as ClientAssigneeRole)}
          />
          <DropdownMenu>
            <DropdownMenuTrigger>
              <Button
                size="sm"
                variant="primary"
                disabled={candidates.length === 0 && !staffQuery.isLoadingError}
              >
                + Add {role}
              </Button>
            </DropdownMenuTrigger>
            <DropdownMenuContent>
              {candidates.map((member) => (
                <DropdownMenuItem key={member.id} onSelect={() => addAssignee(member.id)}>
                  {fullName(member)}
                </DropdownMenuItem>
              ))}
              {candidates.length === 0 && (
                <QueryState query={staffQuery} noun="team members">
                  <p className="px-2.5 py-1.5 text-faint">Everyone is already {nounWithArticle}.</p>
                </QueryState>
              )}
            </DropdownMenuContent>
          </DropdownMenu>
        </>
      }
    >
      {rows.length > 0 ? (
        <DataTable hidesUnneededPager columns={createColumns(role, removeAssignee)} data={rows} />
      ) : (
        <QueryState query={query} noun="assignees">
          <EmptyState
            icon={icon}
            hue={hue}
            title={`No ${role.toLowerCase()}s yet`}
            description={`Add a team member as ${nounWithArticle} for this client.`}
          />
        </QueryState>
      )}
    </SectionCard>
  );
}

const createColumns = (
  role: ClientAssigneeRole,
  onRemove: (id: string) => void,
): TableColumn<ClientAssignee>[] => [
  nameColumn(role, (assignee) => (
    <TwoLineCell
      initials={nameInitials(assignee).toUpperCase()}
      avatarShape="circle"
      primary={fullName(assignee)}
    />
  )),
  textColumn("Designation", ({ designation }) => designation),
  textColumn("Department", ({ department }) => department),
  badgeColumn(
    "Role",
    ({ teamRole }) => teamRole,
    () => "purple",
    { width: 160 },
  ),
  {
    header: "",
    width: 56,
    cell: (assignee) => (
      <MoreMenu label={`Actions for ${fullName(assignee)}`} isInRow>
        <DropdownMenuItem danger onSelect={() => onRemove(assignee.id)}>
          Remove
        </DropdownMenuItem>
      </MoreMenu>
    ),
  },
];
