import type { ServiceRecord } from "@server/store/tables/services";
import type { ServiceDifficulty, ServiceFrequency } from "@/contract/choices/services";
import { generateSchedule } from "@/rules/services/schedule";
import type { Demo } from "./demoFirm";
import { OWNER } from "./staff";

type Sold = [
  name: string,
  frequency: ServiceFrequency,
  /** Of the due month: when work starts, should be done and must be filed. */
  days: [startDay?: number, targetDueDay?: number, endDay?: number],
  fee: number,
  tatDays: number,
  difficulty: ServiceDifficulty,
  more?: Partial<ServiceRecord>,
];

const WITHIN = { dueTiming: "Within period" } as const;
const NO_LONGER_SOLD = { status: "Inactive" } as const;

/** By category. What has no days is agreed with each client. */
const CATALOGUE: Record<string, Sold[]> = {
  GST: [
    [
      "GSTR-1",
      "Monthly",
      [1, 8, 11],
      1500,
      2,
      "Easy",
      { description: "Outward supplies, invoice by invoice." },
    ],
    ["GSTR-3B", "Monthly", [12, 17, 20], 2000, 3, "Moderate", { description: "Summary return and payment." }],
    ["GSTR-1 (QRMP)", "Quarterly", [1, 10, 13], 1800, 3, "Easy"],
    ["CMP-08", "Quarterly", [1, 14, 18], 1500, 2, "Easy"],
    ["GSTR-9 Annual Return", "Yearly", [], 12000, 10, "Hard"],
    ["GST Registration", "-", [], 3500, 7, "Easy"],
    ["GST Refund Application", "-", [], 15000, 30, "Expert"],
  ],
  "TDS/TCS": [
    ["TDS Challan 281", "Monthly", [1, 5, 7], 800, 1, "Easy"],
    [
      "TDS Return 24Q",
      "Quarterly",
      [8, 25, 31],
      3000,
      5,
      "Moderate",
      { description: "Salaries, with Form 16." },
    ],
    ["TDS Return 26Q", "Quarterly", [8, 25, 31], 2500, 4, "Moderate"],
    ["TCS Return 27EQ", "Quarterly", [5, 12, 15], 2500, 4, "Moderate"],
  ],
  "Income Tax": [
    ["Income Tax Return – Individual", "Yearly", [], 2500, 3, "Easy"],
    ["Income Tax Return – Company", "Yearly", [], 15000, 10, "Hard"],
    ["Tax Residency Certificate", "-", [], 6000, 15, "Moderate"],
  ],
  "Advance Tax": [["Advance Tax Instalment", "Quarterly", [1, 10, 15], 2000, 2, "Moderate", WITHIN]],
  PF: [["PF Return (ECR)", "Monthly", [5, 12, 15], 1200, 2, "Easy"]],
  ESI: [["ESI Contribution", "Monthly", [5, 12, 15], 1000, 2, "Easy"]],
  "Professional Tax": [["Professional Tax Return", "Monthly", [10, 18, 20], 600, 1, "Beginner"]],
  Audit: [
    ["Statutory Audit", "Yearly", [], 60000, 45, "Expert", { maxBudget: 45000, oopExpenses: 5000 }],
    ["Tax Audit (3CD)", "Yearly", [], 35000, 20, "Hard", { maxBudget: 25000 }],
    ["Internal Audit", "Quarterly", [1, 25, 30], 25000, 15, "Hard", { maxBudget: 18000, oopExpenses: 2500 }],
    ["Stock Audit", "Half Yearly", [1, 20, 25], 18000, 7, "Moderate", { oopExpenses: 3000 }],
  ],
  MCA: [
    ["AOC-4 Financial Statements", "Yearly", [], 5000, 5, "Moderate"],
    ["MGT-7 Annual Return", "Yearly", [], 5000, 5, "Moderate"],
    ["DIR-3 KYC", "Yearly", [], 750, 1, "Beginner"],
    ["Company Incorporation", "-", [], 14000, 15, "Moderate", { oopExpenses: 4500 }],
  ],
  RBI: [["FLA Return", "Yearly", [], 10000, 7, "Hard"]],
  STPI: [["SOFTEX Filing", "Monthly", [1, 20, 30], 2200, 3, "Moderate"]],
  Notice: [["Reply to Notice", "-", [], 7500, 7, "Expert"]],
  Others: [
    ["Bookkeeping", "Monthly", [1, 8, 10], 9000, 8, "Easy"],
    ["Payroll Processing", "Monthly", [25, 28, 30], 4500, 3, "Moderate", WITHIN],
    ["VAT Assessment", "-", [], 8000, 20, "Hard", NO_LONGER_SOLD],
  ],
};

/** What a practice of this size sells, in the prices of its last round. */
export function fillServices({ as, at, day }: Demo): void {
  const all = Object.entries(CATALOGUE).flatMap(([category, sold]) =>
    sold.map((one) => [category, one] as const),
  );
  for (const [index, [category, sold]] of all.entries()) {
    const [name, frequency, [startDay, targetDueDay, endDay], fee, tatDays, difficulty, more] = sold;
    const isRecurring = frequency !== "-";
    as(index % 4 > 0 ? "Nisha Kulkarni" : OWNER.name, at(-900 + index * 21, "12:10")).add("services", {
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
      // The last TDS of a financial year has until the end of April.
      schedule:
        category === "TDS/TCS"
          ? [{ periodKey: generateSchedule({ frequency }, day(0)).at(-1)!.key, targetDueDay: 25, endDay: 30 }]
          : [],
      ...(isRecurring && { dueTiming: "After period ends" }),
      ...more,
    });
  }
}
