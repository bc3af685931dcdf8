import type { ServiceRecord } from "@server/store/tables/services";
import type { ServiceDifficulty, ServiceFrequency } from "@/contract/constants/services";
import type { ScheduleOverride } from "@/contract/services";
import { financialYearOf } from "@/rules/calendar/financialYear";
import { daysBetween } from "@/rules/secretarial/common/dates";
import type { DemoFirm } from "./demoFirm";
import { OWNER } from "./staff";

type ServiceRow = [
  name: string,
  frequency: ServiceFrequency,
  /**
   * The days on which the work starts, should be finished and is due. Day 1 is the first day of the month after the
   * period, or of the period's last month with `WITHIN_PERIOD`.
   */
  days: [startDay?: number, targetDueDay?: number, endDay?: number],
  fee: number,
  tatDays: number,
  difficulty: ServiceDifficulty,
  otherFields?: Partial<ServiceRecord>,
];

/** Returns the number of a day in the financial year, which starts on 1 April: `yearDay("04-30")` is 30. */
export const yearDay = (day: string): number => daysBetween("2026-03-31", `2026-${day}`);
/** A return should be finished on the day on which it is due. */
export const dueDayFields = (day: number) => ({ targetDueDay: day, endDay: day });

const WITHIN_PERIOD = { dueTiming: "Within period" } as const;
const INACTIVE = { status: "Inactive" } as const;

const SERVICES_BY_CATEGORY: Record<string, ServiceRow[]> = {
  GST: [
    ["GSTR-1", "Monthly", [1, 11], 1500, 2, "Easy", { description: "Outward supplies, invoice by invoice." }],
    ["GSTR-3B", "Monthly", [12, 20], 2000, 3, "Moderate", { description: "Summary return and payment." }],
    ["GSTR-1 (QRMP)", "Quarterly", [1, 13], 2400, 3, "Easy"],
    ["GSTR-3B (QRMP)", "Quarterly", [14, 22], 3000, 3, "Moderate"],
    ["CMP-08", "Quarterly", [1, 18], 1500, 2, "Easy"],
    ["GSTR-9 Annual Return", "Yearly", [yearDay("10-01"), yearDay("12-31")], 12000, 10, "Hard"],
    ["GST Registration", "-", [], 3500, 7, "Easy"],
    ["GST Refund Application", "-", [], 15000, 30, "Expert"],
  ],
  "TDS/TCS": [
    ["TDS Challan 281", "Monthly", [1, 7], 800, 1, "Easy"],
    ["TDS Return 24Q", "Quarterly", [8, 31], 3000, 5, "Moderate", { description: "Salaries, with Form 16." }],
    ["TDS Return 26Q", "Quarterly", [8, 31], 2500, 4, "Moderate"],
    ["TCS Return 27EQ", "Quarterly", [5, 15], 2500, 4, "Moderate"],
  ],
  "Income Tax": [
    ["Income Tax Return – Individual", "Yearly", [yearDay("05-15"), yearDay("07-31")], 5000, 3, "Easy"],
    ["Income Tax Return – HUF", "Yearly", [yearDay("05-15"), yearDay("07-31")], 6000, 3, "Easy"],
    ["Income Tax Return – Firm", "Yearly", [yearDay("10-01"), yearDay("10-31")], 12000, 5, "Moderate"],
    ["Income Tax Return – Trust", "Yearly", [yearDay("10-01"), yearDay("10-31")], 10000, 5, "Moderate"],
    ["Income Tax Return – Company", "Yearly", [yearDay("10-01"), yearDay("10-31")], 18000, 10, "Hard"],
    ["Tax Residency Certificate", "-", [], 6000, 15, "Moderate"],
  ],
  "Advance Tax": [["Advance Tax Instalment", "Quarterly", [1, 15], 2000, 2, "Moderate", WITHIN_PERIOD]],
  PF: [["PF Return (ECR)", "Monthly", [5, 15], 1200, 2, "Easy"]],
  ESI: [["ESI Contribution", "Monthly", [5, 15], 1000, 2, "Easy"]],
  "Professional Tax": [["Professional Tax Return", "Monthly", [10, 20], 600, 1, "Beginner"]],
  Audit: [
    [
      "Statutory Audit",
      "Yearly",
      [yearDay("04-15"), yearDay("09-30")],
      75000,
      45,
      "Expert",
      { maxBudget: 50000, oopExpenses: 5000 },
    ],
    [
      "Tax Audit (3CD)",
      "Yearly",
      [yearDay("05-01"), yearDay("09-30")],
      35000,
      20,
      "Hard",
      { maxBudget: 25000 },
    ],
    ["Trust Audit (10B)", "Yearly", [yearDay("05-01"), yearDay("09-30")], 20000, 10, "Moderate"],
    ["Internal Audit", "Quarterly", [1, 80, 90], 30000, 15, "Hard", { maxBudget: 18000, oopExpenses: 2500 }],
    ["Stock Audit", "Half Yearly", [1, 20, 25], 18000, 7, "Moderate", { oopExpenses: 3000 }],
  ],
  MCA: [
    ["AOC-4 Financial Statements", "Yearly", [yearDay("10-01"), yearDay("10-30")], 6000, 5, "Moderate"],
    ["MGT-7 Annual Return", "Yearly", [yearDay("11-01"), yearDay("11-29")], 6000, 5, "Moderate"],
    ["Form 11 Annual Return of an LLP", "Yearly", [yearDay("04-01"), yearDay("05-30")], 4000, 3, "Easy"],
    ["Form 8 Accounts of an LLP", "Yearly", [yearDay("10-01"), yearDay("10-30")], 5000, 5, "Moderate"],
    ["DIR-3 KYC", "Yearly", [yearDay("04-01"), yearDay("09-30")], 750, 1, "Beginner"],
    ["Company Incorporation", "-", [], 14000, 15, "Moderate", { oopExpenses: 4500 }],
  ],
  RBI: [["FLA Return", "Yearly", [yearDay("05-01"), yearDay("07-15")], 10000, 7, "Hard"]],
  STPI: [["SOFTEX Filing", "Monthly", [1, 20, 30], 2200, 3, "Moderate"]],
  Notice: [["Reply to Notice", "-", [], 12000, 7, "Expert"]],
  Others: [
    ["Bookkeeping", "Monthly", [1, 8, 10], 9000, 8, "Easy", { sacCode: "998222" }],
    [
      "Payroll Processing",
      "Monthly",
      [20, 27, 28],
      4500,
      3,
      "Moderate",
      { ...WITHIN_PERIOD, sacCode: "998224" },
    ],
    ["Consultation", "-", [], 15000, 10, "Expert"],
    ["Certificates and Registrations", "-", [], 4000, 5, "Moderate"],
    ["VAT Assessment", "-", [], 8000, 20, "Hard", INACTIVE],
  ],
};

