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
  /** From the first of the due month: when work starts and by when the law wants it, or the firm before its last day. */
  days: [startDay?: number, targetDueDay?: number, endDay?: number],
  fee: number,
  tatDays: number,
  difficulty: ServiceDifficulty,
  more?: Partial<ServiceRecord>,
];

/** A day of the year that follows a financial one, counted from its first of April. */
export const daysAfterMarch = (day: string): number => daysBetween("2026-03-31", `2026-${day}`);
/** Returns have no other day than the law's. */
export const dueOnDay = (day: number) => ({ targetDueDay: day, endDay: day });

const WITHIN = { dueTiming: "Within period" } as const;
const NO_LONGER_SOLD = { status: "Inactive" } as const;

/** By category. What has no days is agreed with each client. */
const CATALOGUE: Record<string, ServiceRow[]> = {
  GST: [
    ["GSTR-1", "Monthly", [1, 11], 1500, 2, "Easy", { description: "Outward supplies, invoice by invoice." }],
    ["GSTR-3B", "Monthly", [12, 20], 2000, 3, "Moderate", { description: "Summary return and payment." }],
    ["GSTR-1 (QRMP)", "Quarterly", [1, 13], 2400, 3, "Easy"],
    ["GSTR-3B (QRMP)", "Quarterly", [14, 22], 3000, 3, "Moderate"],
    ["CMP-08", "Quarterly", [1, 18], 1500, 2, "Easy"],
    ["GSTR-9 Annual Return", "Yearly", [daysAfterMarch("10-01"), daysAfterMarch("12-31")], 12000, 10, "Hard"],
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
    [
      "Income Tax Return – Individual",
      "Yearly",
      [daysAfterMarch("05-15"), daysAfterMarch("07-31")],
      5000,
      3,
      "Easy",
    ],
    [
      "Income Tax Return – HUF",
      "Yearly",
      [daysAfterMarch("05-15"), daysAfterMarch("07-31")],
      6000,
      3,
      "Easy",
    ],
    [
      "Income Tax Return – Firm",
      "Yearly",
      [daysAfterMarch("10-01"), daysAfterMarch("10-31")],
      12000,
      5,
      "Moderate",
    ],
    [
      "Income Tax Return – Trust",
      "Yearly",
      [daysAfterMarch("10-01"), daysAfterMarch("10-31")],
      10000,
      5,
      "Moderate",
    ],
    [
      "Income Tax Return – Company",
      "Yearly",
      [daysAfterMarch("10-01"), daysAfterMarch("10-31")],
      18000,
      10,
      "Hard",
    ],
    ["Tax Residency Certificate", "-", [], 6000, 15, "Moderate"],
  ],
  "Advance Tax": [["Advance Tax Instalment", "Quarterly", [1, 15], 2000, 2, "Moderate", WITHIN]],
  PF: [["PF Return (ECR)", "Monthly", [5, 15], 1200, 2, "Easy"]],
  ESI: [["ESI Contribution", "Monthly", [5, 15], 1000, 2, "Easy"]],
  "Professional Tax": [["Professional Tax Return", "Monthly", [10, 20], 600, 1, "Beginner"]],
  Audit: [
    [
      "Statutory Audit",
      "Yearly",
      [daysAfterMarch("04-15"), daysAfterMarch("09-30")],
      75000,
      45,
      "Expert",
      { maxBudget: 50000, oopExpenses: 5000 },
    ],
    [
      "Tax Audit (3CD)",
      "Yearly",
      [daysAfterMarch("05-01"), daysAfterMarch("09-30")],
      35000,
      20,
      "Hard",
      { maxBudget: 25000 },
    ],
    [
      "Trust Audit (10B)",
      "Yearly",
      [daysAfterMarch("05-01"), daysAfterMarch("09-30")],
      20000,
      10,
      "Moderate",
    ],
    ["Internal Audit", "Quarterly", [1, 80, 90], 30000, 15, "Hard", { maxBudget: 18000, oopExpenses: 2500 }],
    ["Stock Audit", "Half Yearly", [1, 20, 25], 18000, 7, "Moderate", { oopExpenses: 3000 }],
  ],
  MCA: [
    [
      "AOC-4 Financial Statements",
      "Yearly",
      [daysAfterMarch("10-01"), daysAfterMarch("10-30")],
      6000,
      5,
      "Moderate",
    ],
    [
      "MGT-7 Annual Return",
      "Yearly",
      [daysAfterMarch("11-01"), daysAfterMarch("11-29")],
      6000,
      5,
      "Moderate",
    ],
    [
      "Form 11 Annual Return of an LLP",
      "Yearly",
      [daysAfterMarch("04-01"), daysAfterMarch("05-30")],
      4000,
      3,
      "Easy",
    ],
    [
      "Form 8 Accounts of an LLP",
      "Yearly",
      [daysAfterMarch("10-01"), daysAfterMarch("10-30")],
      5000,
      5,
      "Moderate",
    ],
    ["DIR-3 KYC", "Yearly", [daysAfterMarch("04-01"), daysAfterMarch("09-30")], 750, 1, "Beginner"],
    ["Company Incorporation", "-", [], 14000, 15, "Moderate", { oopExpenses: 4500 }],
  ],
  RBI: [["FLA Return", "Yearly", [daysAfterMarch("05-01"), daysAfterMarch("07-15")], 10000, 7, "Hard"]],
  STPI: [["SOFTEX Filing", "Monthly", [1, 20, 30], 2200, 3, "Moderate"]],
  Notice: [["Reply to Notice", "-", [], 12000, 7, "Expert"]],
  Others: [
    ["Bookkeeping", "Monthly", [1, 8, 10], 9000, 8, "Easy", { sacCode: "998222" }],
    ["Payroll Processing", "Monthly", [20, 27, 28], 4500, 3, "Moderate", { ...WITHIN, sacCode: "998224" }],
    ["Consultation", "-", [], 15000, 10, "Expert"],
    ["Certificates and Registrations", "-", [], 4000, 5, "Moderate"],
    ["VAT Assessment", "-", [], 8000, 20, "Hard", NO_LONGER_SOLD],
  ],
};

