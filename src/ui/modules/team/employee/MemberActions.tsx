import { useState } from "react";
import type { EmployeeDetail } from "@/contract/team";
import { useDeactivateStaff, useReactivateStaff } from "@/ui/data/team";
import { ConfirmDialog } from "@/ui/kit/overlays/ConfirmDialog";
import { DropdownMenuItem } from "@/ui/kit/overlays/DropdownMenu";
import { MoreMenu } from "@/ui/kit/overlays/MoreMenu";
import { Can } from "@/ui/modules/team/permissions/Can";
import { useBack } from "@/ui/navigation/useBack";
import { useSaving } from "@/ui/records/useSaving";
import { DeleteMemberDialog } from "./DeleteMemberDialog";

/** Takes a member's access away, gives it back, or deletes him. */
export function MemberActions({ employee: { id, status } }: { employee: EmployeeDetail }) {
  const { goBack } = useBack();
  const [asked, setAsked] = useState<"deactivate" | "delete">();
  const close = () => setAsked(undefined);
  const deactivation = useSaving(useDeactivateStaff().mutateAsync, {
    done: "Team member deactivated",
    failed: "Could not deactivate",
  });
  const reactivation = useSaving(useReactivateStaff().mutateAsync, {
    done: "Team member reactivated",
    failed: "Could not reactivate",
  });

  return (
    <>
      <MoreMenu label="More actions" disabled={reactivation.isSaving}>
        {status === "suspended" ? (
          <DropdownMenuItem onSelect={() => reactivation.save(id)}>Reactivate</DropdownMenuItem>
        ) : (
          <DropdownMenuItem onSelect={() => setAsked("deactivate")}>Deactivate</DropdownMenuItem>
        )}
        <Can module="team" action="delete">
          <DropdownMenuItem danger onSelect={() => setAsked("delete")}>
            Delete
          </DropdownMenuItem>
        </Can>
      </MoreMenu>
      {asked === "deactivate" && (
        <ConfirmDialog
          onClose={close}
          tone="danger"
          title="Deactivate team member?"
          description="They will be signed out immediately and can no longer log in. You can reactivate them later."
          confirmLabel="Deactivate"
          onConfirm={() => deactivation.save(id)}
        />
      )}
      {asked === "delete" && <DeleteMemberDialog employeeId={id} onDeleted={goBack} onClose={close} />}
    </>
  );
}
