import { useId } from "react";

interface PillRadioGroupProps<Value extends string> {
  options: readonly Value[];
  value: Value | undefined;
  onValueChange: (value: Value) => void;
  disabled?: boolean;
  /** What the user chooses here, such as "Period". */
  "aria-label": string;
}

/** Radio buttons for two or three short texts. */
export function PillRadioGroup<Value extends string>({
  options,
  value,
  onValueChange,
  disabled,
  "aria-label": label,
}: PillRadioGroupProps<Value>) {
  const name = useId();
  return (
    <div role="radiogroup" aria-label={label} className="flex w-fit shrink-0 rounded-full bg-search p-[3px]">
      {options.map((option) => (
        <label
          key={option}
          className="relative flex h-7 cursor-pointer items-center rounded-full px-3 text-control text-subtle hover:text-primary has-checked:bg-card has-checked:font-semibold has-checked:text-primary has-checked:shadow-raised has-disabled:cursor-not-allowed has-disabled:opacity-50 has-focus-visible:outline-2 has-focus-visible:outline-brand"
        >
          <input
            type="radio"
            name={name}
            className="absolute inset-0 appearance-none outline-none"
            checked={value === option}
            disabled={disabled}
            onChange={() => onValueChange(option)}
          />
          {option}
        </label>
      ))}
    </div>
  );
}
