import { cn } from "@/ui/kit/cn";
import { useStrip } from "@/ui/kit/useStrip";

interface FilterPillsProps {
  /** Each value once. They scroll sideways where they don't fit. */
  options: readonly { value: string; label: string }[];
  value: string;
  onValueChange: (value: string) => void;
  /** What they tell apart: "Category". */
  "aria-label": string;
}

/** Narrows a list by what is chosen most often, in one press. */
export function FilterPills({ options, value, onValueChange, "aria-label": label }: FilterPillsProps) {
  const { strip, button } = useStrip(
    options.map((option) => ({ id: option.value })),
    value,
  );
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset can't scroll as a strip
    <div
      {...strip}
      role="group"
      aria-label={label}
      className="flex min-w-0 flex-1 gap-1 overflow-x-auto [mask:linear-gradient(90deg,currentColor_calc(100%-24px),transparent)] [scrollbar-width:none]"
    >
      {options.map((option) => (
        <button
          key={option.value}
          {...button(option.value)}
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
