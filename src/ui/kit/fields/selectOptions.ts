import { cn } from "@/ui/kit/cn";

/** One choice of a select. Lists show their options in the order given. */
export interface SelectOption {
  value: string;
  label: string;
  disabled?: boolean;
}

/** What a select offers while its options are loading or couldn't be loaded: by this very list it knows, and says so. */
export const NO_OPTIONS: readonly SelectOption[] = [];
export const NOT_LOADED = "Not loaded yet";

/** What a record holds is always among its choices, also when it isn't offered any more. */
export const withCurrent = (
  options: readonly SelectOption[],
  current = "",
  label = current,
): readonly SelectOption[] =>
  !current || options.some(({ value }) => value === current)
    ? options
    : [...options, { value: current, label }];

/** Options that are called as they are stored. */
export const namedOptions = (names: readonly string[], current?: string): readonly SelectOption[] =>
  withCurrent(
    names.map((name) => ({ value: name, label: name })),
    current,
  );

/** Lets a select add a value to the list that its options come from. */
export interface AddNewOption {
  /** A noun in lower case: "business entity". */
  label: string;
  /** Adds the name, or fails with an error whose message the user sees. */
  onAdd: (name: string) => unknown;
}

/** The value of the entry that adds a new option. No owner ever gets it. */
export const ADD_NEW_VALUE = "__add_new__";

/** Longer lists can be searched. */
export const SEARCH_THRESHOLD = 7;

/** The options whose label holds every word of the query, in any order. The add entry always stays. */
export function matchingOptions(options: readonly SelectOption[], query: string): readonly SelectOption[] {
  const words = query.toLowerCase().split(/\s+/).filter(Boolean);
  if (words.length === 0) return options;
  return options.filter(({ value, label }) => {
    const text = label.toLowerCase();
    return value === ADD_NEW_VALUE || words.every((word) => text.includes(word));
  });
}

/** The look of a listed option. Its list marks the one under the pointer or the keys as `data-highlighted`. */
export const optionLook = ({ value, disabled }: SelectOption, chosen: string) =>
  cn(
    "select-none rounded-control px-2 py-1.5 outline-none wrap-anywhere data-highlighted:bg-brand-tint",
    value === ADD_NEW_VALUE && "font-bold text-brand",
    value === chosen && "font-medium text-brand",
    disabled ? "cursor-not-allowed opacity-50" : "cursor-pointer",
  );
