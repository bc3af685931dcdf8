import { inIndia } from "@/rules/calendar/indianTime";
import { useTicking } from "@/ui/kit/useTicking";

/** The day on which time is logged now. It is India's, wherever the machine stands. */
export const useTimesheetDay = (): string => useTicking((now) => inIndia(now).day);
