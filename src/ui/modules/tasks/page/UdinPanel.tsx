import { Pencil } from "lucide-react";
import { use, useState } from "react";
import type { Task } from "@/contract/tasks";
import { useUpdateTaskBilling } from "@/ui/data/tasks";
import { Button } from "@/ui/kit/Button";
import { formatDateOnly } from "@/ui/kit/dates";
import { IconButton } from "@/ui/kit/IconButton";
import { fieldsFor } from "@/ui/records/fieldsFor";
import { OpenRecordContext, UnavailableRecordNote } from "@/ui/records/OpenRecord";
import { DateField, TextField } from "@/ui/records/RecordFields";
import { useDraftForm } from "@/ui/records/useRecordForm";
import { reportIncompleteInput, useSaving } from "@/ui/records/useSaving";
import { Field } from "./Field";
import { PanelHeading } from "./PanelHeading";

const udinFields = fieldsFor<"tasks.updateBilling">()({ udinNumber: "", udinGeneratedOn: "" });

/** The Unique Document Identification Number (UDIN) that the accountants' institute issues for a signed document. */
export function UdinPanel({ task }: { task: Task }) {
  const form = useDraftForm(udinFields, `task ${task.id} UDIN`, task);
  const [isEditing, setIsEditing] = useState(form.isChanged);
  return (
    <div>
      <PanelHeading title="UDIN">
        {!isEditing && (
          <IconButton icon={Pencil} title="Edit" aria-label="Edit UDIN" onClick={() => setIsEditing(true)} />
        )}
      </PanelHeading>
      {isEditing ? (
        <UdinForm
          taskId={task.id}
          form={form}
          onClose={() => {
            form.discard();
            setIsEditing(false);
          }}
        />
      ) : (
        <dl className="grid gap-3">
          <Field label="UDIN Number" value={task.udinNumber} mono />
          <Field label="Generated On" value={formatDateOnly(task.udinGeneratedOn)} mono />
        </dl>
      )}
    </div>
  );
}

interface UdinFormProps {
  taskId: string;
  form: ReturnType<typeof useDraftForm<typeof udinFields>>;
  onClose: () => void;
}

function UdinForm({ taskId, form, onClose }: UdinFormProps) {
  const { unavailableReason } = use(OpenRecordContext);
  const updateBilling = useUpdateTaskBilling(taskId).mutateAsync;
  const { save, isSaving } = useSaving(() => form.update((changes) => updateBilling(changes)), {
    successMessage: "UDIN updated",
    errorTitle: "Could not update UDIN",
    form,
    close: onClose,
  });
  return (
    <form
      noValidate
      className="grid gap-3"
      onSubmit={(event) => {
        event.preventDefault();
        if (form.isChanged) save();
        else if (!reportIncompleteInput()) onClose();
      }}
    >
      <TextField
        form={form}
        name="udinNumber"
        label="UDIN Number"
        placeholder="18-digit UDIN from the ICAI portal"
        mono
      />
      <DateField form={form} name="udinGeneratedOn" label="Generated On" />
      <div className="flex gap-2">
        <Button type="submit" size="sm" variant="tinted" disabled={isSaving || !!unavailableReason}>
          Save
        </Button>
        <Button size="sm" disabled={isSaving} onClick={onClose}>
          Cancel
        </Button>
      </div>
      {unavailableReason && <UnavailableRecordNote reason={unavailableReason} />}
    </form>
  );
}
