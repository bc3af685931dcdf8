import { useUpsertTaskFeedback } from "@/ui/data/taskFeedback";
import { EditDialog } from "@/ui/records/EditDialog";
import { fieldsFor } from "@/ui/records/fieldsFor";
import { RecordField, TextareaField } from "@/ui/records/RecordFields";
import { useRecordForm } from "@/ui/records/useRecordForm";
import { useSaving } from "@/ui/records/useSaving";
import type { FeedbackRow } from "./FeedbackCard";
import { STARS, StarIcon } from "./StarRating";

const feedbackFields = fieldsFor<"taskFeedback.upsert">()({ rating: 0, feedback: "" });

interface FeedbackDialogProps {
  taskId: string;
  row: FeedbackRow;
  onClose: () => void;
}

export function FeedbackDialog({ taskId, row, onClose }: FeedbackDialogProps) {
  const { employeeId, name, role, feedback } = row;
  const form = useRecordForm(feedbackFields, feedback, { recordKey: employeeId });
  const saveFeedback = useUpsertTaskFeedback(taskId).mutateAsync;
  const { save, isSaving } = useSaving(
    () => form.update((changes) => saveFeedback({ employeeId, role, ...changes })),
    { errorTitle: "Could not save feedback", form, close: onClose },
  );
  return (
    <EditDialog
      title={`Feedback — ${name}`}
      width={420}
      form={form}
      onClose={onClose}
      onSave={save}
      isSaving={isSaving}
      canSave={form.values.rating > 0}
    >
      <div className="grid gap-4">
        <RecordField form={form} name="rating" label="Rating">
          {({ value, onChange }) => (
            <fieldset aria-label="Rating" className="-ml-1 flex">
              {STARS.map((star) => (
                <button
                  key={star}
                  type="button"
                  aria-label={star === 1 ? "1 star" : `${star} stars`}
                  aria-pressed={star === value}
                  onClick={() => onChange(star)}
                  className="rounded-control p-1 hover:bg-search"
                >
                  <StarIcon size={24} isFilled={star <= value} />
                </button>
              ))}
            </fieldset>
          )}
        </RecordField>
        <TextareaField form={form} name="feedback" label="Feedback" placeholder="Add feedback…" rows={4} />
      </div>
    </EditDialog>
  );
}
