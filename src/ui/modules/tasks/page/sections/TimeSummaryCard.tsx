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
  /** None while it isn't known. */
  minutes: number | undefined;
  /** Without it the time can only be read. */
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

const within = (value: number, most: number) => Math.min(most, Math.max(0, value));
const takeFocus = (field: HTMLElement | null) => field?.focus();

function TimeForm({ minutes, onSave }: { minutes: number; onSave: (minutes: number) => void }) {
  const [hours, setHours] = useState(Math.floor(minutes / 60));
  const [rest, setRest] = useState(minutes % 60);
  return (
    <form
      noValidate
      className="flex items-center gap-1.5 font-normal text-small text-subtle"
      onSubmit={(event) => {
        event.preventDefault();
        onSave(within(hours, Infinity) * 60 + within(rest, 59));
      }}
    >
      <NumberInput
        ref={takeFocus}
        aria-label="Hours"
        className="h-6! max-w-20 px-1.5!"
        min={0}
        value={hours}
        onValueChange={setHours}
      />
      Hrs
      <NumberInput
        aria-label="Minutes"
        className="h-6! max-w-20 px-1.5!"
        min={0}
        max={59}
        value={rest}
        onValueChange={setRest}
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
