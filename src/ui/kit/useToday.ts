import { toLocalDay } from "./dates";
import { useClockValue } from "./useClockValue";

/** The current date in the local time zone: "2027-01-05". The component is rendered again at midnight. */
export const useToday = (): string => useClockValue(toLocalDay);
