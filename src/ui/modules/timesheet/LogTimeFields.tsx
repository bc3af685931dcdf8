import { FormField } from "@/ui/kit/fields/FormField";
import { Input } from "@/ui/kit/fields/Input";
import type { FormOf } from "@/ui/records/useRecordForm";

interface LogTimeFieldsProps {
  form: FormOf<{ startTime: string; endTime: string }>;
  /** An error that the dialog has found, such as an overlap with another entry. */
  error?: string;
}

export function LogTimeFields({ form, error }: LogTimeFieldsProps) {
  const { startTime, endTime } = form.values;
  const isEndTooEarly = startTime !== "" && endTime !== "" && endTime <= startTime;
  return (
    <>
      <FormField label="Start Time" required error={form.fieldError("startTime")}>
        <Input
          type="time"
          value={startTime}
          onChange={({ target }) => form.setAt("startTime", target.value)}
        />
      </FormField>
      <FormField
        label="End Time"
        required
        error={isEndTooEarly ? "Must be after start time" : (error ?? form.fieldError("endTime"))}
      >
        <Input type="time" value={endTime} onChange={({ target }) => form.setAt("endTime", target.value)} />
      </FormField>
    </>
  );
}
