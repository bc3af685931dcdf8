import { defineHandlers } from "@server/api/defineHandlers";
import { canSignIn } from "@server/api/rights";
import {
  buildAttendanceRows,
  describeAttendanceDay,
  employeeNameAndInitials,
  findAttendanceDay,
  getVisibleMemberOrThrow,
  listVisibleMembers,
  newAttendanceDay,
  punchInFields,
} from "@server/business/attendanceDays";
import { punchLocation } from "@server/business/punchLocation";
import { refuseSelfApproval } from "@server/business/requests";
import { listStaffWithDeleted } from "@server/business/staff";
import { checkDates, dayAfter } from "@server/store/clock";
import { Refusal } from "@server/store/refusal";
import { getSetting } from "@server/store/settings";
import type { AttendanceDay } from "@server/store/tables/attendance";
import type { attendanceOperations } from "@/contract/attendance";
import { dayOfNextPunch } from "@/rules/attendance/punches";

const HOUR_MS = 60 * 60 * 1000;

const workedHours = ({ clockIn, clockOut }: Pick<AttendanceDay, "clockIn" | "clockOut">) =>
  clockIn && clockOut ? (Date.parse(clockOut) - Date.parse(clockIn)) / HOUR_MS : 0;

export const attendance = defineHandlers<typeof attendanceOperations>({
  "attendance.clockIn": {
    right: "anyStaff",
    run: ({ firm, caller, clock }, location) => {
      const date = clock.attendanceDay();
      const before = findAttendanceDay(firm, caller.id, date);
      if (before?.clockIn || before?.clockOut) {
        throw new Refusal("conflict", "You have already punched in today.");
      }
      const punch = {
        ...punchInFields(firm, caller, clock.now()),
        clockInGeo: punchLocation(location, getSetting(firm, "office_location")),
      };
      const logDetails = { happened: "clockedIn", summary: "punched in" };
      const day = before
        ? firm.edit("attendance", before.id, punch, logDetails)
        : firm.add("attendance", { ...newAttendanceDay(caller.id, date, "self"), ...punch }, logDetails);
      return describeAttendanceDay(firm, caller, day);
    },
  },
  "attendance.clockOut": {
    right: "anyStaff",
    run: ({ firm, caller, clock }, location) => {
      const today = clock.attendanceDay();
      const yesterday = findAttendanceDay(firm, caller.id, dayAfter(today, -1));
      const day = dayOfNextPunch(
        findAttendanceDay(firm, caller.id, today),
        yesterday,
        Date.parse(clock.now()),
      );
      if (!day?.clockIn) throw new Refusal("conflict", "You haven't punched in yet.");
      if (day.clockOut) throw new Refusal("conflict", "You have already punched out today.");
      const punch = {
        clockOut: clock.now(),
        clockOutGeo: punchLocation(location, getSetting(firm, "office_location")),
      };
      const logDetails = { happened: "clockedOut", summary: "punched out" };
      return describeAttendanceDay(firm, caller, firm.edit("attendance", day.id, punch, logDetails));
    },
  },
  "attendance.override": {
    right: "attendanceLeave:approve",
    run: ({ firm, caller, clock, staffInScope }, { id, date, ...newValues }) => {
      refuseSelfApproval(firm, caller.id, id);
      const member = getVisibleMemberOrThrow(firm, id);
      const coveredStaff = staffInScope();
      if (coveredStaff !== "all" && !coveredStaff.has(id)) {
        throw new Refusal(
          "forbidden",
          `You can see the attendance of ${member.displayName}, but not change it.`,
        );
      }
      if (date > clock.attendanceDay())
        throw new Refusal("validation_failed", "This day is in the future. Choose an earlier day.");
      const before = findAttendanceDay(firm, id, date);
      const day = { ...newAttendanceDay(id, date, "admin_override"), ...before, ...newValues };
      if (day.clockIn && day.clockOut && Date.parse(day.clockOut) <= Date.parse(day.clockIn)) {
        throw new Refusal("validation_failed", "The punch-out must come after the punch-in.");
      }
      const logDetails = {
        happened: "overridden",
        summary: `set the attendance of ${member.displayName} on ${date}`,
      };
      const hasNewClockIn = newValues.clockIn !== undefined && newValues.clockIn !== before?.clockIn;
      const changes = {
        ...newValues,
        ...(hasNewClockIn && punchInFields(firm, member, newValues.clockIn!)),
        source: "admin_override" as const,
      };
      const stored = before
        ? firm.edit("attendance", before.id, changes, logDetails)
        : firm.add("attendance", { ...day, ...changes }, logDetails);
      return describeAttendanceDay(firm, member, stored);
    },
  },
  "attendance.list": {
    right: "anyStaff",
    run: ({ firm, clock }, { id, from, to }) => ({
      items: buildAttendanceRows(firm, listVisibleMembers(firm, id), {
        from,
        to,
        today: clock.attendanceDay(),
      }),
    }),
  },
  "attendance.summary": {
    right: "anyStaff",
    run: (request, { id, month }) => {
      const { firm, clock } = request;
      checkDates({ month: `${month}-01` });
      const member = getVisibleMemberOrThrow(firm, id ?? request.caller.id);
      const days = { from: `${month}-01`, to: `${month}-31`, today: clock.attendanceDay() };
      const countByStatus = {
        present: 0,
        late: 0,
        absent: 0,
        half_day: 0,
        on_leave: 0,
        holiday: 0,
        weekend: 0,
      };
      for (const { status } of buildAttendanceRows(firm, [member], days)) countByStatus[status] += 1;
      const { half_day: halfDay, on_leave: onLeave, ...others } = countByStatus;
      return { ...others, halfDay, onLeave };
    },
  },
  "attendance.summaryByRange": {
    right: "anyStaff",
    run: ({ firm, clock }, { from, to }) => {
      const members = listStaffWithDeleted(firm, firm.staffWithVisibleRecords("attendance"));
      const days = buildAttendanceRows(firm, members, { from, to, today: clock.attendanceDay() });
      const totalsByMember = new Map<string, { daysPresent: number; hours: number }>();
      for (const day of days) {
        if (day.id === null) continue;
        const { daysPresent, hours } = totalsByMember.get(day.userId) ?? { daysPresent: 0, hours: 0 };
        const isPresent = day.status === "present" || day.status === "late";
        totalsByMember.set(day.userId, {
          daysPresent: daysPresent + Number(isPresent),
          hours: hours + workedHours(day),
        });
      }
      const items = members.flatMap((member) => {
        const totals = totalsByMember.get(member.id);
        if (!totals && !canSignIn(member)) return [];
        const { daysPresent = 0, hours = 0 } = totals ?? {};
        const totalHours = Math.round(hours * 100) / 100;
        return [{ userId: member.id, ...employeeNameAndInitials(member), daysPresent, totalHours }];
      });
      return { items };
    },
  },
});
