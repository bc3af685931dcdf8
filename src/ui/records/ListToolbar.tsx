import { SlidersHorizontal } from "lucide-react";
import { type ComponentProps, type ReactNode, useRef } from "react";
import { Button } from "@/ui/kit/Button";
import { SearchField } from "@/ui/kit/fields/SearchField";
import { Select } from "@/ui/kit/fields/Select";
import { optionsFromNames } from "@/ui/kit/fields/selectOptions";
import { Icon } from "@/ui/kit/Icon";
import { useFocusFallback } from "@/ui/kit/overlays/useFocusFallback";
import { compareNames } from "@/ui/kit/text";
import type { List, ListFilter } from "./useList";
import { useSearchText } from "./useSearchText";

interface ListToolbarProps<T extends { id: string }> {
  list: Pick<List<T>, "records" | "filters" | "query" | "changeQuery">;
  /** For example "Search clients…". */
  placeholder: string;
  /** Other controls that filter the list, such as a month picker. The search field then moves to the right. */
  startContent?: ReactNode;
  /** Replaces the action of "Clear all", for lists that are also filtered outside of the panel. */
  onClear?: () => void;
  /** Controls for the list, such as a `SelectionBar`. */
  children?: ReactNode;
}

/** The bar above a table, with its search, its filters and other controls of the screen. */
export function ListToolbar<T extends { id: string }>({
  list: { records = [], filters, query, changeQuery },
  placeholder,
  startContent,
  onClear,
  children,
}: ListToolbarProps<T>) {
  const searchField = useRef<HTMLInputElement>(null);
  const panelFilters = Object.entries(filters).filter(([, { allLabel }]) => allLabel);
  const activeCount = panelFilters.filter(([name]) => query.chosen[name]).length;

  return (
    <div
      className="flex shrink-0 flex-wrap items-center gap-x-3 gap-y-2"
      {...useFocusFallback(() => searchField.current)}
    >
      {startContent}
      <ListSearch
        ref={searchField}
        value={query.search}
        onChange={(search) => changeQuery({ search })}
        placeholder={placeholder}
        className={startContent ? "ml-auto" : undefined}
      />
      {panelFilters.length > 0 && (
        <Button
          size="lg"
          variant={query.isPanelOpen || activeCount ? "tinted" : "secondary"}
          title={activeCount ? `Active filters: ${activeCount}` : undefined}
          aria-expanded={query.isPanelOpen}
          onClick={() => changeQuery({ isPanelOpen: !query.isPanelOpen })}
        >
          <Icon icon={SlidersHorizontal} size={14} />
          Filter
        </Button>
      )}
      {children}
      {query.isPanelOpen && (
        <div className="order-1 flex basis-full flex-wrap items-center gap-2 *:[div]:max-w-50 *:[div]:flex-[1_1_160px]">
          {panelFilters.map(([name, filter]) => (
            <div key={name}>
              <Select
                aria-label={filter.label ?? filter.allLabel}
                options={[
                  { value: "", label: filter.allLabel ?? "" },
                  ...(filter.options ?? recordValueOptions(records, filter, query.chosen[name])),
                ]}
                value={query.chosen[name] ?? ""}
                onValueChange={(value) => changeQuery({ chosen: { [name]: value } })}
              />
            </div>
          ))}
          <Button
            variant="ghost"
            onClick={
              onClear ??
              (() =>
                changeQuery({
                  chosen: Object.fromEntries(panelFilters.map(([name]) => [name, ""])),
                  isPanelOpen: false,
                }))
            }
          >
            Clear all
          </Button>
        </div>
      )}
    </div>
  );
}

function ListSearch({ value, onChange, ...rest }: ComponentProps<typeof SearchField>) {
  return <SearchField {...useSearchText(value, onChange)} {...rest} />;
}

/** The values that occur in the records, for a filter without options of its own. */
function recordValueOptions<T>(records: readonly T[], { getValues }: ListFilter<T>, chosen: string) {
  const values = new Set(records.flatMap(getValues).filter((value) => typeof value === "string"));
  values.delete("");
  return optionsFromNames([...values].sort(compareNames), chosen);
}
