import { Users } from "lucide-react";
import { usePermissions } from "@/ui/data/authStore";
import { useEmployees } from "@/ui/data/team";
import { useTimesheetSummaryByRange } from "@/ui/data/timesheet";
import { EmptyState } from "@/ui/kit/EmptyState";
import { Select } from "@/ui/kit/fields/Select";
import { fullName } from "@/ui/kit/text";
import { QueryState } from "@/ui/records/QueryState";
import { type TeamMember, TeamMembersGrid } from "./TeamMembersGrid";
import { useTimesheetDay } from "./useTimesheetDay";

export const ALL_USERS = "all";

/** The staff, and who logged time on that day and has left the firm since. */
function useMembers(day: string) {
  const query = useEmployees();
  const logged = useTimesheetSummaryByRange({ from: day, to: day }).data;
  const staff = query.data?.map(
    (employee): TeamMember => ({ userId: employee.id, label: fullName(employee) || employee.initials }),
  );
  if (!staff) return { query, members: [] };
  const known = new Set(staff.map(({ userId }) => userId));
  const gone = logged?.filter(({ userId }) => !known.has(userId)) ?? [];
  return {
    query,
    members: [...staff, ...gone.map(({ userId, employeeName }) => ({ userId, label: employeeName ?? "" }))],
  };
}

/** Who has left is there on the days on which he worked. */
const chosenAmong = (members: readonly TeamMember[], chosen: string) =>
  members.some(({ userId }) => userId === chosen) ? chosen : ALL_USERS;

interface TeamFilterProps {
  day: string;
  /** A member, or all of them. */
  value: string;
  onValueChange: (userId: string) => void;
}

export function TeamFilter({ day, value, onValueChange }: TeamFilterProps) {
  const { members } = useMembers(day);
  return (
    <div className="w-44">
      <Select
        aria-label="Filter by user"
        options={[
          { value: ALL_USERS, label: "All Users" },
          ...members.map(({ userId, label }) => ({ value: userId, label })),
        ]}
        value={chosenAmong(members, value)}
        onValueChange={onValueChange}
      />
    </div>
  );
}

interface TeamTimesheetProps {
  day: string;
  /** A member, or all of them. */
  shown: string;
}

/** One day of everybody whom the user may see. */
export function TeamTimesheet({ day, shown }: TeamTimesheetProps) {
  const { query, members } = useMembers(day);
  const isToday = useTimesheetDay() === day;
  const canSeeStaff = usePermissions().can("team", "view");
  const whose = chosenAmong(members, shown);
  const chosen = members.filter(({ userId }) => whose === ALL_USERS || userId === whose);
  if (chosen.length > 0) return <TeamMembersGrid members={chosen} dayIso={day} isToday={isToday} />;
  const nobody = <EmptyState icon={Users} title="No team members to show." />;
  return (
    <div className="rounded-card border border-faint bg-card shadow-card">
      {canSeeStaff ? (
        <QueryState query={query} noun="team members">
          {nobody}
        </QueryState>
      ) : (
        nobody
      )}
    </div>
  );
}
