import { type KeyboardEvent, useLayoutEffect, useRef } from "react";
import { Badge } from "./Badge";
import { cn } from "./cn";
import { useWheelScrollX } from "./useWheelScrollX";

export interface TabItem {
  id: string;
  label: string;
  count?: number;
  disabled?: boolean;
}

const VARIANTS = {
  underline: {
    // The rule under the strip lies over that of a header which ends with the strip.
    strip: "-mb-px gap-5.5 border-faint border-b",
    tab: "h-10 border-b-2 text-base focus-visible:-outline-offset-2",
    active: "border-brand",
    idle: "border-transparent",
  },
  /** For many tabs in a narrow panel. */
  panel: {
    strip: "shrink-0 gap-3 border-faint border-b px-4 max-[1200px]:gap-2",
    tab: "h-10 border-b-2 text-control focus-visible:-outline-offset-2",
    active: "border-brand",
    idle: "border-transparent",
  },
  pill: {
    strip: "w-fit max-w-full rounded-full bg-search p-[3px]",
    tab: "h-7 rounded-full px-3 text-control",
    active: "bg-card shadow-raised",
    idle: "",
  },
};

/** The tab that a key leads to, among those that can be chosen. */
function neighbour(tabs: HTMLElement[], from: number, key: string) {
  if (key === "ArrowRight") return tabs[(from + 1) % tabs.length];
  if (key === "ArrowLeft") return tabs.at(from - 1);
  if (key === "Home") return tabs[0];
  if (key === "End") return tabs.at(-1);
}

/** The arrow keys move the focus alone: choosing a tab may load a whole screen. */
function moveFocus(event: KeyboardEvent<HTMLDivElement>) {
  const tabs = [...event.currentTarget.querySelectorAll<HTMLElement>("[role=tab]:enabled")];
  const next = neighbour(tabs, tabs.indexOf(event.target as HTMLElement), event.key);
  if (!next) return;
  event.preventDefault();
  next.focus();
}

interface SegmentedTabsProps {
  items: readonly TabItem[];
  /** The id of the active item. */
  value: string;
  /** Called with the id of the item that was clicked, also when it is the active one. */
  onValueChange: (id: string) => void;
  variant?: keyof typeof VARIANTS;
  /** Shows a thin scroll bar when the items don't fit. */
  scrollable?: boolean;
  "aria-label"?: string;
}

export function SegmentedTabs({
  items,
  value,
  onValueChange,
  variant = "underline",
  scrollable = true,
  "aria-label": ariaLabel,
}: SegmentedTabsProps) {
  const looks = VARIANTS[variant];
  const strip = useWheelScrollX();
  const active = useRef<HTMLButtonElement>(null);
  // The strip is one stop of the Tab key: its active item, or the first when none is active.
  const stop = (
    items.find((item) => item.id === value && !item.disabled) ?? items.find((item) => !item.disabled)
  )?.id;

  // biome-ignore lint/correctness/useExhaustiveDependencies: another item came to be the active one
  useLayoutEffect(() => {
    const tab = active.current;
    const strip = tab?.parentElement;
    if (!tab || !strip) return;
    const [seen, wanted] = [strip.getBoundingClientRect(), tab.getBoundingClientRect()];
    if (wanted.left < seen.left) strip.scrollLeft -= seen.left - wanted.left;
    else if (wanted.right > seen.right) strip.scrollLeft += wanted.right - seen.right;
  }, [value]);

  return (
    <div
      ref={strip}
      role="tablist"
      aria-label={ariaLabel}
      onKeyDown={moveFocus}
      className={cn(
        "flex",
        scrollable
          ? "overflow-x-auto [&::-webkit-scrollbar-thumb]:border-0 [&::-webkit-scrollbar]:h-1"
          : "overflow-x-hidden",
        looks.strip,
      )}
    >
      {items.map((item) => {
        const isActive = item.id === value;
        return (
          <button
            key={item.id}
            ref={isActive ? active : undefined}
            type="button"
            role="tab"
            aria-selected={isActive}
            tabIndex={item.id === stop ? 0 : -1}
            disabled={item.disabled}
            onClick={() => onValueChange(item.id)}
            className={cn(
              "flex shrink-0 items-center gap-1.5 whitespace-nowrap disabled:cursor-not-allowed disabled:opacity-50",
              looks.tab,
              isActive
                ? `font-semibold text-primary ${looks.active}`
                : `text-subtle enabled:hover:text-primary ${looks.idle}`,
            )}
          >
            {item.label}
            {item.count !== undefined && <Badge variant={isActive ? "info" : "neutral"}>{item.count}</Badge>}
          </button>
        );
      })}
    </div>
  );
}
