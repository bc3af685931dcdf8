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
import { SettingsFrame } from "@/ui/modules/settings/SettingsFrame";
import { SettingsRow } from "@/ui/modules/settings/SettingsRow";
import { useRestoredState } from "@/ui/navigation/useRestoredState";
import { useTabState } from "@/ui/navigation/useTabState";
import { DeleteDialog } from "@/ui/records/DeleteDialog";
import { OpenRecord } from "@/ui/records/OpenRecord";
import { QueryState } from "@/ui/records/QueryState";
import { RoleEditor } from "./RoleEditor";

const NEW = "new";

/** The firm's roles, or one of them in the editor. */
export function RolesPage() {
  const query = useRoles();
  const [typed, setTyped] = useTabState<unknown>("form", undefined);
  // Whoever comes back finds what he typed, or else the list.
  const [edited, setEdited] = useRestoredState<string | null>("edited", null, (kept) =>
    typed ? kept : null,
  );
  const edit = (id: string | null) => {
    setEdited(id);
    setTyped(undefined);
  };
  const close = () => edit(null);
  const place = useRef<HTMLDivElement>(null);
  const focusFallback = useFocusFallback(() =>
    place.current?.querySelector<HTMLElement>("input:not(:disabled)"),
  );

  return (
    <div ref={place} className="contents" {...focusFallback}>
      {edited === NEW ? (
        <RoleEditor onClose={close} />
      ) : (
        <OpenRecord
          record={query.data?.find(({ id }) => id === edited)}
          noun="role"
          fallback={
            <SettingsFrame page="roles">
              <RoleList query={query} onEdit={edit} />
            </SettingsFrame>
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
  const [deleting, setDeleting] = useState<Role>();
  const remove = useDeleteRole().mutateAsync;
  return (
    <SettingsCard
      title="Roles"
      subtitle={query.data && pluralize(query.data.length, "role")}
      icon={Shield}
      hue="purple"
      actions={
        <Button variant="primary" onClick={() => onEdit(NEW)}>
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
                    // "Edit" stands in one column.
                    <span className="w-7" />
                  ) : (
                    <RemoveButton title={`Delete ${role.name}`} onClick={() => setDeleting(role)} />
                  )}
                </>
              }
            />
          ))}
        </ul>
      </QueryState>
      {deleting && (
        <DeleteDialog
          noun="role"
          description={`The "${deleting.name}" role will be deleted. This can't be undone.`}
          onDelete={() => remove(deleting.id)}
          onClose={() => setDeleting(undefined)}
        />
      )}
    </SettingsCard>
  );
}
