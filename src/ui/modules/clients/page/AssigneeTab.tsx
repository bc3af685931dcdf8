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
  Assignee: { icon: Users, hue: "blue", one: "an assignee" },
  Auditor: { icon: UserCheck, hue: "purple", one: "an auditor" },
} as const;

/** Who of the firm works for a client, and who audits that work. One person may do both. */
export function AssigneeTab({ clientId }: { clientId: string }) {
  const query = useClientAssignees(clientId);
  const staff = useAssignableUsers();
  const addition = useAddClientAssignee();
  const removal = useRemoveClientAssignee();
  const [role, setRole] = useState<ClientAssigneeRole>("Assignee");

  const { icon, hue, one } = ROLES[role];
  const rows = query.data?.filter((assignee) => assignee.role === role) ?? [];
  const candidates = (staff.data ?? []).filter(({ id }) => !rows.some(({ userId }) => userId === id));

  const add = (userId: string) =>
    addition
      .mutateAsync({ clientId, userId, role })
      .catch((failure) => showErrorToast(`Could not add ${role.toLowerCase()}`, failure));
  const remove = (id: string) =>
    removal.mutateAsync(id).catch((failure) => showErrorToast("Could not remove", failure));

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
              <Button size="sm" variant="primary" disabled={candidates.length === 0 && !staff.isLoadingError}>
                + Add {role}
              </Button>
            </DropdownMenuTrigger>
            <DropdownMenuContent>
              {candidates.map((person) => (
                <DropdownMenuItem key={person.id} onSelect={() => add(person.id)}>
                  {fullName(person)}
                </DropdownMenuItem>
              ))}
              {candidates.length === 0 && (
                <QueryState query={staff} noun="team members">
                  <p className="px-2.5 py-1.5 text-faint">Everyone is already {one}.</p>
                </QueryState>
              )}
            </DropdownMenuContent>
          </DropdownMenu>
        </>
      }
    >
      {rows.length > 0 ? (
        <DataTable hidesUnneededPager columns={columnsFor(role, remove)} data={rows} />
      ) : (
        <QueryState query={query} noun="assignees">
          <EmptyState
            icon={icon}
            hue={hue}
            title={`No ${role.toLowerCase()}s yet`}
            description={`Add a team member as ${one} for this client.`}
          />
        </QueryState>
      )}
    </SectionCard>
  );
}

const columnsFor = (
  role: ClientAssigneeRole,
  remove: (id: string) => void,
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
        <DropdownMenuItem danger onSelect={() => remove(assignee.id)}>
          Remove
        </DropdownMenuItem>
      </MoreMenu>
    ),
  },
];
