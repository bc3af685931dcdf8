import { useQuery } from "@tanstack/react-query";
import { callApi } from "./api/callApi";
import { type DateRange, useDateRangeQuery } from "./api/useDateRangeQuery";

export interface SalesFilter {
  /** The year in which the financial year starts. */
  fy: number;
  /** Defaults to all billing organisations. */
  billingOrgId?: string;
}

/** The revenue of a financial year, in total and by client. */
export const useSalesAnalyticsDashboard = (filter: SalesFilter) =>
  useQuery({
    queryKey: ["salesAnalytics", "dashboard", filter],
    queryFn: () => callApi("salesAnalytics.dashboard", filter),
  });

/** Revenue and cost of the work that was billed in a date range. */
export const useProfitabilityReport = (range: DateRange) =>
  useDateRangeQuery(
    ["salesAnalytics", "profitability"],
    (days) => callApi("salesAnalytics.profitability", days),
    range,
  );
