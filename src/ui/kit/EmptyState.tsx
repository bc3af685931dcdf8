import type { LucideIcon } from "lucide-react";
import type { ReactNode } from "react";
import { cn } from "./cn";
import { HUES, type HueName, hueFor } from "./hues";
import { Icon } from "./Icon";

interface EmptyStateProps {
  icon: LucideIcon;
  title: string;
  description?: string;
  /** Usually a button that adds the first record. */
  action?: ReactNode;
  size?: "md" | "lg";
  hue?: HueName;
}

export function EmptyState({ icon, title, description, action, size = "md", hue }: EmptyStateProps) {
  const isLarge = size === "lg";
  return (
    <div className="flex flex-col items-center px-4 py-8 text-center short:py-3">
      <span
        className={cn(
          "mb-3 grid place-items-center rounded-full",
          isLarge ? "size-19" : "size-10.5",
          HUES[hue ?? hueFor(title)].soft,
        )}
      >
        <Icon icon={icon} size={isLarge ? 28 : 18} />
      </span>
      <p className={cn("font-semibold text-primary", isLarge ? "text-[15px]" : "text-base")}>{title}</p>
      {description && <p className="max-w-105 text-faint">{description}</p>}
      {action && <div className="mt-4">{action}</div>}
    </div>
  );
}
