import type { LucideIcon } from "lucide-react";
import type { ReactNode } from "react";
import { cn } from "./cn";
import type { HueName } from "./hues";
import { IconTile } from "./IconTile";

interface StatTileProps {
  icon: LucideIcon;
  hue: HueName;
  /** A text is truncated if it's too long. */
  value: ReactNode;
  label: string;
  tone?: "success";
  /** Shown at the right: a button that changes the value. */
  action?: ReactNode;
}

export const StatTile = ({ icon, hue, value, label, tone, action }: StatTileProps) => (
  <div className="@container min-w-0 rounded-card border border-faint bg-card px-4 py-3 shadow-card short:py-2">
    <div className="flex items-center gap-3.5">
      {/* Hides the icon if there isn't enough space for the value. */}
      <span className="@max-[230px]:hidden">
        <IconTile icon={icon} hue={hue} size={44} shape="circle" />
      </span>
      <div className="min-w-0 flex-1">
        <div
          className={cn(
            "font-bold text-[20px] leading-6",
            tone === "success" ? "text-success" : "text-primary",
            typeof value !== "object" && "truncate",
          )}
        >
          {value}
        </div>
        <p className="truncate text-small text-subtle">{label}</p>
      </div>
      {action}
    </div>
  </div>
);
