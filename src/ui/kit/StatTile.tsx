import type { LucideIcon } from "lucide-react";
import type { HueName } from "./hues";
import { IconTile } from "./IconTile";

interface StatTileProps {
  icon: LucideIcon;
  hue: HueName;
  value: string | number;
  label: string;
}

export const StatTile = ({ icon, hue, value, label }: StatTileProps) => (
  <div className="flex min-w-0 items-center gap-3.5 rounded-card border border-faint bg-card px-4 py-3 shadow-card">
    <IconTile icon={icon} hue={hue} size={44} shape="circle" />
    <div className="min-w-0">
      <p className="truncate font-bold text-[20px] text-primary leading-6">{value}</p>
      <p className="truncate text-small text-subtle">{label}</p>
    </div>
  </div>
);
