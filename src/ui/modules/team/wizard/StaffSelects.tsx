import { useShifts } from "@/ui/data/settings";
import { useEmployees } from "@/ui/data/team";
import { formatTime12 } from "@/ui/kit/dates";
import { fullName } from "@/ui/kit/text";
import { SelectField } from "@/ui/records/RecordFields";
import type { FormOf } from "@/ui/records/useRecordForm";
import type { StaffValues } from "./staffForm";

interface StaffSelectProps {
  form: FormOf<StaffValues>;
}

/** Nobody reports to himself, to who has left, or to who has no employee record. */
export function ReportingToField({
  form,
  employeeId,
  leaderName,
}: StaffSelectProps & { employeeId?: string; leaderName?: string | null }) {
  const { reportingTo } = form.values;
  const leaders = (useEmployees().data ?? [])
    .filter(
      ({ id, hasEmployeeRecord, status }) => hasEmployeeRecord && status !== "suspended" && id !== employeeId,
    )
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
      emptyOptionLabel="Nobody"
      options={isListed ? leaders : [...leaders, former]}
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
