import { type KeyboardEvent, useId, useLayoutEffect, useRef, useState } from "react";
import type { BaseSelectProps } from "./BaseSelect";
import { SelectList, SelectPopover, SelectSearch } from "./SelectPopover";
import { matchingOptions, optionLook, type SelectOption } from "./selectOptions";
import { useChoice } from "./useChoice";

/** One choice from a list of any length, found by typing. */
export function SearchableSelect(props: BaseSelectProps) {
  const { options, placeholder, disabled, onCloseAutoFocus } = props;
  const [value, choose] = useChoice(props);
  return (
    <SelectPopover
      label={options.find((option) => option.value === value)?.label}
      placeholder={placeholder}
      disabled={disabled}
      aria-label={props["aria-label"]}
      onCloseAutoFocus={onCloseAutoFocus}
    >
      {(close) => (
        <Choices
          options={options}
          value={value}
          onChoose={(option) => {
            choose(option.value);
            close();
          }}
        />
      )}
    </SelectPopover>
  );
}

interface ChoicesProps {
  options: readonly SelectOption[];
  value: string;
  onChoose: (option: SelectOption) => void;
}

function Choices({ options, value, onChoose }: ChoicesProps) {
  const [query, setQuery] = useState("");
  const [highlight, setHighlight] = useState(() =>
    Math.max(
      0,
      options.findIndex((option) => option.value === value),
    ),
  );
  const listId = useId();
  const highlighted = useRef<HTMLDivElement>(null);
  const listed = matchingOptions(options, query);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another query puts another option in this place
  useLayoutEffect(() => {
    highlighted.current?.scrollIntoView({ block: "nearest" });
  }, [highlight, query]);

  const choose = (option: SelectOption | undefined) => {
    if (option && !option.disabled) onChoose(option);
  };

  function onKeyDown(event: KeyboardEvent) {
    if (event.nativeEvent.isComposing) return;
    if (event.key === "ArrowDown") setHighlight(Math.max(0, Math.min(listed.length - 1, highlight + 1)));
    else if (event.key === "ArrowUp") setHighlight(Math.max(0, highlight - 1));
    else if (event.key === "Enter") choose(listed[highlight]);
    else return;
    // Neither the cursor nor a form around the select gets to see these keys.
    event.preventDefault();
    event.stopPropagation();
  }

  return (
    <>
      <SelectSearch
        placeholder="Type to search…"
        role="combobox"
        aria-expanded
        aria-controls={listId}
        aria-activedescendant={listed[highlight] && `${listId}-${highlight}`}
        value={query}
        onChange={(event) => {
          setQuery(event.target.value);
          setHighlight(0);
        }}
        onKeyDown={onKeyDown}
      />
      <SelectList
        id={listId}
        role="listbox"
        aria-label="Options"
        rows={listed.map((option, index) => (
          // biome-ignore lint/a11y/useKeyWithClickEvents lint/a11y/useFocusableInteractive: the search box has the focus and the keys
          <div
            key={option.value}
            ref={index === highlight ? highlighted : undefined}
            id={`${listId}-${index}`}
            role="option"
            aria-selected={option.value === value}
            aria-disabled={option.disabled}
            data-highlighted={index === highlight || undefined}
            onPointerMove={() => setHighlight(index)}
            onClick={() => choose(option)}
            className={optionLook(option, value)}
          >
            {option.label}
          </div>
        ))}
      />
    </>
  );
}
