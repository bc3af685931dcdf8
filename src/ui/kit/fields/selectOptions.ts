import { cn } from "@/ui/kit/cn";

export interface SelectOption {
  value: string;
  label: string;
  disabled?: boolean;
}

/**
 * A select gets this list while its options are loading or couldn't be loaded. It recognizes the list itself, not its
 * length, and shows `NOT_LOADED_TEXT`.
 */
export const OPTIONS_NOT_LOADED: readonly SelectOption[] = [];
export const NOT_LOADED_TEXT = "Not loaded yet";

/** Adds the record's current value to the options if it's no longer one of them. */
export const withCurrent = (
  options: readonly SelectOption[],
  current = "",
  label = current,
): readonly SelectOption[] =>
  !current || options.some(({ value }) => value === current)
    ? options
    : [...options, { value: current, label }];

/** Uses each name as the value and the label of an option. */
export const optionsFromNames = (names: readonly string[], current?: string): readonly SelectOption[] =>
  withCurrent(
    names.map((name) => ({ value: name, label: name })),
    current,
  );

/** Lets the user add an option to a select. */
export interface AddNewOption {
  /** A noun in lower case: "business entity". */
  label: string;
  /** Saves the new option. If this fails, the user sees the error's message. */
  onAdd: (name: string) => unknown;
}

/** The value of the "Add new" option. A `Select` never passes it to `onValueChange`. */
export const ADD_NEW_VALUE = "__add_new__";

/** Lists with more options have a search box. */
export const SEARCH_THRESHOLD = 7;

/** Finds the options whose label contains all words of the query, in any order. "Add new" is always included. */
export function matchingOptions(options: readonly SelectOption[], query: string): readonly SelectOption[] {
  const words = query.toLowerCase().split(/\s+/).filter(Boolean);
  if (words.length === 0) return options;
  return options.filter(({ value, label }) => {
    const text = label.toLowerCase();
    return value === ADD_NEW_VALUE || words.every((word) => text.includes(word));
  });
}

/** The list must set `data-highlighted` on the option that is under the pointer or was reached with the arrow keys. */
export const getOptionClasses = ({ value, disabled }: SelectOption, chosen: string) =>
  cn(
    "select-none rounded-control px-2 py-1.5 outline-none wrap-anywhere data-highlighted:bg-brand-tint",
    value === ADD_NEW_VALUE && "font-bold text-brand",
    value === chosen && "font-medium text-brand",
    disabled ? "cursor-not-allowed opacity-50" : "cursor-pointer",
  );
