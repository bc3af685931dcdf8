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

/** Takes a member's access away, gives it back, or deletes him. */
export function MemberActions({ employee: { id, status } }: { employee: EmployeeDetail }) {
  const { goBack } = useBack();
  const [asked, setAsked] = useState<"deactivate" | "delete">();
  const close = () => setAsked(undefined);
  const deactivate = useDeactivateStaff().mutateAsync;
  const reactivate = useReactivateStaff().mutateAsync;
  const membership = useSavedToggle(
    status !== "suspended",
    (isActive) => (isActive ? reactivate(id) : deactivate(id)),
    {
      successMessage: (isActive) => `Team member ${isActive ? "reactivated" : "deactivated"}`,
      errorTitle: (isActive) => `Could not ${isActive ? "reactivate" : "deactivate"}`,
    },
  );

  return (
    <>
      <MoreMenu label="More actions" disabled={membership.isSaving}>
        {membership.isOn ? (
          <DropdownMenuItem onSelect={() => setAsked("deactivate")}>Deactivate</DropdownMenuItem>
        ) : (
          <DropdownMenuItem onSelect={membership.toggle}>Reactivate</DropdownMenuItem>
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
          // A colleague may have been faster: another press would let him in again.
          onConfirm={() => membership.isOn && membership.toggle()}
        />
      )}
      {asked === "delete" && <DeleteMemberDialog employeeId={id} onDeleted={goBack} onClose={close} />}
    </>
  );
}
