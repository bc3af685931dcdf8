import { type LucideIcon, Pencil } from "lucide-react";
import type { ReactNode } from "react";
import { Button } from "./Button";
import { type HueName, hueFor } from "./hues";
import { Icon } from "./Icon";
import { SectionCard } from "./SectionCard";

interface InfoCardProps {
  title: string;
  icon?: LucideIcon;
  hue?: HueName;
  onEdit?: () => void;
  /** Replaces the "Edit" button. */
  action?: ReactNode;
  className?: string;
  /** `InfoRow`s. */
  children: ReactNode;
}

export const InfoCard = ({ title, icon, hue, onEdit, action, className, children }: InfoCardProps) => (
  <SectionCard
    title={title}
    icon={icon}
    hue={hue ?? hueFor(title)}
    className={className}
    actions={
      action ??
      (onEdit && (
        <Button size="sm" variant="ghost" onClick={() => onEdit()}>
          <Icon icon={Pencil} size={13} />
          Edit
        </Button>
      ))
    }
  >
    {/* If a card beside this one is higher, the rows share the extra height. */}
    <dl className="grid flex-1 auto-rows-[minmax(32px,1fr)] grid-cols-1">{children}</dl>
  </SectionCard>
);
