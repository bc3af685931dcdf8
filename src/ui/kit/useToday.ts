import { localDayOf } from "./dates";
import { useTicking } from "./useTicking";

/** The day that it is here, "2027-01-05". What is drawn with it is drawn anew when the next one begins. */
export const useToday = (): string => useTicking(localDayOf);
