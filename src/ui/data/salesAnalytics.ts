import { useQuery } from "@tanstack/react-query";
import { callApi } from "./engine/callApi";
import { type Range, useRange } from "./engine/useRange";

export interface SalesPart {
  /** The financial year by its first year. */
  fy: number;
  /** None for all of them together. */
  billingOrgId?: string;
}

/** What a year has brought in, and from whom. */
export const useSalesAnalyticsDashboard = (part: SalesPart) =>
  useQuery({
    queryKey: ["salesAnalytics", "dashboard", part],
    queryFn: () => callApi("salesAnalytics.dashboard", part),
  });

/** What the work billed in these days has brought in and cost. */
export const useProfitabilityReport = (range: Range) =>
  useRange(
    ["salesAnalytics", "profitability"],
    (days) => callApi("salesAnalytics.profitability", days),
    range,
  );
