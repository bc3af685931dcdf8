import type { LucideIcon } from "lucide-react";
import type { ReactNode } from "react";
import { cn } from "./cn";
import { HUES, type HueName } from "./hues";
import { Icon } from "./Icon";

export interface DetailMetaProps {
  icon: LucideIcon;
  hue: HueName;
  label: string;
  value: ReactNode;
}

/** One fact about a record, under its name. */
export const DetailMeta = ({ icon, hue, label, value }: DetailMetaProps) => (
  <div className="flex items-center gap-2.5">
    <span
      className={cn("grid size-7.5 shrink-0 place-items-center rounded-full short:size-6", HUES[hue].soft)}
    >
      <Icon icon={icon} size={14} />
    </span>
    <div>
      <p className="text-subtle text-tiny leading-3.5">{label}</p>
      <div className="max-w-55 truncate font-semibold text-control text-primary leading-4">
        {value || "—"}
      </div>
    </div>
  </div>
);
