import { SlidersHorizontal } from "lucide-react";
import { type ComponentProps, type ReactNode, useRef } from "react";
import { Button } from "@/ui/kit/Button";
import { SearchField } from "@/ui/kit/fields/SearchField";
import { Select } from "@/ui/kit/fields/Select";
import { namedOptions } from "@/ui/kit/fields/selectOptions";
import { Icon } from "@/ui/kit/Icon";
import { useKeptFocus } from "@/ui/kit/overlays/useKeptFocus";
import { compareNames } from "@/ui/kit/words";
import type { List, ListFilter } from "./useList";
import { useSearchText } from "./useSearchText";

interface ListToolbarProps<T extends { id: string }> {
  list: Pick<List<T>, "records" | "filters" | "question" | "ask">;
  /** "Search clients…" */
  placeholder: string;
  /** What else narrows the list, such as its month. The search then stands at the right. */
  lead?: ReactNode;
  /** What "Clear all" does, where more than the panel narrows the list. */
  onClear?: () => void;
  /** What can be done with it, such as its `SelectionBar`. */
  children?: ReactNode;
}

/** The line above a table: its search, its filters, and what the screen adds. */
export function ListToolbar<T extends { id: string }>({
  list: { records = [], filters, question, ask },
  placeholder,
  lead,
  onClear,
  children,
}: ListToolbarProps<T>) {
  const searchField = useRef<HTMLInputElement>(null);
  const offered = Object.entries(filters).filter(([, { all }]) => all);
  const inForce = offered.filter(([name]) => question.chosen[name]).length;

  return (
    <div
      className="flex shrink-0 flex-wrap items-center gap-x-3 gap-y-2"
      {...useKeptFocus(() => searchField.current)}
    >
      {lead}
      <ListSearch
        ref={searchField}
        value={question.search}
        onChange={(search) => ask({ search })}
        placeholder={placeholder}
        className={lead ? "ml-auto" : undefined}
      />
      {offered.length > 0 && (
        <Button
          size="lg"
          variant={question.isPanelOpen || inForce ? "tinted" : "secondary"}
          title={inForce ? `${inForce} in force` : undefined}
          aria-expanded={question.isPanelOpen}
          onClick={() => ask({ isPanelOpen: !question.isPanelOpen })}
        >
          <Icon icon={SlidersHorizontal} size={14} />
          Filter
        </Button>
      )}
      {children}
      {question.isPanelOpen && (
        <div className="order-1 flex basis-full flex-wrap items-center gap-2 *:[div]:max-w-50 *:[div]:flex-[1_1_160px]">
          {offered.map(([name, filter]) => (
            <div key={name}>
              <Select
                aria-label={filter.label ?? filter.all}
                options={[
                  { value: "", label: filter.all ?? "" },
                  ...(filter.options ?? heldValues(records, filter, question.chosen[name])),
                ]}
                value={question.chosen[name] ?? ""}
                onValueChange={(value) => ask({ chosen: { [name]: value } })}
              />
            </div>
          ))}
          <Button
            variant="ghost"
            onClick={
              onClear ??
              (() =>
                ask({ chosen: Object.fromEntries(offered.map(([name]) => [name, ""])), isPanelOpen: false }))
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

/** What the records are found under, for a filter without options of its own. */
function heldValues<T>(records: readonly T[], { of }: ListFilter<T>, chosen: string) {
  const values = new Set(records.flatMap(of).filter((value) => typeof value === "string"));
  values.delete("");
  return namedOptions([...values].sort(compareNames), chosen);
}
