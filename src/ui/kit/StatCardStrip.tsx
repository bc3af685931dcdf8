import type { LucideIcon } from "lucide-react";
import { cn } from "./cn";
import { type HueName, type Tone, toneClasses } from "./hues";
import { Icon } from "./Icon";
import { formatNumber } from "./numbers";

export interface StatCardItem {
  label: string;
  value: string | number;
  icon?: LucideIcon;
  tone?: Tone | HueName;
  onClick?: () => void;
  /** The filter that holds now. */
  active?: boolean;
}

function StatCard({ label, value, icon, tone = "brand", onClick, active = false }: StatCardItem) {
  const look = cn(
    "flex min-w-0 flex-[1_1_200px] items-center gap-3.5 px-4 py-3 text-left short:px-3.5 short:py-2",
    active ? "bg-tint shadow-[inset_0_-2px_var(--brand)]" : "bg-card",
  );
  const content = (
    <>
      {icon && (
        <span
          className={cn(
            "grid size-11 shrink-0 place-items-center rounded-full short:size-9",
            toneClasses(tone),
          )}
        >
          <Icon icon={icon} size={20} />
        </span>
      )}
      <span className="min-w-0">
        <span className="block truncate font-mono font-semibold text-figure text-primary tracking-[-0.04em]">
          {typeof value === "number" ? formatNumber(value) : value}
        </span>
        <span className="block truncate text-small text-subtle leading-5">{label}</span>
      </span>
    </>
  );
  return onClick ? (
    <button
      type="button"
      aria-pressed={active}
      onClick={() => onClick()}
      className={cn(look, "-outline-offset-2 hover:bg-tint")}
    >
      {content}
    </button>
  ) : (
    <div className={look}>{content}</div>
  );
}

/** Cards that share the width and wrap when it gets narrow. What shows between them is the strip's own colour. */
export const StatCardStrip = ({ items }: { items: StatCardItem[] }) => (
  <div className="flex shrink-0 flex-wrap gap-px overflow-hidden rounded-card border border-faint bg-[var(--border-faint)] shadow-card">
    {items.map((item) => (
      <StatCard key={item.label} {...item} />
    ))}
  </div>
);
