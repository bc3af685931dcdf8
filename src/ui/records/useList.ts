import { startTransition, useMemo } from "react";
import type { SelectOption } from "@/ui/kit/fields/selectOptions";
import type { Page } from "@/ui/kit/tables/TablePager";
import { useKeptState } from "@/ui/navigation/useKeptState";

type Text = string | false | null | undefined;

export interface ListFilter<T> {
  /** What a record is found under: its stage, or the names of all who work on it. */
  of: (record: T) => Text | readonly Text[];
  /** What the filter panel calls it while nothing is chosen: "All stages". Without it the panel doesn't offer it. */
  all?: string;
  /** What it is about, where that doesn't say so: "Billing". */
  label?: string;
  /** What the panel offers; else what the records hold. */
  options?: readonly SelectOption[];
  /** While it is in force, the search only says what was chosen. */
  replacesSearch?: boolean;
}

interface ListOptions<T, Name extends string> {
  /** What the search looks in. Like the filters it is defined outside of the component: each record is asked once. */
  textOf: (record: T) => readonly Text[];
  filters?: Record<Name, ListFilter<T>>;
  /** Keeps what was asked in the navigation entry under this key: Back finds it again. */
  keep?: string;
  /** What the user has just asked for elsewhere, in terms of what was kept. */
  begin?: (kept: Question) => Question;
  pageSize?: number;
}

/** What the user asks a list for. */
export interface Question {
  search: string;
  /** The chosen value of each filter; absent or empty without one. */
  chosen: Record<string, string>;
  isPanelOpen: boolean;
  page: Page;
}

const UNASKED = { search: "", chosen: {}, isPanelOpen: false };
const NO_FILTERS = {};

function isUnder<T>({ of }: ListFilter<T>, record: T, value: string): boolean {
  const held = of(record);
  return typeof held === "object" && held ? held.includes(value) : held === value;
}

/** A list that is searched, filtered and paged. The records come ordered, and are absent while they load. */
export function useList<T extends { id: string }, Name extends string = never>(
  records: readonly T[] | undefined,
  { textOf, filters, keep, begin, pageSize = 25 }: ListOptions<T, Name>,
) {
  const filterOf: Record<string, ListFilter<T>> = filters ?? NO_FILTERS;
  const [question, setQuestion] = useKeptState<Question>(
    keep,
    { ...UNASKED, page: { pageIndex: 0, pageSize } },
    begin,
  );
  const { search, chosen, page } = question;
  const searched = useMemo(() => {
    const texts = new WeakMap<T, string>();
    return (record: T) => {
      const text = texts.get(record) ?? textOf(record).filter(Boolean).join("\n").toLowerCase();
      texts.set(record, text);
      return text;
    };
  }, [textOf]);
  const wanted = search.trim().toLowerCase();
  // Not again for a row that is ticked or a dialog that opens.
  const shown = useMemo(() => {
    const inForce = Object.entries(chosen).filter(([, value]) => value);
    const isSearched = wanted && !inForce.some(([name]) => filterOf[name].replacesSearch);
    return (records ?? []).filter(
      (record) =>
        (!isSearched || searched(record).includes(wanted)) &&
        inForce.every(([name, value]) => isUnder(filterOf[name], record, value)),
    );
  }, [records, filterOf, chosen, wanted, searched]);
  /** How many of all records a card counts, whatever is searched for. */
  const countOf = useMemo(() => {
    const counts = new Map<string, number>();
    return (name: string, value: string) => {
      const key = `${name} ${value}`;
      const count =
        counts.get(key) ?? records?.filter((record) => isUnder(filterOf[name], record, value)).length;
      if (count !== undefined) counts.set(key, count);
      return count;
    };
  }, [records, filterOf]);

  /** Asks for something else, and leaves what isn't given as it is. The rows come when there is time for them. */
  const ask = ({ search, chosen, ...changes }: Partial<Question>) =>
    startTransition(() =>
      setQuestion((before) => {
        const isNarrowed = search !== undefined || chosen;
        return {
          search: search ?? before.search,
          chosen: { ...before.chosen, ...chosen },
          isPanelOpen: before.isPanelOpen,
          // Nothing but other rows begins at the first page.
          page: isNarrowed ? { ...before.page, pageIndex: 0 } : before.page,
          ...changes,
        };
      }),
    );

  return {
    records,
    filters: filterOf,
    question,
    ask,
    clear: () => setQuestion({ ...UNASKED, page: { ...page, pageIndex: 0 } }),
    /** All pages of what was asked for. */
    shown,
    /** For a card that counts the records of one value, or all of them, and shows only these when it is pressed. */
    card(name: Name, value = "") {
      const active = (chosen[name] ?? "") === value;
      return {
        value: (value ? countOf(name, value) : records?.length) ?? "—",
        active,
        onClick: () => ask({ chosen: { [name]: active ? "" : value } }),
      };
    },
    /** Ties a `DataTable` to it. */
    table: { data: shown, page, onPageChange: (page: Page) => ask({ page }) },
  };
}

export type List<T extends { id: string }> = ReturnType<typeof useList<T, string>>;
