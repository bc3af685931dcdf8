import { type ChangeEvent, useId, useState } from "react";
import { Input } from "@/ui/kit/fields/Input";
import { useToday } from "@/ui/kit/useToday";

interface AsOnDateProps {
  date: string;
  onChange: (date: string) => void;
}

/** The day for which a page is drawn up: today, unless another one is entered. */
export function AsOnDate({ date, onChange }: AsOnDateProps) {
  const today = useToday();
  /** What is only begun: it may still become a date. */
  const [begun, setBegun] = useState<string>();
  function read({ target: { value, validity } }: ChangeEvent<HTMLInputElement>) {
    const isWhole = value >= "1900";
    const isBegun = !isWhole && (value !== "" || validity.badInput);
    setBegun(isBegun ? value : undefined);
    if (!isBegun) onChange(isWhole ? value : today);
  }
  function leave() {
    if (begun === undefined) return;
    setBegun(undefined);
    onChange(today);
  }
  const id = useId();
  return (
    <div className="flex items-center gap-2">
      <label htmlFor={id} className="whitespace-nowrap font-medium text-secondary text-small">
        As on
      </label>
      <span className="w-36 *:h-7.5!">
        <Input id={id} type="date" value={begun ?? date} onChange={read} onBlur={leave} />
      </span>
    </div>
  );
}
