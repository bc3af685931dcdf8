import {
  coercedInteger,
  date,
  integer,
  listOf,
  month,
  number,
  object,
  type Read,
  text,
  uuid,
} from "./fields";
import { get } from "./operation";

// Amounts are rupees. Rates and margins are per cent: 12.5 is 12.5 %.

export const salesAnalyticsQuerySchema = object({
  /** The financial year by its first year. */
  fy: coercedInteger({ min: 2000, max: 2100 }),
  billingOrgId: uuid().optional(),
});

/** The highest revenue comes first. */
const salesRevenueBreakdownRowSchema = object({
  /** Null where the row stands for no single record; its label is then like no other. */
  id: text().nullable(),
  label: text(),
  revenue: number(),
});
export type SalesRevenueBreakdownRow = Read<typeof salesRevenueBreakdownRowSchema>;

export const salesAnalyticsDashboardSchema = object({
  fy: integer(),
  statCards: object({
    totalBilled: number(),
    totalCollected: number(),
    totalOutstanding: number(),
    /** Clients billed in the year. */
    activeClients: integer(),
    avgInvoice: number(),
  }),
  monthlyTrend: listOf(
    object({ month: month(), billed: number(), collected: number(), outstanding: number() }),
  ),
  /** Above 100 when a month also collected for earlier ones. */
  collectionRateByMonth: listOf(object({ month: month(), rate: number() })),
  revenueByService: listOf(salesRevenueBreakdownRowSchema),
  revenueByClient: listOf(salesRevenueBreakdownRowSchema),
  revenueByTeamMember: listOf(salesRevenueBreakdownRowSchema),
});
export type SalesAnalyticsDashboard = Read<typeof salesAnalyticsDashboardSchema>;

export const profitabilityQuerySchema = object({ from: date(), to: date() });

const profitFields = { revenue: number(), cost: number(), profit: number(), marginPercent: number() };
const profitabilityRollupRowSchema = object({ id: text().nullable(), label: text(), ...profitFields });
export type ProfitabilityRollupRow = Read<typeof profitabilityRollupRowSchema>;
const profitabilityTaskRowSchema = object({
  taskId: uuid().nullable(),
  taskName: text().nullable(),
  clientId: uuid().nullable(),
  clientName: text().nullable(),
  assigneeId: uuid().nullable(),
  assigneeName: text().nullable(),
  ...profitFields,
});
export type ProfitabilityTaskRow = Read<typeof profitabilityTaskRowSchema>;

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
  /** The tasks billed in the range. */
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
