import { Globe } from "lucide-react";
import { useState } from "react";
import type { PasswordMaster } from "@/contract/passwordMasters";
import { useDeletePasswordMaster, usePasswordMasters } from "@/ui/data/passwordMasters";
import { Button } from "@/ui/kit/Button";
import { hueFor } from "@/ui/kit/hues";
import { IconTile } from "@/ui/kit/IconTile";
import { DropdownMenuItem } from "@/ui/kit/overlays/DropdownMenu";
import { MoreMenu } from "@/ui/kit/overlays/MoreMenu";
import { textColumn } from "@/ui/kit/tables/columns";
import type { TableColumn } from "@/ui/kit/tables/DataTable";
import { FullWidthTable } from "@/ui/kit/tables/FullWidthTable";
import { SettingsCard } from "@/ui/modules/settings/SettingsCard";
import { OpenRecord } from "@/ui/records/OpenRecord";
import { QueryState } from "@/ui/records/QueryState";
import { useSaving } from "@/ui/records/useSaving";
import { DefaultBadge } from "./DefaultBadge";
import { MasterDialog } from "./MasterDialog";

/** The portals that users can select when they save a client's password, such as the income tax portal. */
export function PasswordManagerView() {
  const query = usePasswordMasters();
  const portals = query.data ?? [];
  const [isAdding, setIsAdding] = useState(false);
  const [editedId, setEditedId] = useState<string>();
  const remove = useDeletePasswordMaster().mutateAsync;
  const removal = useSaving(
    async ({ id, name }: PasswordMaster) => {
      await remove(id);
      return name;
    },
    { successMessage: (name) => `"${name}" deleted`, errorTitle: "Could not delete" },
  );

  return (
    <SettingsCard
      title={query.data ? `Password Manager (${portals.length})` : "Password Manager"}
      subtitle="Portals offered when saving a client password"
      actions={
        <Button variant="primary" onClick={() => setIsAdding(true)}>
          + Add
        </Button>
      }
    >
      <QueryState query={query} noun="portals">
        <FullWidthTable
          label="Portals"
          columns={createColumns(({ id }) => setEditedId(id), removal)}
          rows={portals}
        />
      </QueryState>
      {isAdding && <MasterDialog onClose={() => setIsAdding(false)} />}
      <OpenRecord key={editedId} record={portals.find(({ id }) => id === editedId)} noun="portal">
        {(portal) => <MasterDialog editing={portal} onClose={() => setEditedId(undefined)} />}
      </OpenRecord>
    </SettingsCard>
  );
}

const createColumns = (
  onEdit: (portal: PasswordMaster) => void,
  removal: { save: (portal: PasswordMaster) => unknown; isSaving: boolean },
): TableColumn<PasswordMaster>[] => [
  {
    header: "Name",
    width: 260,
    grows: true,
    cell: ({ name, isDefault }) => (
      <span className="flex items-center gap-3">
        <IconTile icon={Globe} hue={hueFor(name)} size={30} />
        <strong className="truncate font-semibold text-primary">{name}</strong>
        {isDefault && <DefaultBadge />}
      </span>
    ),
  },
  textColumn("Link", ({ link }) => link, { width: 260 }),
  {
    header: "",
    width: 56,
    cell: (portal) =>
      !portal.isDefault && (
        <MoreMenu label={`Actions for ${portal.name}`} isInRow>
          <DropdownMenuItem onSelect={() => onEdit(portal)}>Edit</DropdownMenuItem>
          <DropdownMenuItem danger disabled={removal.isSaving} onSelect={() => removal.save(portal)}>
            Delete
          </DropdownMenuItem>
        </MoreMenu>
      ),
  },
];
