import {
  coercedInteger,
  date,
  type Infer,
  integer,
  listOf,
  month,
  number,
  object,
  text,
  uuid,
} from "./fields";
import { get } from "./operation";

// Amounts are in rupees. Rates and margins are percentages: 12.5 means 12.5%.

export const salesAnalyticsQuerySchema = object({
  /** The year in which the financial year starts. */
  fy: coercedInteger({ min: 2000, max: 2100 }),
  billingOrgId: uuid().optional(),
});

/** Rows are sorted by revenue, highest first. */
const salesRevenueBreakdownRowSchema = object({
  /** Null for revenue that belongs to no record. The label is then a text such as "Unassigned". */
  id: text().nullable(),
  label: text(),
  revenue: number(),
});
export type SalesRevenueBreakdownRow = Infer<typeof salesRevenueBreakdownRowSchema>;

export const salesAnalyticsDashboardSchema = object({
  fy: integer(),
  statCards: object({
    totalBilled: number(),
    totalCollected: number(),
    totalOutstanding: number(),
    /** The number of clients who were billed in the year. */
    activeClients: integer(),
    avgInvoice: number(),
  }),
  monthlyTrend: listOf(
    object({ month: month(), billed: number(), collected: number(), outstanding: number() }),
  ),
  /** `rate` is above 100 if clients also paid for earlier months. */
  collectionRateByMonth: listOf(object({ month: month(), rate: number() })),
  revenueByService: listOf(salesRevenueBreakdownRowSchema),
  revenueByClient: listOf(salesRevenueBreakdownRowSchema),
  revenueByTeamMember: listOf(salesRevenueBreakdownRowSchema),
});
export type SalesAnalyticsDashboard = Infer<typeof salesAnalyticsDashboardSchema>;

export const profitabilityQuerySchema = object({ from: date(), to: date() });

const profitFields = { revenue: number(), cost: number(), profit: number(), marginPercent: number() };
const profitabilityRollupRowSchema = object({ id: text().nullable(), label: text(), ...profitFields });
export type ProfitabilityRollupRow = Infer<typeof profitabilityRollupRowSchema>;
const profitabilityTaskRowSchema = object({
  taskId: uuid().nullable(),
  taskName: text().nullable(),
  clientId: uuid().nullable(),
  clientName: text().nullable(),
  assigneeId: uuid().nullable(),
  assigneeName: text().nullable(),
  ...profitFields,
});
export type ProfitabilityTaskRow = Infer<typeof profitabilityTaskRowSchema>;

export const profitabilityReportOutputSchema = object({
  from: text(),
  to: text(),
  statCards: object({
    totalRevenue: number(),
    totalCost: number(),
    totalProfit: number(),
    marginPercent: number(),
  }),
  byClient: listOf(profitabilityRollupRowSchema),
  byTeamMember: listOf(profitabilityRollupRowSchema),
  /** The tasks that were billed between `from` and `to`. */
  tasks: listOf(profitabilityTaskRowSchema),
});

export const salesAnalyticsOperations = {
  "salesAnalytics.dashboard": get(
    "/v1/sales-analytics/dashboard",
    salesAnalyticsQuerySchema,
    salesAnalyticsDashboardSchema,
  ),
  "salesAnalytics.profitability": get(
    "/v1/sales-analytics/profitability",
    profitabilityQuerySchema,
    profitabilityReportOutputSchema,
  ),
};
