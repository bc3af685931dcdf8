import { type ChangeEvent, useId, useState } from "react";
import { Input } from "@/ui/kit/fields/Input";
import { useToday } from "@/ui/kit/useToday";

interface AsOnDateInputProps {
  date: string;
  onChange: (date: string) => void;
}

/** An input for the date whose data a page shows. Without a valid date, this is today. */
export function AsOnDateInput({ date, onChange }: AsOnDateInputProps) {
  const today = useToday();
  /** The input's value while the user is typing a date. It's empty, or has an incomplete year such as 0020. */
  const [incompleteValue, setIncompleteValue] = useState<string>();
  function handleChange({ target: { value, validity } }: ChangeEvent<HTMLInputElement>) {
    const isComplete = value >= "1900";
    const isIncomplete = !isComplete && (value !== "" || validity.badInput);
    setIncompleteValue(isIncomplete ? value : undefined);
    if (!isIncomplete) onChange(isComplete ? value : today);
  }
  function handleBlur() {
    if (incompleteValue === undefined) return;
    setIncompleteValue(undefined);
    onChange(today);
  }
  const id = useId();
  return (
    <div className="flex items-center gap-2">
      <label htmlFor={id} className="whitespace-nowrap font-medium text-secondary text-small">
        As on
      </label>
      <span className="w-36 *:h-7.5!">
        <Input
          id={id}
          type="date"
          value={incompleteValue ?? date}
          onChange={handleChange}
          onBlur={handleBlur}
        />
      </span>
    </div>
  );
}
