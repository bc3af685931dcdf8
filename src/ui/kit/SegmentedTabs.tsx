import { Badge } from "./Badge";
import { cn } from "./cn";
import { useButtonStrip } from "./useButtonStrip";

export interface TabItem {
  id: string;
  label: string;
  count?: number;
  disabled?: boolean;
}

const VARIANTS = {
  underline: {
    // Covers the bottom border of a header that ends with these tabs, so that there is only one line.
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
  /** Called with the id of the clicked item, even if it's already active. */
  onValueChange: (id: string) => void;
  variant?: keyof typeof VARIANTS;
  /** Shows a thin scroll bar if there isn't enough space for all items. */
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
  const classes = VARIANTS[variant];
  const { stripProps, getButtonProps } = useButtonStrip(items, value);
  return (
    <div
      {...stripProps}
      role="tablist"
      aria-label={ariaLabel}
      className={cn(
        "flex",
        scrollable
          ? "overflow-x-auto [&::-webkit-scrollbar-thumb]:border-0 [&::-webkit-scrollbar]:h-1"
          : "overflow-x-hidden",
        classes.strip,
      )}
    >
      {items.map((item) => {
        const isActive = item.id === value;
        return (
          <button
            key={item.id}
            {...getButtonProps(item.id)}
            type="button"
            role="tab"
            aria-selected={isActive}
            disabled={item.disabled}
            onClick={() => onValueChange(item.id)}
            className={cn(
              "flex shrink-0 items-center gap-1.5 whitespace-nowrap disabled:cursor-not-allowed disabled:opacity-50",
              classes.tab,
              isActive
                ? `font-semibold text-primary ${classes.active}`
                : `text-subtle enabled:hover:text-primary ${classes.idle}`,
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
