import type { LucideIcon } from "lucide-react";
import { cn } from "./cn";
import { HUES, type HueName } from "./hues";
import { Icon } from "./Icon";

interface IconTileProps {
  icon: LucideIcon;
  hue: HueName;
  size?: number;
  shape?: "square" | "circle";
}

export const IconTile = ({ icon, hue, size = 36, shape = "square" }: IconTileProps) => (
  <span
    className={cn(
      "grid shrink-0 place-items-center",
      shape === "circle" ? "rounded-full" : "rounded-tile",
      HUES[hue].soft,
    )}
    style={{ width: size, height: size }}
  >
    <Icon icon={icon} size={Math.round(size * 0.45)} />
  </span>
);
