import type { SecretarialRegister } from "@/contract/constants/secretarialRecords";
import { addDays, fyFromDate, fyLabel } from "@/rules/secretarial/common/dates";
import { type Business, formatAddress, samplePersonIds } from "./businesses";
import { toWorkingDay } from "./holidays";
import { LATE_TASKS } from "./lateTasks";
import { familyShareEntries } from "./shareCapital";

/** What stands in a company's registers: each entry with its register, in the order in which they were recorded. */
export type DemoEntry = readonly [SecretarialRegister, Readonly<Record<string, string>>];

const MGT_7 = "MGT-7 Annual Return";

/** On which day of each year the companies' accounts are signed and filed, by the work that this takes. */
const YEARLY_FILING_DAYS: Record<string, Record<string, string>> = {
  "Aarohan Textiles Private Limited": {
    "Statutory Audit": "08-28",
    "AOC-4 Financial Statements": "10-20",
    [MGT_7]: "11-18",
  },
  "Kaveri Cloudworks Private Limited": {
    "Statutory Audit": "05-28",
    "AOC-4 Financial Statements": "10-20",
    [MGT_7]: "11-18",
  },
};
const AGM = "09-27";
const ADT_1 = "10-06";
/** Whoever has borrowed tells the registrar each June, since 2019. */
const BORROWER = "Aarohan Textiles Private Limited";
/** The general meeting appoints the auditor for five years, and since the law of 2014 the registrar hears of it. */
const appointsAuditor = (year: number, first: number): boolean =>
  year >= 2014 && (year - Math.max(first, 2014)) % 5 === 0;
/** 30 and 60 days after the general meeting. */
const FILING_DUE_DAYS: Record<string, string> = {
  "AOC-4 Financial Statements": "10-27",
  [MGT_7]: "11-26",
};
/** Until when a company has to file, for those whose registers tell. */
export const dueDayInRegister = (company: string, service: string): string | undefined =>
  YEARLY_FILING_DAYS[company] && FILING_DUE_DAYS[service];

/** When a company's yearly work was done, for those whose registers tell. */
export function filingDateInRegister(
  company: string,
  service: string,
  year: string | number,
): string | undefined {
  const day = YEARLY_FILING_DAYS[company]?.[service];
  return day && toWorkingDay(`${year}-${day}`);
}

/** The meetings and filings of all years since a company was incorporated. `boardMeets` are days of the year. */
export function yearlyEntries(
  { name, incorporationDate = "" }: Business,
  today: string,
  boardMeets: readonly string[],
): DemoEntry[] {
  const since = Number(incorporationDate.slice(0, 4));
  const years = Array.from({ length: Number(today.slice(0, 4)) - since + 1 }, (_, index) => since + index);
  const first = addDays(incorporationDate, 11);
  const boardDays = years
    .flatMap((year) => boardMeets.map((day) => `${year}-${day}`))
    .filter((date) => date > addDays(first, 60));
  const numbers = new Map<string, number>();
  const meeting = (
    type: string,
    code: string,
    date: string,
    fy: string,
    notice: number,
    business: string,
  ): DemoEntry => {
    // Those of the board begin anew each year.
    const series = code === "BM" ? fy : code;
    numbers.set(series, (numbers.get(series) ?? 0) + 1);
    const minutesDate = addDays(date, 12);
    return [
      "meetings",
      {
        type,
        date,
        fy,
        serial: `${code} ${numbers.get(series)}/${fy}`,
        noticeDate: addDays(date, -notice),
        business,
        ...(minutesDate <= today && { minutesDate }),
      },
    ];
  };
  const board = [first, ...boardDays]
    .filter((date) => date <= today)
    .map((date) =>
      meeting(
        "Board Meeting",
        "BM",
        date,
        fyFromDate(date),
        10,
        "Accounts, bank facilities and compliance reviewed",
      ),
    );

  const ended = years.filter((year) => year > since && `${year}-${AGM}` <= today);
  const general = ended.map((year) =>
    meeting(
      "AGM",
      "AGM",
      `${year}-${AGM}`,
      fyLabel(`${year}-03-31`),
      25,
      `Financial statements adopted${appointsAuditor(year, since + 1) ? ", auditor appointed for five years" : ""}`,
    ),
  );
  const lateYear =
    LATE_TASKS[name]?.service === MGT_7 &&
    ended.findLast((year) => `${year}-${FILING_DUE_DAYS[MGT_7]}` < today);
  const filings = ended.flatMap((year): DemoEntry[] => {
    const fy = fyLabel(`${year}-03-31`);
    const [auditDate = "", aoc4Date = "", mgt7Date = ""] = Object.keys(YEARLY_FILING_DAYS[name]).map(
      (service) => filingDateInRegister(name, service, year),
    );
    const boardDate = `${year}-${YEARLY_FILING_DAYS[name]["Statutory Audit"]}`;
    return [
      ["fs", { fy, boardDate, auditDate }],
      [
        "annual",
        {
          fy,
          agmDate: `${year}-${AGM}`,
          ...(name === BORROWER && year >= 2019
            ? { dpt3Req: "Yes", dpt3Date: `${year}-06-24` }
            : { dpt3Req: "No" }),
          ...(aoc4Date < today && { aoc4Date }),
          mgt7Form: "MGT-7A",
          ...(mgt7Date < today && year !== lateYear && { mgt7Date }),
          ...(appointsAuditor(year, since + 1)
            ? { adt1Req: "Yes", ...(`${year}-${ADT_1}` < today && { adt1Date: `${year}-${ADT_1}` }) }
            : { adt1Req: "No" }),
        },
      ],
    ];
  });
  return [...board, ...general, ...filings];
}

