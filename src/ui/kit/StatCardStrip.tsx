import type { LucideIcon } from "lucide-react";
import type { CSSProperties } from "react";
import { cn } from "./cn";
import { type HueName, type Tone, toneClasses } from "./hues";
import { Icon } from "./Icon";
import { formatNumber } from "./numbers";

export interface StatCardItem {
  label: string;
  value: string | number;
  /** What the value is of: "Current FY". */
  note?: string;
  icon?: LucideIcon;
  tone?: Tone | HueName;
  onClick?: () => void;
  /** The filter that holds now. */
  active?: boolean;
}

const shownValue = (value: string | number) => (typeof value === "number" ? formatNumber(value) : value);

function StatCard({ label, value, note, icon, tone = "brand", onClick, active = false }: StatCardItem) {
  const look = cn(
    // One with a longer name takes what it needs from the others.
    "flex min-w-max items-center gap-3.5 px-4 py-3 text-left narrow:gap-2.5 narrow:px-3 short:py-2",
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
          {shownValue(value)}
        </span>
        <span
          className={cn(
            "block truncate text-small leading-5",
            note ? "font-medium text-secondary" : "text-subtle",
          )}
        >
          {label}
        </span>
        {note && <span className="block truncate text-faint text-tiny">{note}</span>}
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

/** What stands beside a value: circle, gaps and padding. */
const BESIDE_VALUE = 78;
const DIGIT = 12.5;
const LETTER = 6;

/**
 * Cards that share the width: all in one row, or in two rows of as many where their values or names wouldn't fit. What shows
 * between them is the strip's own colour.
 */
export function StatCardStrip({ items }: { items: StatCardItem[] }) {
  const longest = Math.max(...items.map(({ value }) => shownValue(value).length));
  const labels = items.reduce(
    (sum, { label, note = "" }) => sum + BESIDE_VALUE + Math.max(label.length, note.length) * LETTER,
    0,
  );
  const oneRow = Math.max(labels, items.length * Math.max(160, BESIDE_VALUE + longest * DIGIT));
  const half = `${100 / Math.ceil(items.length / 2)}% - 1px`;
  return (
    <div
      className="flex shrink-0 flex-wrap gap-px overflow-hidden rounded-card border border-faint bg-[var(--border-faint)] shadow-card *:flex-[1_1_var(--basis)]"
      // Nothing while there is room, else far more than the half that it may be at most.
      style={{ "--basis": `clamp(0px, (${oneRow}px - 100%) * 999, ${half})` } as CSSProperties}
    >
      {items.map((item) => (
        <StatCard key={item.label} {...item} />
      ))}
    </div>
  );
}
