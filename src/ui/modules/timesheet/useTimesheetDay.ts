import { toIndianTime } from "@/rules/calendar/indianTime";
import { useClockValue } from "@/ui/kit/useClockValue";

/** The day on which time is logged now. It is India's, wherever the machine stands. */
export const useTimesheetDay = (): string => useClockValue((now) => toIndianTime(now).day);
