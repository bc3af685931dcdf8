import { cn } from "@/ui/kit/cn";
import { useButtonStrip } from "@/ui/kit/useButtonStrip";

interface FilterPillsProps {
  /** The values must be unique. If there isn't enough space, the pills scroll sideways. */
  options: readonly { value: string; label: string }[];
  value: string;
  onValueChange: (value: string) => void;
  /** What the pills filter by, such as "Category". */
  "aria-label": string;
}

/** Buttons that filter a list with one click. */
export function FilterPills({ options, value, onValueChange, "aria-label": label }: FilterPillsProps) {
  const { stripProps, getButtonProps } = useButtonStrip(
    options.map((option) => ({ id: option.value })),
    value,
  );
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset can't scroll sideways
    <div
      {...stripProps}
      role="group"
      aria-label={label}
      className="flex min-w-0 flex-1 gap-1 overflow-x-auto [mask:linear-gradient(90deg,currentColor_calc(100%-24px),transparent)] [scrollbar-width:none]"
    >
      {options.map((option) => (
        <button
          key={option.value}
          {...getButtonProps(option.value)}
          type="button"
          aria-pressed={option.value === value}
          onClick={() => onValueChange(option.value)}
          className={cn(
            "h-7 shrink-0 whitespace-nowrap rounded-full border px-2.25 text-control focus-visible:-outline-offset-2 short:h-6",
            option.value === value
              ? "border-brand-tint bg-brand-tint font-semibold text-brand"
              : "border-transparent text-subtle hover:text-primary",
          )}
        >
          {option.label}
        </button>
      ))}
    </div>
  );
}
