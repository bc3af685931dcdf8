import type { LucideIcon } from "lucide-react";
import type { ReactNode } from "react";
import { Icon } from "@/ui/kit/Icon";

interface SidebarSectionProps {
  icon: LucideIcon;
  title: string;
  /** Shown at the right end of the header. */
  action?: ReactNode;
  children: ReactNode;
}

/** A section of the invoice page's sidebar, such as "Receipts". */
export const SidebarSection = ({ icon, title, action, children }: SidebarSectionProps) => (
  <section className="min-w-0 px-4 pt-3 pb-4">
    <header className="mb-1 flex h-6.5 items-center gap-2">
      <Icon icon={icon} size={15} color="faint" />
      <h2 className="flex-1 font-semibold text-primary">{title}</h2>
      {action}
    </header>
    {children}
  </section>
);

export const EmptyText = ({ children }: { children: string }) => (
  <p className="text-faint text-small">{children}</p>
);
