import type { ComponentProps, ReactNode } from "react";
import { cn } from "@/ui/kit/cn";

interface ChoiceCardProps extends Pick<ComponentProps<"button">, "autoFocus"> {
  isChosen: boolean;
  onClick: () => void;
  leading: ReactNode;
  title: string;
  /** Below the title, a line each. */
  lines: readonly (string | undefined)[];
  /** At the right: a mark. */
  children: ReactNode;
}

/** One of a few choices that need some words each. */
export const ChoiceCard = ({
  isChosen,
  onClick,
  leading,
  title,
  lines,
  children,
  autoFocus,
}: ChoiceCardProps) => (
  <button
    type="button"
    // biome-ignore lint/a11y/noAutofocus: asked for where somebody comes back to what he chose
    autoFocus={autoFocus}
    aria-pressed={isChosen}
    className={cn(
      "flex items-center gap-3 rounded-control border px-3 py-2.5 text-left",
      isChosen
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
