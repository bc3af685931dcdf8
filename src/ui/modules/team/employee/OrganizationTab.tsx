import { Network } from "lucide-react";
import type { EmployeeDetail } from "@/contract/team";
import { formatDateOnly } from "@/ui/kit/dates";
import { InfoRow } from "@/ui/kit/InfoRow";
import { useShellStore } from "@/ui/navigation/shellStore";
import { EmployeeInfoCard } from "./EmployeeInfoCard";
import { ShiftName } from "./ShiftName";

/** The employee's position in the firm: role, department, manager and shift. */
export function OrganizationTab({ employee }: { employee: EmployeeDetail }) {
  const { reportingTo, reportingToName, joiningDate } = employee;
  return (
    <div className="max-w-160">
      <EmployeeInfoCard icon={Network} hue="purple" title="Organization">
        <InfoRow label="Role" value={employee.role} />
        <InfoRow label="Department" value={employee.department} />
        <InfoRow label="Designation" value={employee.designation} />
        <InfoRow
          label="Reports To"
          value={
            reportingTo && (
              <button
                type="button"
                className="font-semibold text-brand hover:underline"
                onClick={() =>
                  useShellStore
                    .getState()
                    .openView({ kind: "teamDetail", employeeId: reportingTo }, reportingToName ?? "Employee")
                }
              >
                {reportingToName ?? "Employee"}
              </button>
            )
          }
        />
        <InfoRow label="Employee Code" value={employee.employeeCode} mono />
        <InfoRow label="Shift" value={<ShiftName shiftId={employee.shift} />} />
        <InfoRow label="Joining Date" value={joiningDate && formatDateOnly(joiningDate)} mono />
      </EmployeeInfoCard>
    </div>
  );
}
