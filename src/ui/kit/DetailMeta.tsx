import type { LucideIcon } from "lucide-react";
import type { ReactNode } from "react";
import { cn } from "./cn";
import { HUES, type HueName } from "./hues";
import { Icon } from "./Icon";

export type DetailMetaProps = { label: string; value: ReactNode } & (
  | { icon: LucideIcon; hue: HueName }
  /** Replaces the icon, for example by the avatars of the assigned staff. */
  | { leading: ReactNode }
);

/** A detail of a record, shown in its `DetailHeader`. */
export const DetailMeta = ({ label, value, ...look }: DetailMetaProps) => (
  <div className="flex min-w-0 items-center gap-2.5">
    {"leading" in look ? (
      look.leading
    ) : (
      <span
        className={cn(
          "grid size-7.5 shrink-0 place-items-center rounded-full short:size-6 max-[1200px]:hidden",
          HUES[look.hue].soft,
        )}
      >
        <Icon icon={look.icon} size={14} />
      </span>
    )}
    <div className="min-w-0">
      <p className="text-subtle text-tiny leading-3.5">{label}</p>
      <div className="max-w-55 truncate font-semibold text-control text-primary leading-4">
        {value || "—"}
      </div>
    </div>
  </div>
);
