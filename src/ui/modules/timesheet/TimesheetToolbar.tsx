import { Calendar, ChevronLeft, ChevronRight, Download, Plus } from "lucide-react";
import { type ReactNode, useRef } from "react";
import { type DragRange, slotBounds, slotToLabel } from "@/rules/timesheet/timeSlots";
import { Badge } from "@/ui/kit/Badge";
import { Button } from "@/ui/kit/Button";
import { Icon } from "@/ui/kit/Icon";
import { showComingSoonToast } from "@/ui/kit/overlays/toastStore";
import { RoundButton } from "@/ui/kit/RoundButton";
import { formatRangeLabel } from "./timesheetRange";

interface TimesheetToolbarProps {
  from: string;
  to: string;
  /** A day in the shown period. */
  anchor: string;
  onAnchorChange: (day: string) => void;
  onToday: () => void;
  onMovePeriod: (direction: 1 | -1) => void;
  dragRange: DragRange | undefined;
  onAdd: () => void;
  /** The buttons and selects for the period, the view and the staff member. */
  children: ReactNode;
}

export function TimesheetToolbar({
  from,
  to,
  anchor,
  onAnchorChange,
  onToday,
  onMovePeriod,
  dragRange,
  onAdd,
  children,
}: TimesheetToolbarProps) {
  const dateInput = useRef<HTMLInputElement>(null);
  return (
    <div className="flex shrink-0 flex-wrap items-center gap-2 max-[1180px]:gap-1.5 max-[1180px]:[&_label]:px-2.25">
      <RoundButton
        icon={ChevronLeft}
        size={32}
        title="Previous"
        aria-label="Previous"
        onClick={() => onMovePeriod(-1)}
      />
      <RoundButton
        icon={ChevronRight}
        size={32}
        title="Next"
        aria-label="Next"
        onClick={() => onMovePeriod(1)}
      />
      <h2 className="mx-1 whitespace-nowrap font-bold text-primary text-title tracking-[-0.015em] max-[1180px]:text-heading">
        {formatRangeLabel(from, to)}
      </h2>
      <span className="relative">
        <RoundButton
          icon={Calendar}
          size={32}
          title="Pick a date"
          aria-label="Pick a date"
          onClick={() => dateInput.current?.showPicker()}
        />
        <input
          ref={dateInput}
          type="date"
          tabIndex={-1}
          aria-hidden
          className="pointer-events-none absolute inset-0 opacity-0"
          value={anchor}
          onChange={({ target }) => target.value && onAnchorChange(target.value)}
        />
      </span>
      <Button onClick={onToday}>Today</Button>
      {dragRange && (
        <Badge variant="brand" className="max-[1180px]:hidden">
          {slotBounds(dragRange).map(slotToLabel).join(" – ")}
        </Badge>
      )}
      <div className="ml-auto flex items-center gap-2 max-[1180px]:gap-1.5">
        {children}
        <Button title="Export" aria-label="Export" onClick={() => showComingSoonToast("Export timesheet")}>
          <Icon icon={Download} size={14} />
          <span className="max-[1180px]:hidden">Export</span>
        </Button>
        <Button variant="primary" onClick={onAdd}>
          <Icon icon={Plus} size={14} />
          Add entry
        </Button>
      </div>
    </div>
  );
}
