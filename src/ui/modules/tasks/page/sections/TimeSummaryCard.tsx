import { Check, Clock, Pencil } from "lucide-react";
import { useState } from "react";
import { formatHrsMins } from "@/rules/timesheet/loggedTime";
import { NumberInput } from "@/ui/kit/fields/NumberInput";
import type { HueName } from "@/ui/kit/hues";
import { IconButton } from "@/ui/kit/IconButton";
import { StatTile } from "@/ui/kit/StatTile";

interface TimeSummaryCardProps {
  hue: HueName;
  label: string;
  /** Undefined while the entries load. */
  minutes: number | undefined;
  /** Without it, the time is read-only. */
  onEdit?: (minutes: number) => void;
}

export function TimeSummaryCard({ hue, label, minutes, onEdit }: TimeSummaryCardProps) {
  const [isEditing, setIsEditing] = useState(false);

  return (
    <StatTile
      icon={Clock}
      hue={hue}
      label={label}
      value={
        isEditing ? (
          <TimeForm
            minutes={minutes ?? 0}
            onSave={(minutes) => {
              onEdit?.(minutes);
              setIsEditing(false);
            }}
          />
        ) : minutes === undefined ? (
          "—"
        ) : (
          formatHrsMins(minutes)
        )
      }
      action={
        onEdit &&
        !isEditing && <IconButton icon={Pencil} title={`Edit ${label}`} onClick={() => setIsEditing(true)} />
      }
    />
  );
}

const clamp = (value: number, max: number) => Math.min(max, Math.max(0, value));
const focusField = (field: HTMLElement | null) => field?.focus();

function TimeForm({ minutes, onSave }: { minutes: number; onSave: (minutes: number) => void }) {
  const [hoursPart, setHoursPart] = useState(Math.floor(minutes / 60));
  const [minutesPart, setMinutesPart] = useState(minutes % 60);
  return (
    <form
      noValidate
      className="flex items-center gap-1.5 font-normal text-small text-subtle"
      onSubmit={(event) => {
        event.preventDefault();
        onSave(clamp(hoursPart, Infinity) * 60 + clamp(minutesPart, 59));
      }}
    >
      <NumberInput
        ref={focusField}
        aria-label="Hours"
        className="h-6! max-w-20 px-1.5!"
        min={0}
        value={hoursPart}
        onValueChange={setHoursPart}
      />
      Hrs
      <NumberInput
        aria-label="Minutes"
        className="h-6! max-w-20 px-1.5!"
        min={0}
        max={59}
        value={minutesPart}
        onValueChange={setMinutesPart}
      />
      Mins
      <IconButton
        icon={Check}
        color="success"
        type="submit"
        className="-my-1"
        title="Save"
        aria-label="Save time"
      />
    </form>
  );
}
