import { Trash2 } from "lucide-react";
import type { Shift } from "@/contract/constants/settings";
import { Badge } from "@/ui/kit/Badge";
import { cn } from "@/ui/kit/cn";
import { NumberInput } from "@/ui/kit/fields/NumberInput";
import { HUES, type HueName } from "@/ui/kit/hues";
import { IconButton } from "@/ui/kit/IconButton";
import { RecordField, TextField } from "@/ui/records/RecordFields";
import type { FormOf } from "@/ui/records/useRecordForm";

const MAX_GRACE_MINUTES = 120;

interface ShiftFieldsProps {
  form: FormOf<{ shifts: readonly Shift[] }>;
  /** The shift's index in the form. */
  index: number;
  hue: HueName;
  onMakeDefault: () => void;
  /** Undefined if this is the only shift, because it can't be deleted then. */
  onRemove?: () => void;
}

export function ShiftFields({ form, index, hue, onMakeDefault, onRemove }: ShiftFieldsProps) {
  const { name, isDefault } = form.values.shifts[index];
  return (
    <li className="relative overflow-hidden rounded-card border border-faint py-3 pr-3 pl-4">
      <span className={cn("absolute inset-y-0 left-0 w-[3px]", HUES[hue].solid)} />
      <div className="flex items-start gap-2">
        <TextField
          form={form}
          name={`shifts.${index}.name`}
          label="Shift Name"
          required
          placeholder="e.g. Morning"
          className="flex-1"
        />
        <IconButton
          icon={Trash2}
          size="icon"
          title="Delete shift"
          aria-label={`Delete shift ${name}`}
          disabled={!onRemove}
          onClick={onRemove}
          // Aligns the button with the text field, even if there is an error message below the field.
          className="mt-6"
        />
      </div>
      <div className="mt-3 grid grid-cols-[1fr_1fr_92px] items-start gap-2">
        <TextField form={form} name={`shifts.${index}.startTime`} label="Start" type="time" />
        <TextField form={form} name={`shifts.${index}.endTime`} label="End" type="time" />
        <RecordField form={form} name={`shifts.${index}.graceMinutes`} label="Grace (min)">
          {({ value, onChange }) => (
            <NumberInput
              value={value}
              min={0}
              max={MAX_GRACE_MINUTES}
              onValueChange={(minutes) => onChange(Math.min(MAX_GRACE_MINUTES, Math.max(0, minutes)))}
            />
          )}
        </RecordField>
      </div>
      <label className="mt-3 flex min-h-6 w-fit cursor-pointer items-center gap-2">
        <input
          type="radio"
          name="defaultShift"
          className="size-4 appearance-none rounded-full border-[1.5px] border-input bg-card checked:border-5 checked:border-brand"
          checked={isDefault}
          onChange={onMakeDefault}
        />
        Default shift
        {isDefault && <Badge variant="blue">Default</Badge>}
      </label>
    </li>
  );
}
