import type { ComponentProps, ReactNode } from "react";
import { cn } from "@/ui/kit/cn";

interface ChoiceCardProps extends Pick<ComponentProps<"button">, "autoFocus"> {
  isSelected: boolean;
  onClick: () => void;
  leading: ReactNode;
  title: string;
  /** Shown below the title, each on its own line. */
  lines: readonly (string | undefined)[];
  /** Shown at the right end, such as a check mark. */
  children: ReactNode;
}

/** A button for one of a few options that each need a description. */
export const ChoiceCard = ({
  isSelected,
  onClick,
  leading,
  title,
  lines,
  children,
  autoFocus,
}: ChoiceCardProps) => (
  <button
    type="button"
    // biome-ignore lint/a11y/noAutofocus: only set when the user returns to the selected option
    autoFocus={autoFocus}
    aria-pressed={isSelected}
    className={cn(
      "flex items-center gap-3 rounded-control border px-3 py-2.5 text-left",
      isSelected
        ? "border-brand bg-brand-tint shadow-[inset_0_0_0_1px_var(--brand)]"
        : "border-subtle hover:bg-tint",
    )}
    onClick={onClick}
  >
    {leading}
    <span className="min-w-0 flex-1">
      <strong className="block truncate font-semibold text-primary leading-4.5">{title}</strong>
      {lines.map(
        (line) =>
          line && (
            <span key={line} className="wrap-anywhere block text-small text-subtle leading-4">
              {line}
            </span>
          ),
      )}
    </span>
    {children}
  </button>
);
