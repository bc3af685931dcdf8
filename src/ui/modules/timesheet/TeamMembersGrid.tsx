import { type RefObject, useEffect, useRef, useState } from "react";
import type { AttendanceRecord } from "@/contract/attendance";
import { useAttendanceList } from "@/ui/data/attendance";
import { useTimesheetList } from "@/ui/data/timesheet";
import { Avatar } from "@/ui/kit/Avatar";
import { personInitials } from "@/ui/kit/text";
import { DayColumn } from "./DayColumn";
import { ColumnHead, TimeTable } from "./TimeTable";

export interface TeamMember {
  userId: string;
  label: string;
}

interface TeamMembersGridProps {
  members: readonly TeamMember[];
  dayIso: string;
  isToday: boolean;
}

const NOTHING: readonly never[] = [];

/** One day of several people, side by side. */
export function TeamMembersGrid({ members, dayIso, isToday }: TeamMembersGridProps) {
  // Everybody's punches in one go.
  const attendance = useAttendanceList({ from: dayIso, to: dayIso }).data;
  return (
    <TimeTable
      columns={members.length}
      heads={members.map(({ userId, label }) => (
        <ColumnHead key={userId}>
          <div className="flex flex-col items-center px-1">
            <Avatar size={32} initials={personInitials(label)} />
            <span className="max-w-full truncate font-semibold text-primary text-small" title={label}>
              {label}
            </span>
          </div>
        </ColumnHead>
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

/** Only who is in sight is asked for: a firm may have hundreds. */
function TeamMemberColumnData({ userId, dayIso, attendance }: TeamMemberColumnDataProps) {
  const column = useRef<HTMLTableCellElement>(null);
  const isInSight = useWasInSight(column);
  const query = useTimesheetList({ id: isInSight ? userId : undefined, from: dayIso, to: dayIso });
  return (
    <DayColumn
      ref={column}
      day={dayIso}
      attendance={attendance}
      logs={query.data ?? NOTHING}
      note={query.isLoadingError ? "Couldn't load the entries" : undefined}
    />
  );
}

function useWasInSight(element: RefObject<Element | null>): boolean {
  const [wasInSight, setWasInSight] = useState(false);
  useEffect(() => {
    const observer = new IntersectionObserver((entries) => {
      if (!entries.some(({ isIntersecting }) => isIntersecting)) return;
      setWasInSight(true);
      observer.disconnect();
    });
    if (element.current) observer.observe(element.current);
    return () => observer.disconnect();
  }, [element]);
  return wasInSight;
}
