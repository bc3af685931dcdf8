import { type ReactNode, useCallback } from "react";
import type { AttendanceStatus } from "@/contract/constants/attendance";
import type { TeamMember } from "@/contract/team";
import { useMemberDays } from "@/ui/data/attendance";
import { Avatar } from "@/ui/kit/Avatar";
import { Button } from "@/ui/kit/Button";
import { VirtualRows } from "@/ui/kit/tables/VirtualRows";
import { fullName } from "@/ui/kit/text";
import { describe } from "@/ui/records/describe";
import { type Statuses, statusesOf } from "./gridTable";

interface GridLook {
  days: readonly string[];
  /** Above each day. */
  head: (day: string) => ReactNode;
  /** Of a day without a record there is no status. */
  cell: (status: AttendanceStatus | undefined) => ReactNode;
  /** Beside the member's name. */
  beside?: (statuses: Statuses, days: readonly string[]) => ReactNode;
}

interface AttendanceGridProps extends GridLook {
  label: string;
  nameHeader: string;
  members: readonly TeamMember[];
  /** In pixels, of a day's column where it is narrowest. */
  dayWidth: number;
}

const NAME_WIDTH = 232;

/** A row a member, a column a day. What it draws with must stay the same functions: rows are drawn anew with them. */
export function AttendanceGrid({
  label,
  nameHeader,
  members,
  dayWidth,
  days,
  head,
  cell,
  beside,
}: AttendanceGridProps) {
  const cells = useCallback(
    (member: TeamMember) => <MemberCells member={member} {...{ days, head, cell, beside }} />,
    [days, head, cell, beside],
  );
  return (
    <section
      aria-label={label}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll it
      tabIndex={0}
      className="min-h-0 flex-1 overflow-auto border-faint border-t bg-card -outline-offset-2"
    >
      <table
        aria-rowcount={members.length + 1}
        className="w-full table-fixed border-separate border-spacing-0"
        style={{ minWidth: NAME_WIDTH + days.length * dayWidth }}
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
                {head(day)}
              </th>
            ))}
          </tr>
        </thead>
        <VirtualRows rows={members} headerRowCount={1}>
          {cells}
        </VirtualRows>
      </table>
    </section>
  );
}

/** They ask for themselves: only who is in sight is asked for, and an answer draws one row. */
function MemberCells({ member, days, head: _, cell, beside }: GridLook & { member: TeamMember }) {
  const query = useMemberDays({ id: member.id, from: days[0], to: days[days.length - 1] });
  const statuses = statusesOf(query.data);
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
          {query.data && beside?.(statuses, days)}
        </span>
      </th>
      {query.data ? (
        days.map((day) => (
          <td key={day} className="border-faintest border-b bg-card text-center">
            {cell(statuses.get(day))}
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
