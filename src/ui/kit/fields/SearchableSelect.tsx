import { type KeyboardEvent, memo, type Ref, useId, useLayoutEffect, useRef, useState } from "react";
import type { BaseSelectProps } from "./BaseSelect";
import { SelectList, SelectPopover, SelectSearchInput } from "./SelectPopover";
import { ADD_NEW_VALUE, getOptionClasses, matchingOptions, type SelectOption } from "./selectOptions";
import { useSelectValue } from "./useSelectValue";

/** A select for one value, with a search box. */
export function SearchableSelect(props: BaseSelectProps) {
  const { options, placeholder, disabled, onClosed } = props;
  const [value, choose] = useSelectValue(props);
  return (
    <SelectPopover
      label={options.find((option) => option.value === value)?.label}
      placeholder={placeholder}
      disabled={disabled}
      aria-label={props["aria-label"]}
      onClosed={onClosed}
    >
      {(close) => (
        <SearchableOptions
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

interface SearchableOptionsProps {
  options: readonly SelectOption[];
  value: string;
  onChoose: (option: SelectOption) => void;
}

/** Skips "Add new", so that Enter doesn't add an option by accident. */
const findFirstOption = (options: readonly SelectOption[]) =>
  options.findIndex((option) => option.value !== ADD_NEW_VALUE);

function SearchableOptions({ options, value, onChoose }: SearchableOptionsProps) {
  const [query, setQuery] = useState("");
  const [highlightIndex, setHighlightIndex] = useState(() => {
    const chosen = options.findIndex((option) => option.value === value);
    return chosen < 0 ? findFirstOption(options) : chosen;
  });
  const listId = useId();
  const highlighted = useRef<HTMLDivElement>(null);
  const matches = matchingOptions(options, query);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another search shows another option at this index
  useLayoutEffect(() => {
    highlighted.current?.scrollIntoView({ block: "nearest" });
  }, [highlightIndex, query]);

  function onKeyDown(event: KeyboardEvent) {
    if (event.nativeEvent.isComposing) return;
    if (event.key === "ArrowDown")
      setHighlightIndex(Math.max(0, Math.min(matches.length - 1, highlightIndex + 1)));
    else if (event.key === "ArrowUp") setHighlightIndex(Math.max(0, highlightIndex - 1));
    else if (event.key !== "Enter") return;
    else if (matches[highlightIndex] && !matches[highlightIndex].disabled) onChoose(matches[highlightIndex]);
    // Otherwise these keys would move the cursor, or submit the form around the select.
    event.preventDefault();
    event.stopPropagation();
  }

  return (
    <>
      <SelectSearchInput
        placeholder="Type to search…"
        role="combobox"
        aria-expanded
        aria-controls={listId}
        aria-activedescendant={matches[highlightIndex] && `${listId}-${highlightIndex}`}
        value={query}
        onChange={(event) => {
          setQuery(event.target.value);
          setHighlightIndex(findFirstOption(matchingOptions(options, event.target.value)));
        }}
        onKeyDown={onKeyDown}
      />
      <SelectList
        id={listId}
        role="listbox"
        aria-label="Options"
        options={options}
        rows={matches}
        highlightIndex={highlightIndex}
      >
        {(option, index) => (
          <OptionRow
            key={option.value}
            ref={index === highlightIndex ? highlighted : undefined}
            id={`${listId}-${index}`}
            index={index}
            count={matches.length}
            option={option}
            value={value}
            isHighlighted={index === highlightIndex}
            onHighlight={setHighlightIndex}
            onChoose={onChoose}
          />
        )}
      </SelectList>
    </>
  );
}

interface OptionRowProps extends Pick<SearchableOptionsProps, "value" | "onChoose"> {
  ref?: Ref<HTMLDivElement>;
  id: string;
  index: number;
  /** The number of matches, including those that aren't rendered. */
  count: number;
  option: SelectOption;
  isHighlighted: boolean;
  onHighlight: (index: number) => void;
}

/**
 * Memoized, because the pointer may move over thousands of options. Only the two whose highlight changes are rendered
 * again.
 */
const OptionRow = memo(
  ({ ref, id, index, count, option, value, isHighlighted, onHighlight, onChoose }: OptionRowProps) => (
    // biome-ignore lint/a11y/useKeyWithClickEvents lint/a11y/useFocusableInteractive: the search box has the focus and handles the keys
    <div
      ref={ref}
      id={id}
      role="option"
      aria-posinset={index + 1}
      aria-setsize={count}
      aria-selected={option.value === value}
      aria-disabled={option.disabled}
      data-highlighted={isHighlighted || undefined}
      onPointerMove={() => onHighlight(index)}
      onClick={() => option.disabled || onChoose(option)}
      className={getOptionClasses(option, value)}
    >
      {option.label}
    </div>
  ),
);
