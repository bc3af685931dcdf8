import type { LucideIcon } from "lucide-react";
import type { CSSProperties } from "react";
import { cn } from "./cn";
import { type HueName, type Tone, toneClasses } from "./hues";
import { Icon } from "./Icon";
import { formatNumber } from "./numbers";

export interface StatCardItem {
  label: string;
  value: string | number;
  /** Describes the value, such as "Current FY". */
  note?: string;
  icon?: LucideIcon;
  tone?: Tone | HueName;
  onClick?: () => void;
  /** The list is currently filtered by this card. */
  active?: boolean;
}

const formatValue = (value: string | number) => (typeof value === "number" ? formatNumber(value) : value);

function StatCard({ label, value, note, icon, tone = "brand", onClick, active = false }: StatCardItem) {
  const classes = cn(
    // A card with a long label takes some width from the others.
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
          {formatValue(value)}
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
      className={cn(classes, "-outline-offset-2 hover:bg-tint")}
    >
      {content}
    </button>
  ) : (
    <div className={classes}>{content}</div>
  );
}

/** The width of a card's icon, gaps and padding, in pixels. */
const CARD_EXTRA_WIDTH = 78;
const DIGIT_WIDTH = 12.5;
const LETTER_WIDTH = 6;

/**
 * A row of cards. If their texts don't fit, there are two rows with the same number of cards. The strip's background is
 * visible between the cards, as lines.
 */
export function StatCardStrip({ items }: { items: StatCardItem[] }) {
  const longest = Math.max(...items.map(({ value }) => formatValue(value).length));
  const labelsWidth = items.reduce(
    (sum, { label, note = "" }) =>
      sum + CARD_EXTRA_WIDTH + Math.max(label.length, note.length) * LETTER_WIDTH,
    0,
  );
  const oneRowWidth = Math.max(
    labelsWidth,
    items.length * Math.max(160, CARD_EXTRA_WIDTH + longest * DIGIT_WIDTH),
  );
  const halfWidth = `${100 / Math.ceil(items.length / 2)}% - 1px`;
  return (
    <div
      className="flex shrink-0 flex-wrap gap-px overflow-hidden rounded-card border border-faint bg-[var(--border-faint)] shadow-card *:flex-[1_1_var(--basis)]"
      // 0 if all cards fit into one row. Otherwise the width that a card has in two rows.
      style={{ "--basis": `clamp(0px, (${oneRowWidth}px - 100%) * 999, ${halfWidth})` } as CSSProperties}
    >
      {items.map((item) => (
        <StatCard key={item.label} {...item} />
      ))}
    </div>
  );
}
