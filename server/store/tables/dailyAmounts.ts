import { own, table } from "./table";

/** How much was done on one day of something that has a limit for each. */
export interface DailyAmount {
  /** The firm's id, and what is counted. */
  id: string;
  day: string;
  amount: number;
}

export const dailyAmountTables = {
  dailyAmounts: table(own<DailyAmount>(), { noun: null, order: "day", resource: null }),
};