/** What a financial year ends with has more time: the challan of March, and the returns of the last quarter. */
function yearEndOverrides(service: string, year: number): ScheduleOverride[] {
  if (service === "TDS Challan 281")
    return [{ periodKey: `${year + 1}-03`, ...dueOnDay(daysAfterMarch("04-30")) }];
  if (service === "TCS Return 27EQ")
    return [{ periodKey: `${year}-Q4`, ...dueOnDay(daysAfterMarch("05-15")) }];
  // Its challans come first.
  if (service.startsWith("TDS Return"))
    return [
      { periodKey: `${year}-Q4`, startDay: daysAfterMarch("05-01"), ...dueOnDay(daysAfterMarch("05-31")) },
    ];
  return [];
}

/** What a practice of this size sells, in the prices of its last round. */
export function fillServices({ recordsAs, timestampAt, dayFromToday }: DemoFirm): void {
  const all = Object.entries(CATALOGUE).flatMap(([category, sold]) =>
    sold.map((one) => [category, one] as const),
  );
  // The financial year that holds today, the one before, and whose end fell into that one.
  const years = [0, 1, 2].map((ago) => financialYearOf(dayFromToday(0)) - ago);
  for (const [index, [category, sold]] of all.entries()) {
    const [name, frequency, [startDay, targetDueDay, endDay = targetDueDay], fee, tatDays, difficulty, more] =
      sold;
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
        schedule: years.flatMap((year) => yearEndOverrides(name, year)),
        ...(isRecurring && { dueTiming: "After period ends" }),
        ...more,
      },
    );
  }
}
