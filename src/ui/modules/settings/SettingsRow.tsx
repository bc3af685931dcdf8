import type { ReactNode, Ref } from "react";
import { cn } from "@/ui/kit/cn";

interface SettingsRowProps {
  /** Before the name: an icon tile, a dot. */
  leading?: ReactNode;
  /** A name, or the box in which it is changed. */
  title: ReactNode;
  subtitle?: string | null;
  /** At the end: badges and buttons. */
  trailing?: ReactNode;
  /** While it is dragged. */
  isFaded?: boolean;
  ref?: Ref<HTMLLIElement>;
}

export const SettingsRow = ({ leading, title, subtitle, trailing, isFaded, ref }: SettingsRowProps) => (
  <li
    ref={ref}
    className={cn(
      "flex min-h-14 items-center gap-3 border-faintest py-2 pr-3 pl-3.5 not-last:border-b hover:bg-tint",
      isFaded && "opacity-50",
    )}
  >
    {leading}
    <div className="min-w-0 flex-1">
      {typeof title === "string" ? <p className="truncate font-semibold text-primary">{title}</p> : title}
      {subtitle && <p className="truncate text-small text-subtle">{subtitle}</p>}
    </div>
    {trailing}
  </li>
);
