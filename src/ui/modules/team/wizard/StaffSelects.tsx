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

/** Offers all staff members except the edited one, deactivated ones, and those without an employee record. */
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
  const isLeaderListed = !reportingTo || leaders.some(({ value }) => value === reportingTo);
  // The stored leader may have been deactivated, or the user may not see them.
  const unlistedLeader = { value: reportingTo ?? "", label: leaderName ?? "Another staff member" };
  return (
    <SelectField
      form={form}
      name="reportingTo"
      label="Reporting To"
      placeholder="Select.."
      emptyOptionLabel="Nobody"
      options={isLeaderListed ? leaders : [...leaders, unlistedLeader]}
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
