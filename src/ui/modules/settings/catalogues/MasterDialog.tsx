import type { PasswordMaster } from "@/contract/passwordMasters";
import { useCreatePasswordMaster, useUpdatePasswordMaster } from "@/ui/data/passwordMasters";
import { EditDialog } from "@/ui/records/EditDialog";
import { fieldsFor, filledValues } from "@/ui/records/fieldsFor";
import { TextField } from "@/ui/records/RecordFields";
import { useRecordForm } from "@/ui/records/useRecordForm";
import { useSaving } from "@/ui/records/useSaving";

const portalFields = fieldsFor<"passwordMasters.create">()({ name: "", link: "" });

interface MasterDialogProps {
  /** Undefined for a new portal. */
  editing?: PasswordMaster;
  onClose: () => void;
}

/**
 * Adds or edits a portal (a "master"), such as that of the income tax office, for which clients' passwords are stored.
 */
export function MasterDialog({ editing, onClose }: MasterDialogProps) {
  const create = useCreatePasswordMaster();
  const update = useUpdatePasswordMaster();
  const form = useRecordForm(portalFields, editing);
  const { save, isSaving } = useSaving(
    () =>
      editing
        ? // This operation replaces all fields, so unchanged ones are sent too.
          form.update((_changes, { before, values }) =>
            update.mutateAsync({ id: editing.id, ...filledValues(portalFields, values), madeOf: before }),
          )
        : create.mutateAsync(form.filledValues()),
    {
      successMessage: editing ? "Updated" : "Added",
      errorTitle: editing ? "Could not update" : "Could not add",
      form,
      close: onClose,
    },
  );
  return (
    <EditDialog
      title={editing ? "Edit Password Manager" : "Add Password Manager"}
      width={420}
      onClose={onClose}
      form={form}
      onSave={save}
      isSaving={isSaving}
      canSave={form.values.name.trim() !== ""}
      saveLabel="Submit"
    >
      <div className="grid gap-3">
        <TextField form={form} name="name" label="Name" required placeholder="Name" />
        <TextField form={form} name="link" label="Link" placeholder="Link" />
      </div>
    </EditDialog>
  );
}
