import { serverOnly, table } from "./table";

/** Counts something that has a daily limit, such as sent mails. */
export interface DailyAmount {
  /** The firm's id and the name of the counter. */
  id: string;
  day: string;
  amount: number;
}

export const dailyAmountTables = {
  dailyAmounts: table(serverOnly<DailyAmount>(), { noun: null, order: "day", resource: null }),
};
