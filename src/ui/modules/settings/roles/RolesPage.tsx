import { Shield } from "lucide-react";
import { useRef, useState } from "react";
import type { Role } from "@/contract/roles";
import { useDeleteRole, useRoles } from "@/ui/data/roles";
import { Badge } from "@/ui/kit/Badge";
import { Button } from "@/ui/kit/Button";
import { hueFor } from "@/ui/kit/hues";
import { IconTile } from "@/ui/kit/IconTile";
import { useFocusFallback } from "@/ui/kit/overlays/useFocusFallback";
import { pluralize } from "@/ui/kit/text";
import { RemoveButton } from "@/ui/modules/settings/RemoveButton";
import { SettingsCard } from "@/ui/modules/settings/SettingsCard";
import { SettingsPageLayout } from "@/ui/modules/settings/SettingsPageLayout";
import { SettingsRow } from "@/ui/modules/settings/SettingsRow";
import { useRestoredState } from "@/ui/navigation/useRestoredState";
import { useTabState } from "@/ui/navigation/useTabState";
import { DeleteDialog } from "@/ui/records/DeleteDialog";
import { OpenRecord } from "@/ui/records/OpenRecord";
import { QueryState } from "@/ui/records/QueryState";
import { RoleEditor } from "./RoleEditor";

const NEW_ROLE_ID = "new";

/** The list of roles, or the editor for one of them. */
export function RolesPage() {
  const query = useRoles();
  const [unsavedForm, setUnsavedForm] = useTabState<unknown>("form", undefined);
  // When the user returns to this page, the editor is only opened again if it has unsaved text.
  const [editedId, setEditedId] = useRestoredState<string | null>("edited", null, (restoredId) =>
    unsavedForm ? restoredId : null,
  );
  const edit = (id: string | null) => {
    setEditedId(id);
    setUnsavedForm(undefined);
  };
  const close = () => edit(null);
  const container = useRef<HTMLDivElement>(null);
  const focusFallback = useFocusFallback(() =>
    container.current?.querySelector<HTMLElement>("input:not(:disabled)"),
  );

  return (
    <div ref={container} className="contents" {...focusFallback}>
      {editedId === NEW_ROLE_ID ? (
        <RoleEditor onClose={close} />
      ) : (
        <OpenRecord
          record={query.data?.find(({ id }) => id === editedId)}
          noun="role"
          fallback={
            <SettingsPageLayout page="roles">
              <RoleList query={query} onEdit={edit} />
            </SettingsPageLayout>
          }
        >
          {(role) => <RoleEditor role={role} onClose={close} />}
        </OpenRecord>
      )}
    </div>
  );
}

interface RoleListProps {
  query: ReturnType<typeof useRoles>;
  onEdit: (id: string) => void;
}

function RoleList({ query, onEdit }: RoleListProps) {
  const [roleToDelete, setRoleToDelete] = useState<Role>();
  const remove = useDeleteRole().mutateAsync;
  return (
    <SettingsCard
      title="Roles"
      subtitle={query.data && pluralize(query.data.length, "role")}
      icon={Shield}
      hue="purple"
      actions={
        <Button variant="primary" onClick={() => onEdit(NEW_ROLE_ID)}>
          + Add Role
        </Button>
      }
    >
      <QueryState query={query} noun="roles">
        <ul>
          {query.data?.map((role) => (
            <SettingsRow
              key={role.id}
              leading={<IconTile icon={Shield} hue={hueFor(role.name)} size={34} />}
              title={role.name}
              subtitle={role.description}
              trailing={
                <>
                  {role.isSystem && <Badge variant="purple">Default</Badge>}
                  <Button size="sm" aria-label={`Edit ${role.name}`} onClick={() => onEdit(role.id)}>
                    Edit
                  </Button>
                  {role.isSystem ? (
                    // An empty space instead of the delete button, so that all "Edit" buttons are aligned.
                    <span className="w-7" />
                  ) : (
                    <RemoveButton title={`Delete ${role.name}`} onClick={() => setRoleToDelete(role)} />
                  )}
                </>
              }
            />
          ))}
        </ul>
      </QueryState>
      {roleToDelete && (
        <DeleteDialog
          noun="role"
          description={`The "${roleToDelete.name}" role will be deleted. This can't be undone.`}
          onDelete={() => remove(roleToDelete.id)}
          onClose={() => setRoleToDelete(undefined)}
        />
      )}
    </SettingsCard>
  );
}
