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

/** The user's own day: the one that his next punch belongs to. */
function useOwnDay() {
  const userId = useAuthStore((store) => store.userId);
  const today = useClockValue(attendanceDay);
  const yesterday = shiftDate(today, -1);
  const query = useAttendanceList({ id: userId, from: yesterday, to: today });
  const own = (date: string) => query.data?.find((row) => row.userId === userId && row.date === date);
  // Yesterday's shift may come to its end while the page just stands there.
  const date = useClockValue((now) => dayOfNextPunch(own(today), own(yesterday), now)?.date ?? today);
  return { query, date, day: own(date) };
}

/** Where the device is, roughly. A punch goes without it when nobody knows. */
const getCurrentCoords = async () => (await window.api.getApproxLocation().catch(() => null)) ?? {};

export function MyAttendance() {
  const { query, date, day } = useOwnDay();
  const [isCorrecting, setIsCorrecting] = useState(false);
  const shift = useOwnShift();
  const hours = shift && ` · ${formatTime12(shift.startTime)} – ${formatTime12(shift.endTime)}`;
  return (
    <section className="px-5 py-5 narrow:px-4 short:py-4">
      <SectionHeader
        title="My attendance"
        subtitle={`${shiftLabel(shift?.name)}${hours ?? ""}`}
        actions={
          <>
            <Button onClick={() => showComingSoonToast("Start break")}>Start break</Button>
            <Button onClick={() => setIsCorrecting(true)}>Regularise…</Button>
            <PunchButton date={date} day={day} isKnown={query.data !== undefined} />
          </>
        }
      />
      <QueryState query={query} noun="your attendance">
        <PunchClock
          day={day}
          expectedSeconds={shift ? shiftDurationSeconds(shift) : FALLBACK_SHIFT_SECONDS}
        />
      </QueryState>
      {isCorrecting && <RequestRegularizationDialog onClose={() => setIsCorrecting(false)} />}
    </section>
  );
}

interface PunchButtonProps {
  date: string;
  day?: AttendanceRosterRow;
  /** Whether the user's days have been read. */
  isKnown: boolean;
}

function PunchButton({ date, day, isKnown }: PunchButtonProps) {
  const isExempt = usePermissions().can("timesheet", "manage");
  const { mutateAsync: clockIn } = useClockIn();
  const { mutateAsync: clockOut } = useClockOut();
  const today = useTodayInIndia();

  async function punchOut() {
    if (!isExempt) {
      // A night shift's time is logged on two days.
      const to = [date, today].sort()[1];
      const rule = await readSetting("timesheet_punch_out_rule");
      const refusal = punchOutError(await timesheetHttpSource.list({ from: date, to }), rule);
      if (refusal) return { ...refusal, tone: "danger" as const };
    }
    await clockOut(await getCurrentCoords());
  }
  const punch = useSavedToggle(
    Boolean(day?.clockIn && !day.clockOut),
    async (isAtWork) => (isAtWork ? void (await clockIn(await getCurrentCoords())) : punchOut()),
    {
      itemKey: date,
      successMessage: (isAtWork, refusal) => refusal ?? (isAtWork ? "Punched in" : "Punched out"),
      errorTitle: "Could not update attendance",
    },
  );

  const isOver = Boolean(day?.clockOut);
  const label = isOver ? "Done for today" : punch.isOn ? "Punch Out" : "Punch In";
  return (
    <Button
      size="lg"
      variant={punch.isOn ? "danger" : "primary"}
      disabled={!isKnown || isOver || punch.isSaving}
      onClick={punch.toggle}
    >
      {punch.isSaving ? "Working…" : label}
    </Button>
  );
}

/** "General Shift". A name that says so already stays as it is. */
const shiftLabel = (name = "Shift") => (/shift/i.test(name) ? name : `${name} Shift`);