/** A family business that grew: more capital, more people, a larger loan. `day` counts from today. */
export function familyBusinessEntries(company: Business, day: (days: number) => string): DemoEntry[] {
  const { incorporationDate: incDate = "" } = company;
  const office = (date: string, event: string, address: string): DemoEntry => [
    "ro",
    {
      event,
      date,
      address,
      ...(event === "Shifting" && { scope: "Within same city / local limits", inc22: addDays(date, 14) }),
    },
  ];
  const home = "11, Ghod Dod Road, Surat, Gujarat 395007";
  const person = (
    name: string,
    salutation: string,
    cat1: string,
    cat2: string,
    designation = "Director",
  ) => ({
    name,
    salutation,
    din: samplePersonIds(name).din,
    ...(cat1 === "Promoter" && { address: home }),
    designation,
    cat1,
    cat2,
  });
  const vikram = person("Vikram Desai", "Mr.", "Promoter", "Executive", "Managing Director");
  const nandini = person("Nandini Desai", "Mrs.", "Promoter", "Non-executive");
  const harshad = person("Harshad Jariwala", "Mr.", "Professional", "Non-executive");
  const ketan = person("Ketan Jariwala", "Mr.", "Professional", "Executive", "Additional Director");
  const isha = person("Isha Desai", "Ms.", "Promoter", "Non-executive", "Additional Director");
  const director = (date: string, event: string, person: Record<string, string>): DemoEntry => [
    "directors",
    {
      date,
      event,
      ...person,
      dir12Req: date === incDate ? "No" : "Yes",
      ...(date > incDate && date < day(-60) && { dir12: addDays(date, 18) }),
      ...(event === "Resignation" && { dir11: "Yes", dir11Date: addDays(date, 9) }),
    },
  ];
  const owner = (date: string, particulars: string, sboName: string): DemoEntry => [
    "sbo",
    { particulars, date, sboName, ben1Date: date, ben2: addDays(date, 21) },
  ];
  const charge = (
    event: string,
    date: string,
    chargeId: string,
    holder: string,
    amount?: string,
  ): DemoEntry => {
    const form = event === "Satisfaction" ? "chg4" : "chg1";
    const secured = amount && { chargeKind: "Normal charge (CHG-1)", nature: "Hypothecation", amount };
    const filed = date < day(-30) && { [form]: addDays(date, 24) };
    const assets = "Stock, book debts and the looms at Pandesara";
    return ["charges", { event, date, chargeId, holder, ...(secured && { ...secured, assets }), ...filed }];
  };
  const filing = (date: string, particulars: string, form: string): DemoEntry => [
    "other",
    { date, particulars, form, filedDate: addDays(date, 16) },
  ];

  return [
    ...familyShareEntries(day),
    ["aoa", { event: "Incorporation", date: incDate }],
    [
      "aoa",
      {
        event: "Amendment",
        date: "2021-05-28",
        resDate: "2021-05-28",
        reason: "New investors get a say in who buys shares",
        mgt14: "2021-06-15",
      },
    ],
    office(incDate, "Incorporation", "4, Ring Road Textile Market, Surat, Gujarat 395002"),
    office("2016-04-04", "Shifting", formatAddress(company)),
    director(incDate, "At the time of incorporation", vikram),
    director(incDate, "At the time of incorporation", nandini),
    director("2017-06-12", "Appointment", harshad),
    director("2021-09-30", "Resignation", harshad),
    director("2023-08-18", "Appointment", ketan),
    director(`2023-${AGM}`, "Regularisation of additional director", {
      ...ketan,
      designation: "Director",
    }),
    director(day(-46), "Appointment", isha),
    owner("2019-07-08", "Creation of ownership", vikram.name),
    owner("2021-09-10", "Change in ownership", vikram.name),
    charge("Creation", "2013-03-11", "10415583", "Tapti Co-operative Bank", "6000000"),
    charge("Satisfaction", "2018-10-09", "10415583", "Tapti Co-operative Bank"),
    charge("Creation", "2018-10-22", "100214406", "Deccan Union Bank", "30000000"),
    charge("Modification", day(-22), "100214406", "Deccan Union Bank", "47500000"),
    filing("2022-10-14", "Half-yearly return of dues to small suppliers", "MSME-1"),
    filing("2023-04-12", "Half-yearly return of dues to small suppliers", "MSME-1"),
    filing("2024-07-02", "KYC of all directors", "DIR-3 KYC"),
  ];
}
