import { type SyntheticEvent, useId } from "react";
import { today } from "@/rules/secretarial/book/dates";
import { Input } from "@/ui/kit/fields/Input";

/** The day for which a page is drawn up: today, unless another one is entered. */
export function AsOnDate({ onChange }: { onChange: (date: string) => void }) {
  function read({ currentTarget: field, type }: SyntheticEvent<HTMLInputElement>) {
    const isWhole = field.value >= "1900";
    // One that is only begun may still become a date.
    const isBegun = type !== "blur" && (field.value !== "" || field.validity.badInput);
    if (!isWhole && isBegun) return;
    if (!isWhole) field.value = today();
    onChange(field.value);
  }
  const id = useId();
  return (
    <div className="flex items-center gap-2">
      <label htmlFor={id} className="whitespace-nowrap font-medium text-secondary text-small">
        As on
      </label>
      <span className="w-36 *:h-7.5!">
        <Input id={id} type="date" defaultValue={today()} onChange={read} onBlur={read} />
      </span>
    </div>
  );
}
