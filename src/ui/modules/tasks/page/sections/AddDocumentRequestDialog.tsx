import { Plus, Trash2 } from "lucide-react";
import { useCreateTaskDocumentRequests } from "@/ui/data/taskDocumentRequests";
import { Button } from "@/ui/kit/Button";
import { Checkbox } from "@/ui/kit/fields/Checkbox";
import { FormField } from "@/ui/kit/fields/FormField";
import { Icon } from "@/ui/kit/Icon";
import { IconButton } from "@/ui/kit/IconButton";
import { EditDialog } from "@/ui/records/EditDialog";
import { fieldsFor } from "@/ui/records/fieldsFor";
import { TextField } from "@/ui/records/RecordFields";
import type { EntryDialogProps } from "@/ui/records/useEntryDialog";
import { useRecordForm } from "@/ui/records/useRecordForm";
import { useSaving } from "@/ui/records/useSaving";

/** Rows are told apart by their key, since they can be removed. */
const newRow = () => ({ key: crypto.randomUUID(), name: "", description: "" });
const requestFields = fieldsFor<"taskDocumentRequests.create">()({
  items: [newRow()],
});

const isNamed = ({ name }: { name: string }) => name.trim() !== "";
const takeFocus = (field: HTMLElement | null) => field?.focus();

/** Asks for several documents at once. */
export function AddDocumentRequestDialog({ taskId, ...dialog }: EntryDialogProps & { taskId: string }) {
  const create = useCreateTaskDocumentRequests(taskId).mutateAsync;
  const form = useRecordForm(requestFields);
  const { items } = form.values;

  const { save, isSaving } = useSaving(
    () => {
      // A refusal counts the rows that were sent: they go to the top.
      const named = items.filter(isNamed);
      form.set({ items: [...named, ...items.filter((item) => !isNamed(item))] });
      return create(
        named.map(({ name, description }) => ({
          name: name.trim(),
          description: description.trim() || undefined,
        })),
      );
    },
    { errorTitle: "Could not add document request", form, close: dialog.onClose },
  );

  return (
    <EditDialog
      {...dialog}
      title="Add Document Names"
      width={560}
      form={form}
      onSave={save}
      isSaving={isSaving}
      canSave={items.some(isNamed)}
      saveLabel="Submit"
    >
      <ul className="grid gap-2">
        {items.map(({ key }, index) => {
          const isFirst = index === 0;
          // The first row's labels stand above all others.
          const className = isFirst ? undefined : "[&>label]:sr-only";
          return (
            <li key={key} className="grid grid-cols-[1fr_1fr_26px] items-start gap-2">
              <TextField
                form={form}
                name={`items.${index}.name`}
                label="Document Name"
                required={isFirst}
                placeholder="Document Name"
                className={className}
                ref={isFirst ? undefined : takeFocus}
              />
              <TextField
                form={form}
                name={`items.${index}.description`}
                label="Description"
                placeholder="Description"
                className={className}
              />
              {!isFirst && (
                <IconButton
                  icon={Trash2}
                  color="danger"
                  className="mt-1"
                  title={`Remove document ${index + 1}`}
                  onClick={() => form.set({ items: items.toSpliced(index, 1) })}
                />
              )}
            </li>
          );
        })}
      </ul>
      <Button variant="link" className="-ml-3 mt-1" onClick={() => form.set({ items: [...items, newRow()] })}>
        <Icon icon={Plus} size={14} />
        Add More
      </Button>
      <div className="mt-2 flex items-center gap-4">
        <span className="text-subtle">Sync To:</span>
        <FormField label="Current Task" isLabelAfter>
          <Checkbox checked disabled onCheckedChange={() => {}} />
        </FormField>
      </div>
    </EditDialog>
  );
}
