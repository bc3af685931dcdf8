import { Upload } from "lucide-react";
import { taskFilingStatuses } from "@/contract/constants/tasks";
import type { Task } from "@/contract/tasks";
import { useTaskAttachments } from "@/ui/data/taskAttachments";
import { useUpdateTaskBilling } from "@/ui/data/tasks";
import { Button } from "@/ui/kit/Button";
import { formatDateOnly } from "@/ui/kit/dates";
import { FormField } from "@/ui/kit/fields/FormField";
import { Input } from "@/ui/kit/fields/Input";
import { optionsFromNames } from "@/ui/kit/fields/selectOptions";
import { Icon } from "@/ui/kit/Icon";
import { TaskFileList } from "@/ui/modules/tasks/TaskFileList";
import { useTaskFiles } from "@/ui/modules/tasks/useTaskFiles";
import { EditDialog } from "@/ui/records/EditDialog";
import { FieldGrid } from "@/ui/records/FormSection";
import { fieldsFor } from "@/ui/records/fieldsFor";
import { QueryState } from "@/ui/records/QueryState";
import { SelectField, TextField } from "@/ui/records/RecordFields";
import { useRecordForm } from "@/ui/records/useRecordForm";
import { useSaving } from "@/ui/records/useSaving";

const filingFields = fieldsFor<"tasks.updateBilling">()({ filingStatus: null, filingNo: "" });
const FILING_STATUS_OPTIONS = optionsFromNames(taskFilingStatuses);

interface FilingDialogProps {
  task: Task;
  /** Such as "GSTR-3B — Apr 2026". */
  title: string;
  targetDate?: string | null;
  onClose: () => void;
}

/** Edits the filing status and the files of the task for a period. */
export function FilingDialog({ task, title, targetDate, onClose }: FilingDialogProps) {
  const form = useRecordForm(filingFields, task);
  const update = useUpdateTaskBilling(task.id).mutateAsync;
  const { save, isSaving } = useSaving(() => form.update((changes) => update(changes)), {
    successMessage: "Compliance updated",
    errorTitle: "Could not save",
    form,
    close: onClose,
  });

  return (
    <EditDialog
      title={title}
      subtitle={task.businessName}
      width={560}
      form={form}
      onSave={save}
      isSaving={isSaving}
      onClose={onClose}
    >
      <FieldGrid>
        <SelectField form={form} name="filingStatus" label="Status" options={FILING_STATUS_OPTIONS} />
        <FormField label="Due Date">
          <Input readOnly value={formatDateOnly(targetDate)} />
        </FormField>
        <TextField
          form={form}
          name="filingNo"
          label="Reference Number"
          mono
          placeholder="Enter Reference No"
          className="col-span-2"
        />
      </FieldGrid>
      <AttachedFiles taskId={task.id} />
    </EditDialog>
  );
}

function AttachedFiles({ taskId }: { taskId: string }) {
  const query = useTaskAttachments(taskId);
  const files = useTaskFiles(taskId);

  return (
    <section className="mt-4" aria-label="Attached Files">
      <h3 className="mb-1 font-medium text-secondary text-small">Attached Files</h3>
      <div className="flex items-center gap-2.5">
        <Button disabled={files.isAdding} onClick={files.add}>
          <Icon icon={Upload} size={14} />
          Upload Files
        </Button>
        <span className="text-faint text-small">Any file type, up to ~8 MB</span>
      </div>
      <QueryState query={query} noun="files">
        <div className="mt-2">
          <TaskFileList attachments={query.data ?? []} fileActions={files} />
        </div>
      </QueryState>
    </section>
  );
}
