import { cn } from "./cn";
import { HUES, type HueName } from "./hues";
import { TwoLineName } from "./SingleLineName";

interface CalendarChipProps {
  /** The colour of the task's category. */
  hue: HueName;
  name: string;
  detail: string;
  /** Shown at the right, such as "0/1" for a return that isn't filed. */
  status?: string;
  /** Only shown in the tooltip. It distinguishes tasks with the same name. */
  clientName?: string;
  /** Shows the task in grey. */
  isDone: boolean;
  onClick: () => void;
}

/** A task in a `MonthGrid`. */
export const CalendarChip = ({
  hue,
  name,
  detail,
  status,
  clientName,
  isDone,
  onClick,
}: CalendarChipProps) => (
  <button
    type="button"
    title={[name, clientName, detail, status].filter(Boolean).join(" · ")}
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
      <TwoLineName name={name} />
    </span>
    <span className="flex justify-between gap-2">
      <span className="truncate">{detail}</span>
      {status && <span className="font-mono">{status}</span>}
    </span>
  </button>
);
