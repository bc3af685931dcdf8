import { type KeyboardEvent, memo, type Ref, useId, useLayoutEffect, useRef, useState } from "react";
import type { BaseSelectProps } from "./BaseSelect";
import { SelectList, SelectPopover, SelectSearch } from "./SelectPopover";
import { ADD_NEW_VALUE, matchingOptions, optionLook, type SelectOption } from "./selectOptions";
import { useChoice } from "./useChoice";

/** One choice from a list of any length, found by typing. */
export function SearchableSelect(props: BaseSelectProps) {
  const { options, placeholder, disabled, onClosed } = props;
  const [value, choose] = useChoice(props);
  return (
    <SelectPopover
      label={options.find((option) => option.value === value)?.label}
      placeholder={placeholder}
      disabled={disabled}
      aria-label={props["aria-label"]}
      onClosed={onClosed}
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

/** Enter must never add a new option by chance. */
const firstChoice = (listed: readonly SelectOption[]) =>
  listed.findIndex((option) => option.value !== ADD_NEW_VALUE);

function Choices({ options, value, onChoose }: ChoicesProps) {
  const [query, setQuery] = useState("");
  const [highlight, setHighlight] = useState(() => {
    const chosen = options.findIndex((option) => option.value === value);
    return chosen < 0 ? firstChoice(options) : chosen;
  });
  const listId = useId();
  const highlighted = useRef<HTMLDivElement>(null);
  const listed = matchingOptions(options, query);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another query puts another option in this place
  useLayoutEffect(() => {
    highlighted.current?.scrollIntoView({ block: "nearest" });
  }, [highlight, query]);

  function onKeyDown(event: KeyboardEvent) {
    if (event.nativeEvent.isComposing) return;
    if (event.key === "ArrowDown") setHighlight(Math.max(0, Math.min(listed.length - 1, highlight + 1)));
    else if (event.key === "ArrowUp") setHighlight(Math.max(0, highlight - 1));
    else if (event.key !== "Enter") return;
    else if (listed[highlight] && !listed[highlight].disabled) onChoose(listed[highlight]);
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
          setHighlight(firstChoice(matchingOptions(options, event.target.value)));
        }}
        onKeyDown={onKeyDown}
      />
      <SelectList
        id={listId}
        role="listbox"
        aria-label="Options"
        options={options}
        rows={listed}
        highlight={highlight}
      >
        {(option, index) => (
          <Choice
            key={option.value}
            ref={index === highlight ? highlighted : undefined}
            id={`${listId}-${index}`}
            index={index}
            count={listed.length}
            option={option}
            value={value}
            isHighlighted={index === highlight}
            onPoint={setHighlight}
            onChoose={onChoose}
          />
        )}
      </SelectList>
    </>
  );
}

interface ChoiceProps extends Pick<ChoicesProps, "value" | "onChoose"> {
  ref?: Ref<HTMLDivElement>;
  id: string;
  index: number;
  /** Of all that are listed: not all of them are drawn. */
  count: number;
  option: SelectOption;
  isHighlighted: boolean;
  onPoint: (index: number) => void;
}

/** Remembered, so that the pointer's way over thousands of options draws only the two that change. */
const Choice = memo(
  ({ ref, id, index, count, option, value, isHighlighted, onPoint, onChoose }: ChoiceProps) => (
    // biome-ignore lint/a11y/useKeyWithClickEvents lint/a11y/useFocusableInteractive: the search box has the focus and the keys
    <div
      ref={ref}
      id={id}
      role="option"
      aria-posinset={index + 1}
      aria-setsize={count}
      aria-selected={option.value === value}
      aria-disabled={option.disabled}
      data-highlighted={isHighlighted || undefined}
      onPointerMove={() => onPoint(index)}
      onClick={() => option.disabled || onChoose(option)}
      className={optionLook(option, value)}
    >
      {option.label}
    </div>
  ),
);
