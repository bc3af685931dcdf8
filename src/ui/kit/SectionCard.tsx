import type { LucideIcon } from "lucide-react";
import type { ReactNode } from "react";
import { cn } from "./cn";
import { HUES, type HueName } from "./hues";
import { IconTile } from "./IconTile";

interface SectionCardProps {
  icon?: LucideIcon;
  hue?: HueName;
  title: string;
  count?: number;
  subtitle?: string;
  actions?: ReactNode;
  className?: string;
  children?: ReactNode;
}

export const SectionCard = ({
  icon,
  hue = "blue",
  title,
  count,
  subtitle,
  actions,
  className,
  children,
}: SectionCardProps) => (
  <section
    // Tables use this attribute to detect that they are inside a card. They have no border of their own then.
    data-card=""
    // With `overflow: hidden`, the headings of a table inside couldn't stay at the top of the screen.
    className={cn(
      "flex flex-col overflow-clip rounded-card border border-faint bg-card shadow-card",
      className,
    )}
  >
    <header className="flex shrink-0 flex-wrap items-center gap-x-3 gap-y-2 py-2.5 pr-3 pl-3.5">
      {icon && <IconTile icon={icon} hue={hue} size={34} />}
      {/* A long subtitle wraps beside the icon, instead of moving below it. */}
      <div className={cn("min-w-0", subtitle && "flex-[1_1_240px]")}>
        <div className="flex items-center gap-2">
          <h2 className="truncate font-bold text-heading text-primary tracking-[-0.005em]">{title}</h2>
          {count !== undefined && (
            <span className={cn("rounded-full px-2 font-semibold text-tiny leading-4.5", HUES[hue].soft)}>
              {count}
            </span>
          )}
        </div>
        {subtitle && <p className="text-small text-subtle">{subtitle}</p>}
      </div>
      {actions && <div className="ml-auto flex flex-wrap items-center justify-end gap-2">{actions}</div>}
    </header>
    {children}
  </section>
);
