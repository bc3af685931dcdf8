import { startTransition, useMemo } from "react";
import type { SelectOption } from "@/ui/kit/fields/selectOptions";
import type { Page } from "@/ui/kit/tables/TablePager";
import { useRestoredState } from "@/ui/navigation/useRestoredState";

type Text = string | false | null | undefined;

export interface ListFilter<T> {
  /** The values by which a record is found, such as its stage, or the names of its assignees. */
  getValues: (record: T) => Text | readonly Text[];
  /**
   * The option for an inactive filter, such as "All stages". Without it, the filter isn't shown in the filter
   * panel.
   */
  allLabel?: string;
  /** Names the filter if `allLabel` doesn't, such as "Billing". */
  label?: string;
  /** Defaults to the values that occur in the records. */
  options?: readonly SelectOption[];
  /**
   * Set if the search field shows the chosen value of this filter. While the filter is active, the list isn't searched
   * for that text.
   */
  replacesSearch?: boolean;
}

interface ListOptions<T, Name extends string> {
  /**
   * The texts that are searched. Define this function and the filters outside of the component: their results are
   * cached.
   */
  getSearchTexts: (record: T) => readonly Text[];
  filters?: Record<Name, ListFilter<T>>;
  /** Stores the query in the tab under this key, so that it is still there when the user comes back. */
  stateKey?: string;
  /** Adjusts the stored query to what the user has just chosen on another screen. */
  adjustStored?: (stored: ListQuery) => ListQuery;
  pageSize?: number;
}

/** What the user has searched and filtered a list for. */
export interface ListQuery {
  search: string;
  /** The chosen value of each filter. It is absent or empty if the filter is inactive. */
  chosen: Record<string, string>;
  isPanelOpen: boolean;
  page: Page;
}

const EMPTY_QUERY = { search: "", chosen: {}, isPanelOpen: false };
const NO_FILTERS = {};

function matchesFilter<T>({ getValues }: ListFilter<T>, record: T, value: string): boolean {
  const recordValues = getValues(record);
  return typeof recordValues === "object" && recordValues
    ? recordValues.includes(value)
    : recordValues === value;
}

/** Searches, filters and pages a list. The records have to be sorted. They are undefined while they load. */
export function useList<T extends { id: string }, Name extends string = never>(
  records: readonly T[] | undefined,
  { getSearchTexts, filters, stateKey, adjustStored, pageSize = 25 }: ListOptions<T, Name>,
) {
  const filtersByName: Record<string, ListFilter<T>> = filters ?? NO_FILTERS;
  const [query, setQuery] = useRestoredState<ListQuery>(
    stateKey,
    { ...EMPTY_QUERY, page: { pageIndex: 0, pageSize } },
    adjustStored,
  );
  const { search, chosen, page } = query;
  const getSearchText = useMemo(() => {
    const texts = new WeakMap<T, string>();
    return (record: T) => {
      const text = texts.get(record) ?? getSearchTexts(record).filter(Boolean).join("\n").toLowerCase();
      texts.set(record, text);
      return text;
    };
  }, [getSearchTexts]);
  const searchText = search.trim().toLowerCase();
  // Memoized, so that selecting a row or opening a dialog doesn't filter the list again.
  const filteredRecords = useMemo(() => {
    const activeFilters = Object.entries(chosen).filter(([, value]) => value);
    const isSearched = searchText && !activeFilters.some(([name]) => filtersByName[name].replacesSearch);
    return (records ?? []).filter(
      (record) =>
        (!isSearched || getSearchText(record).includes(searchText)) &&
        activeFilters.every(([name, value]) => matchesFilter(filtersByName[name], record, value)),
    );
  }, [records, filtersByName, chosen, searchText, getSearchText]);
  /** Counts the records with a filter's value, regardless of the search. */
  const countRecords = useMemo(() => {
    const counts = new Map<string, number>();
    return (name: string, value: string) => {
      const key = `${name} ${value}`;
      const count =
        counts.get(key) ??
        records?.filter((record) => matchesFilter(filtersByName[name], record, value)).length;
      if (count !== undefined) counts.set(key, count);
      return count;
    };
  }, [records, filtersByName]);

  /**
   * Changes the given parts of the query. This is a transition, so that typing stays fast while the rows are
   * rendered.
   */
  const changeQuery = ({ search, chosen, ...changes }: Partial<ListQuery>) =>
    startTransition(() =>
      setQuery((before) => {
        const isNarrowed = search !== undefined || chosen;
        return {
          search: search ?? before.search,
          chosen: { ...before.chosen, ...chosen },
          isPanelOpen: before.isPanelOpen,
          // Only a new search or filter returns to the first page.
          page: isNarrowed ? { ...before.page, pageIndex: 0 } : before.page,
          ...changes,
        };
      }),
    );

  return {
    records,
    filters: filtersByName,
    query,
    changeQuery,
    clear: () => setQuery({ ...EMPTY_QUERY, page: { ...page, pageIndex: 0 } }),
    /** All records that match the query, not only those of the current page. */
    filteredRecords,
    /**
     * The props of a card that shows the number of records with a value, and filters by it when clicked. Without a
     * value, it counts all records.
     */
    cardProps(name: Name, value = "") {
      const active = (chosen[name] ?? "") === value;
      return {
        value: (value ? countRecords(name, value) : records?.length) ?? "—",
        active,
        onClick: () => changeQuery({ chosen: { [name]: active ? "" : value } }),
      };
    },
    /** The props of the list's `DataTable`. */
    tableProps: { data: filteredRecords, page, onPageChange: (page: Page) => changeQuery({ page }) },
  };
}

export type List<T extends { id: string }> = ReturnType<typeof useList<T, string>>;
