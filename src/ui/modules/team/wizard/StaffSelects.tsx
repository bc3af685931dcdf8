import type { PicklistKey } from "@/contract/choices/settings";
import { useMasterDataAdd, usePicklist, useShifts } from "@/ui/data/settings";
import { useEmployees } from "@/ui/data/team";
import { formatTime12 } from "@/ui/kit/dates";
import type { SelectOption } from "@/ui/kit/selectOptions";
import { fullName } from "@/ui/kit/words";
import { valueAt } from "@/ui/records/fieldNames";
import { type ReadyFieldProps, SelectField, type Text } from "@/ui/records/RecordFields";
import type { FormOf } from "@/ui/records/useRecordForm";
import type { StaffValues } from "./staffForm";

/** What was chosen can be taken back. */
const withNone = (options: readonly SelectOption[], value: Text, none = "None"): readonly SelectOption[] =>
  value ? [{ value: "", label: none }, ...options] : options;

interface PicklistFieldProps extends ReadyFieldProps<StaffValues, Text> {
  list: PicklistKey;
  /** What one adds to the list: "designation". */
  noun: string;
}

/** One of the firm's own choices. */
export function PicklistField({ list, noun, ...field }: PicklistFieldProps) {
  const value = valueAt(field.form.values, field.name) as Text;
  const options = usePicklist(list, value ?? undefined);
  const addNew = useMasterDataAdd(list, noun);
  return (
    <SelectField
      {...field}
      placeholder="Select.."
      options={field.required ? options : withNone(options, value)}
      addNew={addNew}
    />
  );
}

interface StaffSelectProps {
  form: FormOf<StaffValues>;
}

/** Nobody reports to himself, or to who has no employee record. */
export function ReportingToField({
  form,
  employeeId,
  leaderName,
}: StaffSelectProps & { employeeId?: string; leaderName?: string | null }) {
  const { reportingTo } = form.values;
  const leaders = (useEmployees().data ?? [])
    .filter(({ id, hasEmployeeRecord }) => hasEmployeeRecord && id !== employeeId)
    .map((member) => ({ value: member.id, label: fullName(member) }));
  const isListed = !reportingTo || leaders.some(({ value }) => value === reportingTo);
  // He may have left, or be out of the user's sight.
  const former = { value: reportingTo ?? "", label: leaderName ?? "Somebody else" };
  return (
    <SelectField
      form={form}
      name="reportingTo"
      label="Reporting To"
      placeholder="Select.."
      options={withNone(isListed ? leaders : [...leaders, former], reportingTo, "Nobody")}
    />
  );
}

export function ShiftField({ form }: StaffSelectProps) {
  const { shift } = form.values;
  const shifts = useShifts().map(({ id, name, startTime, endTime, isDefault }) => ({
    value: id,
    label: `${name} (${formatTime12(startTime)} – ${formatTime12(endTime)})${isDefault ? " · Default" : ""}`,
  }));
  const isListed = !shift || shifts.some(({ value }) => value === shift);
  const options = isListed ? shifts : [...shifts, { value: shift, label: `${shift} (uses default shift)` }];
  return (
    <SelectField form={form} name="shift" label="Shift" required placeholder="Select.." options={options} />
  );
}
