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

/** The key identifies a row for React. Indexes wouldn't work, because rows can be removed. */
const createRow = () => ({ key: crypto.randomUUID(), name: "", description: "" });
const requestFields = fieldsFor<"taskDocumentRequests.create">()({
  items: [createRow()],
});

const hasName = ({ name }: { name: string }) => name.trim() !== "";
const focusField = (field: HTMLElement | null) => field?.focus();

/** Requests one or more documents from the client. */
export function AddDocumentRequestDialog({ taskId, ...dialog }: EntryDialogProps & { taskId: string }) {
  const createRequests = useCreateTaskDocumentRequests(taskId).mutateAsync;
  const form = useRecordForm(requestFields);
  const { items } = form.values;

  const { save, isSaving } = useSaving(
    () => {
      // The server's errors refer to a sent row by its index. Rows without a name aren't sent, so they move to the end.
      const namedItems = items.filter(hasName);
      form.set({ items: [...namedItems, ...items.filter((item) => !hasName(item))] });
      return createRequests(
        namedItems.map(({ name, description }) => ({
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
      canSave={items.some(hasName)}
      saveLabel="Submit"
    >
      <ul className="grid gap-2">
        {items.map(({ key }, index) => {
          const isFirst = index === 0;
          // Only the first row shows its labels. They are like the headers of a table.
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
                ref={isFirst ? undefined : focusField}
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
      <Button
        variant="link"
        className="-ml-3 mt-1"
        onClick={() => form.set({ items: [...items, createRow()] })}
      >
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
