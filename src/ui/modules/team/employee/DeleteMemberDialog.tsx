import { useState } from "react";
import { useDeleteStaff, useEmployees } from "@/ui/data/team";
import { Button } from "@/ui/kit/Button";
import { FormField } from "@/ui/kit/fields/FormField";
import { Select } from "@/ui/kit/fields/Select";
import { Dialog } from "@/ui/kit/overlays/Dialog";
import { fullName } from "@/ui/kit/text";
import { QueryState } from "@/ui/records/QueryState";
import { useSaving } from "@/ui/records/useSaving";

interface DeleteMemberDialogProps {
  employeeId: string;
  onDeleted: () => void;
  onClose: () => void;
}

/** Asks for confirmation, and which staff member takes over the open work. */
export function DeleteMemberDialog({ employeeId, onDeleted, onClose }: DeleteMemberDialogProps) {
  const staff = useEmployees();
  const [successor, setSuccessor] = useState("");
  const remove = useDeleteStaff().mutateAsync;
  const { save, isSaving } = useSaving(
    () => remove({ id: employeeId, ...(successor && { reassignToUserId: successor }) }),
    { successMessage: "Team member deleted", errorTitle: "Could not delete", close: onDeleted },
  );
  const successorOptions = (staff.data ?? [])
    .filter(({ id, status }) => id !== employeeId && status === "active")
    .map((member) => ({ value: member.id, label: fullName(member) }));

  return (
    <Dialog
      onClose={onClose}
      isSaving={isSaving}
      title="Delete team member?"
      width={440}
      hasUnsavedInput={successor !== ""}
      footer={
        <>
          <Button size="sm" disabled={isSaving} onClick={onClose}>
            Cancel
          </Button>
          <Button size="sm" variant="danger" disabled={isSaving || !staff.data} onClick={() => save()}>
            {isSaving ? "Working…" : "Delete"}
          </Button>
        </>
      }
    >
      <p className="text-muted">
        This can't be undone — they'll disappear from Team and lose login access. Past tasks, invoices, and
        audit history stay exactly as they are.
      </p>
      {/* The "Delete" button stays disabled until the successors can be chosen, because deleting can't be undone. */}
      <QueryState query={staff} noun="their colleagues">
        {successorOptions.length > 0 && (
          <FormField label="Reassign their work to (optional)" className="mt-4">
            <Select
              options={[{ value: "", label: "Leave unassigned" }, ...successorOptions]}
              value={successor}
              onValueChange={setSuccessor}
            />
          </FormField>
        )}
      </QueryState>
    </Dialog>
  );
}
