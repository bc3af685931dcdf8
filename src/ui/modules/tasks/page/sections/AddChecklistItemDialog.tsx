import { useCreateTaskChecklistItem } from "@/ui/data/taskChecklistItems";
import { EditDialog } from "@/ui/records/EditDialog";
import { fieldsFor } from "@/ui/records/fieldsFor";
import { TextField } from "@/ui/records/RecordFields";
import type { EntryDialogProps } from "@/ui/records/useEntryDialog";
import { useRecordForm } from "@/ui/records/useRecordForm";
import { useSaving } from "@/ui/records/useSaving";

const itemFields = fieldsFor<"taskChecklistItems.create">()({ title: "" });

export function AddChecklistItemDialog({ taskId, ...dialog }: EntryDialogProps & { taskId: string }) {
  const createItem = useCreateTaskChecklistItem(taskId).mutateAsync;
  const form = useRecordForm(itemFields);
  const title = form.values.title.trim();
  const { save, isSaving } = useSaving(() => createItem(title), {
    errorTitle: "Could not add checklist item",
    form,
    close: dialog.onClose,
  });
  return (
    <EditDialog
      {...dialog}
      title="Add Checklist"
      width={420}
      form={form}
      onSave={save}
      isSaving={isSaving}
      canSave={title !== ""}
      saveLabel="Submit"
    >
      <TextField form={form} name="title" label="Title" required placeholder="Title" />
    </EditDialog>
  );
}
