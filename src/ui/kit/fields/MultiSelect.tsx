import { Check } from "lucide-react";
import { type KeyboardEvent, type ReactNode, useState } from "react";
import { checkboxLook } from "./Checkbox";
import { SelectList, SelectPopover, SelectSearch } from "./SelectPopover";
import { matchingOptions, type SelectOption } from "./selectOptions";

interface MultiSelectProps {
  /** In the order of choosing. Values that no option carries stay in it untouched. */
  values: readonly string[];
  onValuesChange: (values: string[]) => void;
  options: readonly SelectOption[];
  placeholder?: string;
  disabled?: boolean;
  "aria-label"?: string;
}

/** Several choices, ticked in a list that stays open. */
export function MultiSelect({ values, onValuesChange, options, ...trigger }: MultiSelectProps) {
  const chosen = options.filter(({ value }) => values.includes(value));
  return (
    <SelectPopover label={chosen.length > 1 ? `${chosen.length} selected` : chosen[0]?.label} {...trigger}>
      {() => <Choices values={values} onValuesChange={onValuesChange} options={options} />}
    </SelectPopover>
  );
}

function Choices({ values, onValuesChange, options }: MultiSelectProps) {
  const [query, setQuery] = useState("");
  const listed = matchingOptions(options, query);

  /** Ticks the first one that was found. The next name may be typed right over this one. */
  function tickFirst(event: KeyboardEvent<HTMLInputElement>) {
    if (event.key !== "Enter" || event.nativeEvent.isComposing) return;
    // A form around the select would be sent.
    event.preventDefault();
    const first = listed.find(({ disabled }) => !disabled);
    if (!query.trim() || !first) return;
    if (!values.includes(first.value)) onValuesChange([...values, first.value]);
    event.currentTarget.select();
  }

  return (
    <>
      <SelectSearch
        placeholder="Search…"
        value={query}
        onChange={(event) => setQuery(event.target.value)}
        onKeyDown={tickFirst}
      />
      <SelectList options={options} rows={listed}>
        {({ value, label, disabled }) => (
          <TickOption
            key={value}
            value={value}
            values={values}
            onValuesChange={onValuesChange}
            disabled={disabled}
          >
            {label}
          </TickOption>
        )}
      </SelectList>
    </>
  );
}

interface TickOptionProps extends Pick<MultiSelectProps, "values" | "onValuesChange" | "disabled"> {
  value: string;
  children: ReactNode;
}

/** One row of a list in which several may be ticked. */
export function TickOption({ value, values, onValuesChange, disabled, children }: TickOptionProps) {
  const isChosen = values.includes(value);
  return (
    // biome-ignore lint/a11y/useSemanticElements: the whole row is pressed, with Enter too
    <button
      type="button"
      role="checkbox"
      aria-checked={isChosen}
      disabled={disabled}
      onClick={() =>
        onValuesChange(isChosen ? values.filter((other) => other !== value) : [...values, value])
      }
      className="flex w-full items-center gap-2.5 rounded-control px-2 py-1.5 text-left hover:bg-brand-tint focus-visible:-outline-offset-2 disabled:pointer-events-none disabled:opacity-50"
    >
      <span data-state={isChosen ? "checked" : "unchecked"} className={checkboxLook}>
        {isChosen && <Check size={11} strokeWidth={3.4} />}
      </span>
      <span className="wrap-anywhere min-w-0">{children}</span>
    </button>
  );
}
