import { Users } from "lucide-react";
import { usePermissions } from "@/ui/data/authStore";
import { useEmployees } from "@/ui/data/team";
import { localTodayIso } from "@/ui/kit/dates";
import { EmptyState } from "@/ui/kit/EmptyState";
import { Select } from "@/ui/kit/fields/Select";
import { useTicking } from "@/ui/kit/useTicking";
import { fullName } from "@/ui/kit/words";
import { QueryState } from "@/ui/records/QueryState";
import { type TeamMember, TeamMembersGrid } from "./TeamMembersGrid";

export const ALL_USERS = "all";

function useMembers() {
  const query = useEmployees();
  const members = query.data?.map(
    (employee): TeamMember => ({ userId: employee.id, label: fullName(employee) || employee.initials }),
  );
  return { query, members: members ?? [] };
}

interface TeamFilterProps {
  /** A member, or all of them. */
  value: string;
  onValueChange: (userId: string) => void;
}

export function TeamFilter(filter: TeamFilterProps) {
  const { members } = useMembers();
  return (
    <div className="w-44">
      <Select
        aria-label="Filter by user"
        options={[
          { value: ALL_USERS, label: "All Users" },
          ...members.map(({ userId, label }) => ({ value: userId, label })),
        ]}
        {...filter}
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
  const { query, members } = useMembers();
  const isToday = useTicking((now) => localTodayIso(new Date(now)) === day);
  const maySeeStaff = usePermissions().can("team", "view");
  const chosen = members.filter(({ userId }) => shown === ALL_USERS || userId === shown);
  if (chosen.length > 0) return <TeamMembersGrid members={chosen} dayIso={day} isToday={isToday} />;
  const nobody = <EmptyState icon={Users} title="No team members to show." />;
  return (
    <div className="rounded-card border border-faint bg-card shadow-card">
      {maySeeStaff ? (
        <QueryState query={query} what="team members">
          {nobody}
        </QueryState>
      ) : (
        nobody
      )}
    </div>
  );
}
