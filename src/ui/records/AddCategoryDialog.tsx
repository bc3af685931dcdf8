import { Button } from "@/ui/kit/Button";
import { FormField } from "@/ui/kit/fields/FormField";
import { Input } from "@/ui/kit/fields/Input";
import { Dialog } from "@/ui/kit/overlays/Dialog";
import { useToastStore } from "@/ui/kit/overlays/toastStore";
import { useDialogState } from "@/ui/navigation/useDialogState";
import type { EntryDialogProps } from "./useEntryDialog";
import { useSaving } from "./useSaving";

interface AddCategoryDialogProps extends EntryDialogProps {
  /** The kind of category, such as "Service". */
  noun: string;
  create: (name: string) => Promise<{ name: string }>;
  onCreated: (name: string) => void;
}

export function AddCategoryDialog({
  noun,
  create,
  onCreated,
  isOpen,
  onCancel,
  onClose,
}: AddCategoryDialogProps) {
  const [name, setName] = useDialogState(`${noun} category`, "");
  const { save, isSaving } = useSaving(create, {
    errorTitle: "Could not add category",
    close: (category) => {
      onCreated(category.name);
      onClose();
    },
  });

  function submit() {
    const trimmed = name.trim();
    if (trimmed) save(trimmed);
    else useToastStore.getState().push({ title: "Category name is required", tone: "danger" });
  }

  if (!isOpen) return null;
  return (
    <Dialog
      onClose={onClose}
      isSaving={isSaving}
      hasUnsavedInput={name !== ""}
      title={`Add ${noun} Category`}
      headerTone="blue"
      width={480}
      footer={
        <>
          <Button size="sm" disabled={isSaving} onClick={onCancel}>
            Cancel
          </Button>
          <Button size="sm" variant="primary" disabled={isSaving} onClick={submit}>
            {isSaving ? "Saving…" : "Submit"}
          </Button>
        </>
      }
    >
      <FormField label="Category Name" required>
        <Input
          placeholder="Category Name"
          maxLength={100}
          value={name}
          onChange={(event) => setName(event.target.value)}
        />
      </FormField>
    </Dialog>
  );
}
