import { Badge } from "./Badge";
import { cn } from "./cn";
import { useStrip } from "./useStrip";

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
  const { strip, button } = useStrip(items, value);
  return (
    <div
      {...strip}
      role="tablist"
      aria-label={ariaLabel}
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
            {...button(item.id)}
            type="button"
            role="tab"
            aria-selected={isActive}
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
