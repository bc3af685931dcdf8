import { cn } from "./cn";
import { HUES, type HueName } from "./hues";
import { NameOverPeriod } from "./NameOnOneLine";

interface CalendarChipProps {
  /** Of what kind it is. */
  hue: HueName;
  name: string;
  detail: string;
  /** How far it is, at the right end. */
  mark?: string;
  /** Whose it is: on some days forty have the same name. Only the pointer brings it up. */
  whose?: string;
  /** What is done steps back. */
  isDone: boolean;
  onClick: () => void;
}

/** What stands on a day of a `MonthGrid`. */
export const CalendarChip = ({ hue, name, detail, mark, whose, isDone, onClick }: CalendarChipProps) => (
  <button
    type="button"
    title={[name, whose, detail, mark].filter(Boolean).join(" · ")}
    onClick={onClick}
    className={cn(
      "relative block w-full min-w-0 overflow-hidden rounded-[6px] py-[3px] pr-1 pl-2.5 text-left text-micro leading-3.5 hover:opacity-80 focus-visible:-outline-offset-2",
      isDone ? "bg-tint text-faint" : HUES[hue].soft,
    )}
  >
    <span
      className={cn(
        "absolute inset-y-0 left-0",
        isDone ? `border-l-3 ${HUES[hue].border}` : `w-[3px] ${HUES[hue].solid}`,
      )}
    />
    <span
      className={cn(
        "block text-[11.5px] leading-4 tracking-[-0.01em]",
        isDone ? "text-subtle" : "font-semibold text-primary",
      )}
    >
      <NameOverPeriod name={name} />
    </span>
    <span className="flex justify-between gap-2">
      <span className="truncate">{detail}</span>
      {mark && <span className="font-mono">{mark}</span>}
    </span>
  </button>
);
