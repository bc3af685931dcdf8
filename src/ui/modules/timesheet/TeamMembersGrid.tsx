import { type RefObject, useEffect, useRef, useState } from "react";
import type { AttendanceRecord } from "@/contract/attendance";
import { useAttendanceList } from "@/ui/data/attendance";
import { useTimesheetList } from "@/ui/data/timesheet";
import { Avatar } from "@/ui/kit/Avatar";
import { personInitials } from "@/ui/kit/text";
import { DayColumn } from "./DayColumn";
import { ColumnHeader, TimeTable } from "./TimeTable";

export interface TeamMember {
  userId: string;
  label: string;
}

interface TeamMembersGridProps {
  members: readonly TeamMember[];
  dayIso: string;
  isToday: boolean;
}

const NO_LOGS: readonly never[] = [];

/** The timesheets of several staff members for one day, with a column for each of them. */
export function TeamMembersGrid({ members, dayIso, isToday }: TeamMembersGridProps) {
  // One request for the punches of all staff members.
  const attendance = useAttendanceList({ from: dayIso, to: dayIso }).data;
  return (
    <TimeTable
      columnCount={members.length}
      headers={members.map(({ userId, label }) => (
        <ColumnHeader key={userId}>
          <div className="flex flex-col items-center px-1">
            <Avatar size={32} initials={personInitials(label)} />
            <span className="max-w-full truncate font-semibold text-primary text-small" title={label}>
              {label}
            </span>
          </div>
        </ColumnHeader>
      ))}
      hasNowLine={isToday}
    >
      {members.map(({ userId }) => (
        <TeamMemberColumnData
          key={userId}
          userId={userId}
          dayIso={dayIso}
          attendance={attendance?.find((row) => row.userId === userId && row.date === dayIso)}
        />
      ))}
    </TimeTable>
  );
}

interface TeamMemberColumnDataProps {
  userId: string;
  dayIso: string;
  attendance: AttendanceRecord | undefined;
}

/** Loads the entries when the column becomes visible on the screen, because a firm may have hundreds of members. */
function TeamMemberColumnData({ userId, dayIso, attendance }: TeamMemberColumnDataProps) {
  const column = useRef<HTMLTableCellElement>(null);
  const hasBeenVisible = useHasBeenVisible(column);
  const query = useTimesheetList({ id: hasBeenVisible ? userId : undefined, from: dayIso, to: dayIso });
  return (
    <DayColumn
      ref={column}
      day={dayIso}
      attendance={attendance}
      logs={query.data ?? NO_LOGS}
      note={query.isLoadingError ? "Couldn't load the entries" : undefined}
    />
  );
}

function useHasBeenVisible(element: RefObject<Element | null>): boolean {
  const [hasBeenVisible, setHasBeenVisible] = useState(false);
  useEffect(() => {
    const observer = new IntersectionObserver((entries) => {
      if (!entries.some(({ isIntersecting }) => isIntersecting)) return;
      setHasBeenVisible(true);
      observer.disconnect();
    });
    if (element.current) observer.observe(element.current);
    return () => observer.disconnect();
  }, [element]);
  return hasBeenVisible;
}
