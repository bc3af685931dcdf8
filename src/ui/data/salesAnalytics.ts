import { useQuery } from "@tanstack/react-query";
import { callApi } from "./engine/callApi";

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
