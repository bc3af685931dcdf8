import { useState } from "react";
import type { EmployeeDetail } from "@/contract/team";
import { useDeactivateStaff, useReactivateStaff } from "@/ui/data/team";
import { ConfirmDialog } from "@/ui/kit/overlays/ConfirmDialog";
import { DropdownMenuItem } from "@/ui/kit/overlays/DropdownMenu";
import { MoreMenu } from "@/ui/kit/overlays/MoreMenu";
import { Can } from "@/ui/modules/team/permissions/Can";
import { useBack } from "@/ui/navigation/useBack";
import { useSavedToggle } from "@/ui/records/useSavedToggle";
import { DeleteMemberDialog } from "./DeleteMemberDialog";

/** A menu to deactivate, reactivate or delete a staff member. */
export function MemberActions({ employee: { id, status } }: { employee: EmployeeDetail }) {
  const { goBack } = useBack();
  const [dialog, setDialog] = useState<"deactivate" | "delete">();
  const close = () => setDialog(undefined);
  const deactivate = useDeactivateStaff().mutateAsync;
  const reactivate = useReactivateStaff().mutateAsync;
  const activation = useSavedToggle(
    status !== "suspended",
    (isActive) => (isActive ? reactivate(id) : deactivate(id)),
    {
      successMessage: (isActive) => `Team member ${isActive ? "reactivated" : "deactivated"}`,
      errorTitle: (isActive) => `Could not ${isActive ? "reactivate" : "deactivate"}`,
    },
  );

  return (
    <>
      <MoreMenu label="More actions" disabled={activation.isSaving}>
        {activation.isOn ? (
          <DropdownMenuItem onSelect={() => setDialog("deactivate")}>Deactivate</DropdownMenuItem>
        ) : (
          <DropdownMenuItem onSelect={activation.toggle}>Reactivate</DropdownMenuItem>
        )}
        <Can module="team" action="delete">
          <DropdownMenuItem danger onSelect={() => setDialog("delete")}>
            Delete
          </DropdownMenuItem>
        </Can>
      </MoreMenu>
      {dialog === "deactivate" && (
        <ConfirmDialog
          onClose={close}
          tone="danger"
          title="Deactivate team member?"
          description="They will be signed out immediately and can no longer log in. You can reactivate them later."
          confirmLabel="Deactivate"
          // Another user may have deactivated the staff member while this dialog was open. Then `toggle` would
          // reactivate them.
          onConfirm={() => activation.isOn && activation.toggle()}
        />
      )}
      {dialog === "delete" && <DeleteMemberDialog employeeId={id} onDeleted={goBack} onClose={close} />}
    </>
  );
}
