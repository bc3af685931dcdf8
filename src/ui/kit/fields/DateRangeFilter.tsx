import { useState } from "react";
import { Input } from "./Input";

interface DateRangeFilterProps {
  /** "YYYY-MM-DD", or empty. */
  from: string;
  to: string;
  onFromChange: (date: string) => void;
  onToChange: (date: string) => void;
}

export const DateRangeFilter = ({ from, to, onFromChange, onToChange }: DateRangeFilterProps) => (
  <div className="flex shrink-0 items-center gap-2 *:[input]:w-[150px] narrow:*:[input]:w-[124px]">
    <DayInput label="From" day={from} onChange={onFromChange} />
    <span className="text-subtle">to</span>
    <DayInput label="To" day={to} onChange={onToChange} />
  </div>
);

interface DayInputProps {
  label: string;
  day: string;
  onChange: (day: string) => void;
}

/** Doesn't call `onChange` for unfinished years: while the user types 2026, the value is 0002, 0020 and 0202. */
function DayInput({ label, day, onChange }: DayInputProps) {
  const [unfinishedDate, setUnfinishedDate] = useState<string>();
  return (
    <Input
      type="date"
      aria-label={label}
      value={unfinishedDate ?? day}
      onChange={({ target: { value, validity } }) => {
        setUnfinishedDate(validity.rangeUnderflow ? value : undefined);
        if (!validity.rangeUnderflow) onChange(value);
      }}
      onBlur={() => setUnfinishedDate(undefined)}
    />
  );
}
