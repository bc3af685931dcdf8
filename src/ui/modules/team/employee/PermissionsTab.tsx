import { ShieldCheck } from "lucide-react";
import type { EmployeeDetail } from "@/contract/team";
import { usePermissions } from "@/ui/data/authStore";
import { usePermissionOverrides } from "@/ui/data/permissionOverrides";
import { Button } from "@/ui/kit/Button";
import { SectionCard } from "@/ui/kit/SectionCard";
import { Can } from "@/ui/modules/team/permissions/Can";
import { PermissionOverridesGrid } from "@/ui/modules/team/permissions/PermissionOverridesGrid";
import {
  type PermissionDraftState,
  usePermissionDraft,
} from "@/ui/modules/team/permissions/usePermissionDraft";
import { QueryState } from "@/ui/records/QueryState";
import { useSaving } from "@/ui/records/useSaving";

interface PermissionsTabProps {
  employee: EmployeeDetail;
  draftState: PermissionDraftState;
}

export function PermissionsTab({ employee: { id, role }, draftState }: PermissionsTabProps) {
  const query = usePermissionOverrides(id);
  const canEdit = usePermissions().can("team", "edit");
  const permissionDraft = usePermissionDraft(query.data?.overrides, draftState);
  const { save, isSaving } = useSaving(() => permissionDraft.save(id), {
    successMessage: "Permissions updated",
    errorTitle: "Could not update permissions",
    close: permissionDraft.discard,
  });

  if (!query.data) return <QueryState query={query} noun="permissions" />;
  return (
    <SectionCard
      icon={ShieldCheck}
      hue="purple"
      title="Permissions"
      className="max-w-220"
      subtitle={`Click a cell to grant or revoke access beyond ${role}'s role default. Cells left at “—” use the role's own permissions.`}
      actions={
        <Can module="team" action="edit">
          <Button variant="primary" disabled={isSaving} onClick={() => save()}>
            {isSaving ? "Saving…" : "Save Permissions"}
          </Button>
        </Can>
      }
    >
      <PermissionOverridesGrid
        value={permissionDraft.overrides}
        roleDefaults={query.data.roleDefaults}
        disabled={!canEdit || isSaving}
        onChange={permissionDraft.setOverrides}
      />
    </SectionCard>
  );
}
