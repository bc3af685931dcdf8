import { toIndianTime } from "@/rules/calendar/indianTime";
import { useClockValue } from "@/ui/kit/useClockValue";

/** Today's date in India, which timesheets use even if the computer is in another time zone. */
export const useTodayInIndia = (): string => useClockValue((now) => toIndianTime(now).day);
