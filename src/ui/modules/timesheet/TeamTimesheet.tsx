import { Users } from "lucide-react";
import { usePermissions } from "@/ui/data/authStore";
import { useEmployees } from "@/ui/data/team";
import { useTimesheetSummaryByRange } from "@/ui/data/timesheet";
import { EmptyState } from "@/ui/kit/EmptyState";
import { Select } from "@/ui/kit/fields/Select";
import { fullName } from "@/ui/kit/text";
import { QueryState } from "@/ui/records/QueryState";
import { type TeamMember, TeamMembersGrid } from "./TeamMembersGrid";
import { useTodayInIndia } from "./useTodayInIndia";

export const ALL_USERS = "all";

/** Returns all current staff members, and former ones who logged time on the day. */
function useTimesheetMembers(day: string) {
  const query = useEmployees();
  const summaries = useTimesheetSummaryByRange({ from: day, to: day }).data;
  const currentMembers = query.data?.map(
    (employee): TeamMember => ({ userId: employee.id, label: fullName(employee) || employee.initials }),
  );
  if (!currentMembers) return { query, members: [] };
  const currentIds = new Set(currentMembers.map(({ userId }) => userId));
  const formerMembers = summaries?.filter(({ userId }) => !currentIds.has(userId)) ?? [];
  return {
    query,
    members: [
      ...currentMembers,
      ...formerMembers.map(({ userId, employeeName }) => ({ userId, label: employeeName ?? "" })),
    ],
  };
}

/**
 * Returns the selected member, or `ALL_USERS` if they aren't shown on this day: former staff members are only shown on
 * days for which they logged time.
 */
const resolveUserFilter = (members: readonly TeamMember[], selectedId: string) =>
  members.some(({ userId }) => userId === selectedId) ? selectedId : ALL_USERS;

interface StaffMemberFilterProps {
  day: string;
  /** A staff member's id, or `ALL_USERS`. */
  value: string;
  onValueChange: (userId: string) => void;
}

/** Offers the staff members whom `TeamTimesheet` shows for the day. */
export function StaffMemberFilter({ day, value, onValueChange }: StaffMemberFilterProps) {
  const { members } = useTimesheetMembers(day);
  return (
    <div className="w-44">
      <Select
        aria-label="Filter by user"
        options={[
          { value: ALL_USERS, label: "All Users" },
          ...members.map(({ userId, label }) => ({ value: userId, label })),
        ]}
        value={resolveUserFilter(members, value)}
        onValueChange={onValueChange}
      />
    </div>
  );
}

interface TeamTimesheetProps {
  day: string;
  /** A staff member's id, or `ALL_USERS`. */
  userFilter: string;
}

/** The timesheets of all staff members whom the user may see, for one day. */
export function TeamTimesheet({ day, userFilter }: TeamTimesheetProps) {
  const { query, members } = useTimesheetMembers(day);
  const isToday = useTodayInIndia() === day;
  const canSeeStaff = usePermissions().can("team", "view");
  const activeFilter = resolveUserFilter(members, userFilter);
  const shownMembers = members.filter(({ userId }) => activeFilter === ALL_USERS || userId === activeFilter);
  if (shownMembers.length > 0)
    return <TeamMembersGrid members={shownMembers} dayIso={day} isToday={isToday} />;
  const emptyState = <EmptyState icon={Users} title="No team members to show." />;
  return (
    <div className="rounded-card border border-faint bg-card shadow-card">
      {canSeeStaff ? (
        <QueryState query={query} noun="team members">
          {emptyState}
        </QueryState>
      ) : (
        emptyState
      )}
    </div>
  );
}
