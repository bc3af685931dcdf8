import type { ReactNode, Ref } from "react";
import { cn } from "@/ui/kit/cn";

interface SettingsRowProps {
  /** Shown before the title, such as an icon. */
  leading?: ReactNode;
  /** The entry's name, or a `RenameInput`. */
  title: ReactNode;
  subtitle?: string | null;
  /** Badges and buttons at the end of the row. */
  trailing?: ReactNode;
  isDragged?: boolean;
  ref?: Ref<HTMLLIElement>;
}

export const SettingsRow = ({ leading, title, subtitle, trailing, isDragged, ref }: SettingsRowProps) => (
  <li
    ref={ref}
    className={cn(
      "flex min-h-14 items-center gap-3 border-faintest py-2 pr-3 pl-3.5 not-last:border-b hover:bg-tint",
      isDragged && "opacity-50",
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
