import type { LucideIcon } from "lucide-react";
import type { ReactNode } from "react";
import type { HueName } from "@/ui/kit/hues";
import { IconTile } from "@/ui/kit/IconTile";

interface SidebarCardProps {
  title: string;
  icon: LucideIcon;
  hue: HueName;
  /** Shown at the right end of the title row. */
  action?: ReactNode;
  children: ReactNode;
}

/** A part of the `LeadInfoCard`. Its shadow draws the lines between the parts. */
export const SidebarCard = ({ title, icon, hue, action, children }: SidebarCardProps) => (
  <section className="wrap-anywhere flex min-w-0 flex-col px-4 py-3.5 shadow-[0_0_0_1px_var(--border-faint)]">
    <header className="mb-2.5 flex items-center gap-2.5">
      <IconTile icon={icon} hue={hue} size={28} />
      <h2 className="font-bold text-base text-primary">{title}</h2>
      {action && <div className="ml-auto">{action}</div>}
    </header>
    {children}
  </section>
);
