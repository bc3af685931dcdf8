import { Pencil, Trash2, Users } from "lucide-react";
import { useState } from "react";
import type { TeamGroup } from "@/contract/constants/settings";
import { changeSetting, useSettingQuery } from "@/ui/data/settings";
import { Avatar } from "@/ui/kit/Avatar";
import { Button } from "@/ui/kit/Button";
import { EmptyState } from "@/ui/kit/EmptyState";
import { DropdownMenuItem } from "@/ui/kit/overlays/DropdownMenu";
import { MoreMenu } from "@/ui/kit/overlays/MoreMenu";
import { codeColumn } from "@/ui/kit/tables/columns";
import type { TableColumn } from "@/ui/kit/tables/DataTable";
import { FullWidthTable } from "@/ui/kit/tables/FullWidthTable";
import { businessInitials, pluralize } from "@/ui/kit/text";
import { FocusFallback } from "@/ui/modules/settings/FocusFallback";
import { SettingsCard } from "@/ui/modules/settings/SettingsCard";
import { OpenRecord } from "@/ui/records/OpenRecord";
import { QueryState } from "@/ui/records/QueryState";
import { useSaving } from "@/ui/records/useSaving";
import { GroupDialog } from "./GroupDialog";

/** The firm's groups of staff members. */
export function GroupManagerView() {
  const query = useSettingQuery("group_manager_groups");
  const groups = query.data ?? [];
  const [isAdding, setIsAdding] = useState(false);
  const [editedId, setEditedId] = useState<string>();
  const removal = useSaving(
    async ({ id, name }: TeamGroup) => {
      await changeSetting("group_manager_groups", (stored) => stored.filter((group) => group.id !== id));
      return name;
    },
    { successMessage: (name) => `"${name}" deleted`, errorTitle: "Could not save" },
  );

  return (
    <QueryState query={query} noun="groups">
      <FocusFallback>
        <SettingsCard
          title="Groups"
          subtitle={pluralize(groups.length, "group")}
          icon={Users}
          hue="teal"
          actions={
            <Button variant="primary" onClick={() => setIsAdding(true)}>
              + Add
            </Button>
          }
        >
          {groups.length > 0 ? (
            <FullWidthTable
              label="Groups"
              columns={createColumns(({ id }) => setEditedId(id), removal)}
              rows={groups}
            />
          ) : (
            <EmptyState icon={Users} hue="teal" title="No groups yet" />
          )}
        </SettingsCard>
      </FocusFallback>
      {isAdding && <GroupDialog onClose={() => setIsAdding(false)} />}
      <OpenRecord key={editedId} record={groups.find(({ id }) => id === editedId)} noun="group">
        {(group) => <GroupDialog editing={group} onClose={() => setEditedId(undefined)} />}
      </OpenRecord>
    </QueryState>
  );
}

const createColumns = (
  onEdit: (group: TeamGroup) => void,
  removal: { save: (group: TeamGroup) => unknown; isSaving: boolean },
): TableColumn<TeamGroup>[] => [
  {
    header: "Name",
    width: 260,
    grows: true,
    cell: ({ name }) => (
      <span className="flex items-center gap-3">
        <Avatar initials={businessInitials(name)} />
        <strong className="truncate font-semibold text-primary">{name}</strong>
      </span>
    ),
  },
  codeColumn("Group ID", ({ groupId }) => groupId, { width: 260 }),
  {
    header: "",
    width: 56,
    cell: (group) => (
      <MoreMenu label={`Actions for ${group.name}`} isInRow>
        <DropdownMenuItem icon={Pencil} onSelect={() => onEdit(group)}>
          Edit
        </DropdownMenuItem>
        <DropdownMenuItem
          icon={Trash2}
          danger
          disabled={removal.isSaving}
          onSelect={() => removal.save(group)}
        >
          Delete
        </DropdownMenuItem>
      </MoreMenu>
    ),
  },
];
