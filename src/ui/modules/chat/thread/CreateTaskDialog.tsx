import type { ChatMessage } from "@/contract/chat";
import { useCreateTaskFromServiceRequest } from "@/ui/data/chat";
import { useAssignableIdFilter, useAssignableOptions } from "@/ui/data/team";
import { MultiSelect } from "@/ui/kit/fields/MultiSelect";
import { useToday } from "@/ui/kit/useToday";
import { EditDialog } from "@/ui/records/EditDialog";
import { fieldsFor } from "@/ui/records/fieldsFor";
import { DateField, RecordField } from "@/ui/records/RecordFields";
import { useRecordForm } from "@/ui/records/useRecordForm";
import { useSaving } from "@/ui/records/useSaving";

const requestFields = fieldsFor<"chat.createTaskFromServiceRequest">()({
  startDate: "",
  targetDate: "",
  assigneeIds: [],
  reviewerIds: [],
});

interface CreateTaskDialogProps {
  message: ChatMessage;
  serviceName: string;
  onClose: () => void;
}

/** Creates a task from a client's service request. By default, it is assigned to the client's assignees. */
export function CreateTaskDialog({ message, serviceName, onClose }: CreateTaskDialogProps) {
  const form = useRecordForm(requestFields, { startDate: useToday() }, { recordKey: message.id });
  const staffOptions = useAssignableOptions();
  const filterAssignableIds = useAssignableIdFilter();
  const createTask = useCreateTaskFromServiceRequest(message.conversationId);
  const { save, isSaving } = useSaving(createTask.mutateAsync, {
    successMessage: { title: "Task created", body: serviceName },
    errorTitle: "Could not create task",
    form,
    close: onClose,
  });

  const { startDate, targetDate, assigneeIds, reviewerIds } = form.values;
  const undefinedIfEmpty = (ids: string[]) => (ids.length > 0 ? ids : undefined);
  return (
    <EditDialog
      form={form}
      onClose={onClose}
      title="Create task from request"
      subtitle={serviceName}
      width={520}
      saveLabel="Create Task"
      savingLabel="Creating…"
      isSaving={isSaving}
      canSave={!!startDate}
      onSave={() =>
        save({
          messageId: message.id,
          startDate,
          targetDate: targetDate || undefined,
          assigneeIds: undefinedIfEmpty(filterAssignableIds(assigneeIds)),
          reviewerIds: undefinedIfEmpty(filterAssignableIds(reviewerIds)),
        })
      }
    >
      <div className="grid grid-cols-2 gap-3">
        <DateField form={form} name="startDate" label="Start Date" required />
        <DateField form={form} name="targetDate" label="Target Date" />
        <RecordField form={form} name="assigneeIds" label="Assignees" className="col-span-2">
          {({ value, onChange }) => (
            <MultiSelect
              placeholder="Client's assignees (default)"
              values={value}
              onValuesChange={onChange}
              options={staffOptions}
            />
          )}
        </RecordField>
        <RecordField form={form} name="reviewerIds" label="Reviewers (optional)" className="col-span-2">
          {({ value, onChange }) => (
            <MultiSelect
              placeholder="Client's reviewer (default)"
              values={value}
              onValuesChange={onChange}
              options={staffOptions}
            />
          )}
        </RecordField>
      </div>
    </EditDialog>
  );
}
