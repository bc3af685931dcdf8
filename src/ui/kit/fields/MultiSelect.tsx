import { Check } from "lucide-react";
import { type KeyboardEvent, type ReactNode, useState } from "react";
import { checkboxClasses } from "./Checkbox";
import { SelectList, SelectPopover, SelectSearchInput } from "./SelectPopover";
import { matchingOptions, type SelectOption } from "./selectOptions";

interface MultiSelectProps {
  /** In the order in which the user chose them. Values without an option stay in the list. */
  values: readonly string[];
  onValuesChange: (values: string[]) => void;
  options: readonly SelectOption[];
  placeholder?: string;
  disabled?: boolean;
  "aria-label"?: string;
}

/** A select for several values. Its list stays open while the user chooses. */
export function MultiSelect({ values, onValuesChange, options, ...trigger }: MultiSelectProps) {
  const chosen = options.filter(({ value }) => values.includes(value));
  return (
    <SelectPopover label={chosen.length > 1 ? `${chosen.length} selected` : chosen[0]?.label} {...trigger}>
      {() => <SearchableCheckboxes values={values} onValuesChange={onValuesChange} options={options} />}
    </SelectPopover>
  );
}

function SearchableCheckboxes({ values, onValuesChange, options }: MultiSelectProps) {
  const [query, setQuery] = useState("");
  const matches = matchingOptions(options, query);

  /** Enter chooses the first match. The search text is then selected, so that typing replaces it. */
  function selectFirstMatch(event: KeyboardEvent<HTMLInputElement>) {
    if (event.key !== "Enter" || event.nativeEvent.isComposing) return;
    // Otherwise Enter would submit the form around the select.
    event.preventDefault();
    const first = matches.find(({ disabled }) => !disabled);
    if (!query.trim() || !first) return;
    if (!values.includes(first.value)) onValuesChange([...values, first.value]);
    event.currentTarget.select();
  }

  return (
    <>
      <SelectSearchInput
        placeholder="Search…"
        value={query}
        onChange={(event) => setQuery(event.target.value)}
        onKeyDown={selectFirstMatch}
      />
      <SelectList options={options} rows={matches}>
        {({ value, label, disabled }) => (
          <CheckboxOption
            key={value}
            value={value}
            values={values}
            onValuesChange={onValuesChange}
            disabled={disabled}
          >
            {label}
          </CheckboxOption>
        )}
      </SelectList>
    </>
  );
}

interface CheckboxOptionProps extends Pick<MultiSelectProps, "values" | "onValuesChange" | "disabled"> {
  value: string;
  children: ReactNode;
}

/** A row with a checkbox, for lists in which several values can be chosen. */
export function CheckboxOption({ value, values, onValuesChange, disabled, children }: CheckboxOptionProps) {
  const isChosen = values.includes(value);
  return (
    // biome-ignore lint/a11y/useSemanticElements: the whole row is a button, which Enter clicks too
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
      <span data-state={isChosen ? "checked" : "unchecked"} className={checkboxClasses}>
        {isChosen && <Check size={11} strokeWidth={3.4} />}
      </span>
      <span className="wrap-anywhere min-w-0">{children}</span>
    </button>
  );
}