/** The TDS challan of March and the returns of the last quarter are due later than those of other periods. */
function getYearEndDueDays(service: string, year: number): ScheduleOverride[] {
  if (service === "TDS Challan 281")
    return [{ periodKey: `${year + 1}-03`, ...dueDayFields(yearDay("04-30")) }];
  if (service === "TCS Return 27EQ") return [{ periodKey: `${year}-Q4`, ...dueDayFields(yearDay("05-15")) }];
  // This return can only start after the challan of March.
  if (service.startsWith("TDS Return"))
    return [{ periodKey: `${year}-Q4`, startDay: yearDay("05-01"), ...dueDayFields(yearDay("05-31")) }];
  return [];
}

export function fillServices({ recordsAs, timestampAt, dayFromToday }: DemoFirm): void {
  const allServices = Object.entries(SERVICES_BY_CATEGORY).flatMap(([category, rows]) =>
    rows.map((row) => [category, row] as const),
  );
  // The demo firm has tasks for periods of these financial years.
  const years = [0, 1, 2].map((yearsAgo) => financialYearOf(dayFromToday(0)) - yearsAgo);
  for (const [index, [category, serviceRow]] of allServices.entries()) {
    const [
      name,
      frequency,
      [startDay, targetDueDay, endDay = targetDueDay],
      fee,
      tatDays,
      difficulty,
      otherFields,
    ] = serviceRow;
    const isRecurring = frequency !== "-";
    recordsAs(index % 4 > 0 ? "Nisha Kulkarni" : OWNER.name, timestampAt(-1100 + index * 15, "12:10")).add(
      "services",
      {
        name,
        category,
        frequency,
        isRecurring,
        startDay,
        targetDueDay,
        endDay,
        fee,
        tatDays,
        tatHours: tatDays === 1 ? "02:00" : undefined,
        difficulty,
        taxRate: "GST 18%",
        taxRatePercent: 18,
        sacCode: category === "Audit" ? "998221" : "998231",
        isDefault: false,
        checklist: [],
        sopCount: 0,
        subTaskCount: 0,
        status: "Active",
        schedule: years.flatMap((year) => getYearEndDueDays(name, year)),
        ...(isRecurring && { dueTiming: "After period ends" }),
        ...otherFields,
      },
    );
  }
}
