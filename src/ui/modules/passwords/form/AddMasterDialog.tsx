import type { PasswordMaster } from "@/contract/passwordMasters";
import { useCreatePasswordMaster } from "@/ui/data/passwordMasters";
import { EditDialog } from "@/ui/records/EditDialog";
import { fieldsFor } from "@/ui/records/fieldsFor";
import { TextField } from "@/ui/records/RecordFields";
import { useRecordForm } from "@/ui/records/useRecordForm";
import { useSaving } from "@/ui/records/useSaving";

const portalFields = fieldsFor<"passwordMasters.create">()({ name: "", link: "" });

interface AddMasterDialogProps {
  onClose: () => void;
  onCreated: (portal: PasswordMaster) => void;
}

/** Adds a portal (a "master") while the user adds or edits a password for it. */
export function AddMasterDialog({ onClose, onCreated }: AddMasterDialogProps) {
  const form = useRecordForm(portalFields);
  const createPortal = useCreatePasswordMaster();
  const { save, isSaving } = useSaving(() => createPortal.mutateAsync(form.filledValues()), {
    successMessage: "Master added",
    errorTitle: "Could not add master",
    form,
    close: (portal) => {
      onCreated(portal);
      onClose();
    },
  });
  return (
    <EditDialog
      title="Add Master"
      width={420}
      onClose={onClose}
      form={form}
      onSave={save}
      isSaving={isSaving}
      canSave={form.values.name.trim() !== ""}
    >
      <div className="grid gap-3">
        <TextField form={form} name="name" label="Name" required placeholder="e.g. FCGPR (FIRMS Portal)" />
        <TextField form={form} name="link" label="Link" placeholder="https://" />
      </div>
    </EditDialog>
  );
}
