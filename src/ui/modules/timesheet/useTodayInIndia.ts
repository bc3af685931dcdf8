import { toIndianTime } from "@/rules/calendar/indianTime";
import { useClockValue } from "@/ui/kit/useClockValue";

/** Today's date in India, in which timesheets are kept. The computer may be in another time zone. */
export const useTodayInIndia = (): string => useClockValue((now) => toIndianTime(now).day);
