import { Briefcase, IdCard, MapPin, Wallet } from "lucide-react";
import type { EmployeeDetail } from "@/contract/team";
import { formatDateOnly } from "@/ui/kit/dates";
import { InfoRow } from "@/ui/kit/InfoRow";
import { EmployeeInfoCard } from "./EmployeeInfoCard";
import { HolidayList } from "./HolidayList";
import { LeaveHistory } from "./LeaveHistory";
import { LeaveSummary } from "./LeaveSummary";
import { MonthlyAttendanceCard } from "./MonthlyAttendanceCard";
import { ShiftName } from "./ShiftName";

const joinNonEmptyParts = (separator: string, ...parts: (string | null | undefined)[]) =>
  parts.filter(Boolean).join(separator);

const CARD_COLUMN_CLASS = "grid grid-cols-[minmax(0,1fr)] gap-4 max-[1439px]:gap-3";

export function ProfileTab({ employee, isOwn }: { employee: EmployeeDetail; isOwn: boolean }) {
  const { id, dateOfBirth, idProofType, idProofNumber, presentAddress: address } = employee;
  return (
    <div className="grid flex-[1_0_auto] grid-cols-[1fr_1fr_380px] gap-4 max-[1179px]:grid-cols-[1fr_340px] max-[1439px]:grid-cols-[1fr_1fr_320px] max-[1439px]:gap-3">
      <div className={`${CARD_COLUMN_CLASS} grid-rows-[auto_auto_1fr]`}>
        <EmployeeInfoCard icon={Briefcase} hue="blue" title="Employment Detail">
          <InfoRow label="Designation" value={employee.designation} />
          <InfoRow label="Role" value={employee.role} />
          <InfoRow label="Department" value={employee.department} />
          <InfoRow label="Reporting To" value={employee.reportingToName} />
          <InfoRow label="Shift" value={<ShiftName shiftId={employee.shift} />} />
          <InfoRow
            label="Joining Date"
            value={employee.joiningDate && formatDateOnly(employee.joiningDate)}
            mono
          />
          <InfoRow label="Status" value={employee.status} />
        </EmployeeInfoCard>
        <EmployeeInfoCard icon={MapPin} hue="teal" title="Present Address">
          <InfoRow label="Address" value={joinNonEmptyParts(", ", address?.line1, address?.line2)} />
          <InfoRow label="City" value={address?.city} />
          <InfoRow label="State" value={address?.state} />
        </EmployeeInfoCard>
        <EmployeeInfoCard
          icon={Wallet}
          hue="green"
          title="Payroll Details"
          className="[&_dd]:min-w-18 [&_dd]:text-right"
        >
          <InfoRow label="Salary" value={employee.monthlySalary} mono />
          <InfoRow label="Cost Per Hour" value={employee.costPerHour} mono />
          <InfoRow label="Billing Rate" value={employee.billingRatePerHour} mono />
        </EmployeeInfoCard>
      </div>
      <div className={`${CARD_COLUMN_CLASS} grid-rows-[auto_1fr]`}>
        <EmployeeInfoCard icon={IdCard} hue="purple" title="Personal Detail">
          <InfoRow label="DOB" value={dateOfBirth && formatDateOnly(dateOfBirth)} mono />
          <InfoRow label="Gender" value={employee.gender} />
          <InfoRow
            label="ID Proof"
            value={idProofType && joinNonEmptyParts(" · ", idProofType, idProofNumber)}
          />
          <InfoRow label="Marital Status" value={employee.maritalStatus} />
          <InfoRow label="Blood Group" value={employee.bloodGroup} />
          <InfoRow label="Education" value={employee.educationSummary} />
          <InfoRow
            label="Emergency Contact"
            value={joinNonEmptyParts(" · ", employee.emergencyContactName, employee.emergencyContactPhone)}
          />
        </EmployeeInfoCard>
        <LeaveHistory employeeId={id} />
      </div>
      <div
        className={`${CARD_COLUMN_CLASS} grid-rows-[auto_auto_1fr] max-[1179px]:col-start-2 max-[1179px]:row-span-2 max-[1179px]:row-start-1`}
      >
        <MonthlyAttendanceCard employeeId={id} />
        <LeaveSummary employeeId={id} isOwn={isOwn} />
        <HolidayList />
      </div>
    </div>
  );
}
