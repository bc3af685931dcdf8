import { useState } from "react";
import type { AttendanceRosterRow } from "@/contract/attendance";
import { shiftDurationSeconds } from "@/contract/shifts";
import { attendanceDay, dayOfNextPunch } from "@/rules/attendance/punches";
import { punchOutError } from "@/rules/attendance/punchOutError";
import { useAttendanceList, useClockIn, useClockOut } from "@/ui/data/attendance";
import { useAuthStore, usePermissions } from "@/ui/data/authStore";
import { readSetting } from "@/ui/data/settings";
import { timesheetHttpSource } from "@/ui/data/timesheet";
import { Button } from "@/ui/kit/Button";
import { formatTime12, shiftDate } from "@/ui/kit/dates";
import { showComingSoonToast } from "@/ui/kit/overlays/toastStore";
import { SectionHeader } from "@/ui/kit/SectionHeader";
import { useClockValue } from "@/ui/kit/useClockValue";
import { RequestRegularizationDialog } from "@/ui/modules/requests/RequestRegularizationDialog";
import { useTodayInIndia } from "@/ui/modules/timesheet/useTodayInIndia";
import { QueryState } from "@/ui/records/QueryState";
import { useSavedToggle } from "@/ui/records/useSavedToggle";
import { PunchClock } from "./PunchClock";
import { useOwnShift } from "./useOwnShift";

const FALLBACK_SHIFT_SECONDS = 8 * 60 * 60;

/**
 * Returns the user's attendance on the day to which their next punch belongs. This is yesterday until a night shift that
 * started then has ended.
 */
function useOwnCurrentAttendance() {
  const userId = useAuthStore((store) => store.userId);
  const today = useClockValue(attendanceDay);
  const yesterday = shiftDate(today, -1);
  const query = useAttendanceList({ id: userId, from: yesterday, to: today });
  const findOwnRow = (date: string) => query.data?.find((row) => row.userId === userId && row.date === date);
  // Calculated every second, because the day can change while the screen is open, at the end of a night shift.
  const date = useClockValue(
    (now) => dayOfNextPunch(findOwnRow(today), findOwnRow(yesterday), now)?.date ?? today,
  );
  return { query, date, attendance: findOwnRow(date) };
}

/** The device's approximate location. If it is unknown, the punch is sent without it. */
const getCurrentCoords = async () => (await window.api.getApproxLocation().catch(() => null)) ?? {};

export function MyAttendance() {
  const { query, date, attendance } = useOwnCurrentAttendance();
  const [isRequestingCorrection, setIsRequestingCorrection] = useState(false);
  const shift = useOwnShift();
  const shiftHours = shift && ` · ${formatTime12(shift.startTime)} – ${formatTime12(shift.endTime)}`;
  return (
    <section className="px-5 py-5 narrow:px-4 short:py-4">
      <SectionHeader
        title="My attendance"
        subtitle={`${shiftLabel(shift?.name)}${shiftHours ?? ""}`}
        actions={
          <>
            <Button onClick={() => showComingSoonToast("Start break")}>Start break</Button>
            <Button onClick={() => setIsRequestingCorrection(true)}>Regularise…</Button>
            <PunchButton date={date} attendance={attendance} isLoaded={query.data !== undefined} />
          </>
        }
      />
      <QueryState query={query} noun="your attendance">
        <PunchClock
          attendance={attendance}
          expectedSeconds={shift ? shiftDurationSeconds(shift) : FALLBACK_SHIFT_SECONDS}
        />
      </QueryState>
      {isRequestingCorrection && (
        <RequestRegularizationDialog onClose={() => setIsRequestingCorrection(false)} />
      )}
    </section>
  );
}

interface PunchButtonProps {
  date: string;
  attendance?: AttendanceRosterRow;
  /** Whether the user's attendance is loaded. */
  isLoaded: boolean;
}

function PunchButton({ date, attendance, isLoaded }: PunchButtonProps) {
  /** Users who manage the timesheets can punch out without having logged their time. */
  const isExemptFromTimesheet = usePermissions().can("timesheet", "manage");
  const { mutateAsync: clockIn } = useClockIn();
  const { mutateAsync: clockOut } = useClockOut();
  const today = useTodayInIndia();

  async function punchOut() {
    if (!isExemptFromTimesheet) {
      // The time of a night shift may be logged on two days.
      const to = [date, today].sort()[1];
      const rule = await readSetting("timesheet_punch_out_rule");
      const error = punchOutError(await timesheetHttpSource.list({ from: date, to }), rule);
      if (error) return { ...error, tone: "danger" as const };
    }
    await clockOut(await getCurrentCoords());
  }
  const punch = useSavedToggle(
    Boolean(attendance?.clockIn && !attendance.clockOut),
    async (isAtWork) => (isAtWork ? void (await clockIn(await getCurrentCoords())) : punchOut()),
    {
      itemKey: date,
      successMessage: (isAtWork, error) => error ?? (isAtWork ? "Punched in" : "Punched out"),
      errorTitle: "Could not update attendance",
    },
  );

  const isDayFinished = Boolean(attendance?.clockOut);
  const label = isDayFinished ? "Done for today" : punch.isOn ? "Punch Out" : "Punch In";
  return (
    <Button
      size="lg"
      variant={punch.isOn ? "danger" : "primary"}
      disabled={!isLoaded || isDayFinished || punch.isSaving}
      onClick={punch.toggle}
    >
      {punch.isSaving ? "Working…" : label}
    </Button>
  );
}

/** Adds "Shift" to the name, such as in "General Shift", unless the name already contains it. */
const shiftLabel = (name = "Shift") => (/shift/i.test(name) ? name : `${name} Shift`);
