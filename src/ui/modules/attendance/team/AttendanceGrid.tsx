import { type ReactNode, useCallback } from "react";
import type { AttendanceStatus } from "@/contract/constants/attendance";
import type { TeamMember } from "@/contract/team";
import { useMemberDays } from "@/ui/data/attendance";
import { Avatar } from "@/ui/kit/Avatar";
import { Button } from "@/ui/kit/Button";
import { VirtualRows } from "@/ui/kit/tables/VirtualRows";
import { fullName } from "@/ui/kit/text";
import { describe } from "@/ui/records/describe";
import { type StatusByDay, toStatusByDay } from "./statusByDay";

interface GridColumns {
  days: readonly string[];
  renderDayHeader: (day: string) => ReactNode;
  /** `status` is undefined for days without attendance data, such as future ones. */
  renderStatus: (status: AttendanceStatus | undefined) => ReactNode;
  /** Shown beside the staff member's name. */
  renderMemberTotal?: (statusByDay: StatusByDay, days: readonly string[]) => ReactNode;
}

interface AttendanceGridProps extends GridColumns {
  label: string;
  nameHeader: string;
  members: readonly TeamMember[];
  /** The minimum width of a day's column, in pixels. */
  minDayWidth: number;
}

const NAME_WIDTH = 232;

/**
 * A table with one row for each staff member and one column for each day. Define the `render…` functions outside of the
 * component: if they change, all rows are rendered again.
 */
export function AttendanceGrid({
  label,
  nameHeader,
  members,
  minDayWidth,
  days,
  renderDayHeader,
  renderStatus,
  renderMemberTotal,
}: AttendanceGridProps) {
  const renderCells = useCallback(
    (member: TeamMember) => (
      <MemberCells member={member} {...{ days, renderDayHeader, renderStatus, renderMemberTotal }} />
    ),
    [days, renderDayHeader, renderStatus, renderMemberTotal],
  );
  return (
    <section
      aria-label={label}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll the table
      tabIndex={0}
      className="min-h-0 flex-1 overflow-auto border-faint border-t bg-card -outline-offset-2"
    >
      <table
        aria-rowcount={members.length + 1}
        className="w-full table-fixed border-separate border-spacing-0"
        style={{ minWidth: NAME_WIDTH + days.length * minDayWidth }}
      >
        <thead>
          <tr aria-rowindex={1} className="h-11 text-[11.5px] text-subtle leading-4">
            <th
              className="sticky top-0 left-0 z-3 border-faint border-r border-b bg-tint pl-3.5 text-left font-semibold"
              style={{ width: NAME_WIDTH }}
            >
              {nameHeader}
            </th>
            {days.map((day) => (
              <th key={day} className="sticky top-0 z-2 border-faint border-b bg-tint font-semibold">
                {renderDayHeader(day)}
              </th>
            ))}
          </tr>
        </thead>
        <VirtualRows rows={members} headerRowCount={1}>
          {renderCells}
        </VirtualRows>
      </table>
    </section>
  );
}

/** Each row loads its own data, so nothing is loaded for staff members far outside the visible area. */
function MemberCells({
  member,
  days,
  renderDayHeader: _,
  renderStatus,
  renderMemberTotal,
}: GridColumns & { member: TeamMember }) {
  const query = useMemberDays({ id: member.id, from: days[0], to: days[days.length - 1] });
  const statusByDay = toStatusByDay(query.data);
  const name = fullName(member);
  return (
    <>
      <th
        scope="row"
        className="sticky left-0 z-1 h-11 border-faint border-r border-b border-b-faintest bg-card pr-2 pl-3.5 text-left"
      >
        <span className="flex items-center gap-2.5">
          <Avatar initials={member.initials} size={26} />
          <span className="min-w-0 flex-1 truncate font-semibold text-primary">{name}</span>
          {query.data && renderMemberTotal?.(statusByDay, days)}
        </span>
      </th>
      {query.data ? (
        days.map((day) => (
          <td key={day} className="border-faintest border-b bg-card text-center">
            {renderStatus(statusByDay.get(day))}
          </td>
        ))
      ) : (
        <td colSpan={days.length} className="border-faintest border-b bg-card px-3.5 text-faint">
          {query.error && !query.isFetching ? (
            <span role="alert" className="flex items-center gap-3">
              <span className="truncate">Couldn't load the attendance. {describe(query.error)}</span>
              <Button size="sm" onClick={() => query.refetch()}>
                Try again
              </Button>
            </span>
          ) : (
            "Loading…"
          )}
        </td>
      )}
    </>
  );
}
