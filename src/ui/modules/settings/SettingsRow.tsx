import type { ReactNode } from "react";

interface SettingsRowProps {
  /** Before the name: an icon tile, a dot. */
  leading?: ReactNode;
  title: string;
  subtitle?: string | null;
  /** At the end: badges and buttons. */
  trailing?: ReactNode;
}

export const SettingsRow = ({ leading, title, subtitle, trailing }: SettingsRowProps) => (
  <li className="flex min-h-14 items-center gap-3 border-faintest py-2 pr-3 pl-3.5 not-last:border-b hover:bg-tint">
    {leading}
    <div className="min-w-0 flex-1">
      <p className="truncate font-semibold text-primary">{title}</p>
      {subtitle && <p className="truncate text-small text-subtle">{subtitle}</p>}
    </div>
    {trailing}
  </li>
);
