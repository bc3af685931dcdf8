import type { SecretarialRegister } from "@/contract/constants/secretarialRecords";
import { addDays, fyFromDate, fyLabel } from "@/rules/secretarial/common/dates";
import { type Business, formatAddress, samplePersonIds } from "./businesses";
import { toWorkingDay } from "./holidays";
import { LATE_TASKS } from "./lateTasks";
import { createAarohanShareEntries } from "./shareCapital";

/** A statutory register, and the fields of an entry in it. */
export type DemoRegisterEntry = readonly [SecretarialRegister, Readonly<Record<string, string>>];

const MGT_7 = "MGT-7 Annual Return";

/**
 * For companies with statutory registers: the days of the year on which these services are completed. The register
 * entries and the tasks contain the same dates.
 */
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
const AGM_DAY = "09-27";
const ADT_1_FILING_DAY = "10-06";
/** Since 2019, companies with loans have to file form DPT-3 each June. */
const BORROWER = "Aarohan Textiles Private Limited";
/**
 * The annual general meeting (AGM) appoints the auditor for five years. Since 2014, this must be filed with form ADT-1.
 */
const appointsAuditor = (year: number, firstAgmYear: number): boolean =>
  year >= 2014 && (year - Math.max(firstAgmYear, 2014)) % 5 === 0;
/** These forms are due 30 and 60 days after the AGM. */
const FILING_DUE_DAYS: Record<string, string> = {
  "AOC-4 Financial Statements": "10-27",
  [MGT_7]: "11-26",
};
/** Returns the day of the year on which a form is due, such as "10-27". Undefined for companies without registers. */
export const annualFormDueDay = (company: string, service: string): string | undefined =>
  YEARLY_FILING_DAYS[company] && FILING_DUE_DAYS[service];

/**
 * Returns the date on which a yearly service is completed in a year, as in the company's registers. Undefined for companies
 * without registers.
 */
export function yearlyFilingDate(
  company: string,
  service: string,
  year: string | number,
): string | undefined {
  const day = YEARLY_FILING_DAYS[company]?.[service];
  return day && toWorkingDay(`${year}-${day}`);
}

/**
 * Returns the meetings and yearly filings since a company was incorporated. `boardMeetingDays` contains days of the
 * year, such as "05-28".
 */
export function createMeetingAndFilingEntries(
  { name, incorporationDate = "" }: Business,
  today: string,
  boardMeetingDays: readonly string[],
): DemoRegisterEntry[] {
  const incorporationYear = Number(incorporationDate.slice(0, 4));
  const years = Array.from(
    { length: Number(today.slice(0, 4)) - incorporationYear + 1 },
    (_, index) => incorporationYear + index,
  );
  const firstBoardMeeting = addDays(incorporationDate, 11);
  const boardMeetingDates = years
    .flatMap((year) => boardMeetingDays.map((day) => `${year}-${day}`))
    .filter((date) => date > addDays(firstBoardMeeting, 60));
  const meetingCounts = new Map<string, number>();
  const meetingEntry = (
    type: string,
    code: string,
    date: string,
    fy: string,
    noticeDays: number,
    business: string,
  ): DemoRegisterEntry => {
    // Board meetings are numbered for each financial year.
    const series = code === "BM" ? fy : code;
    meetingCounts.set(series, (meetingCounts.get(series) ?? 0) + 1);
    const minutesDate = addDays(date, 12);
    return [
      "meetings",
      {
        type,
        date,
        fy,
        serial: `${code} ${meetingCounts.get(series)}/${fy}`,
        noticeDate: addDays(date, -noticeDays),
        business,
        ...(minutesDate <= today && { minutesDate }),
      },
    ];
  };
  const boardMeetings = [firstBoardMeeting, ...boardMeetingDates]
    .filter((date) => date <= today)
    .map((date) =>
      meetingEntry(
        "Board Meeting",
        "BM",
        date,
        fyFromDate(date),
        10,
        "Accounts, bank facilities and compliance reviewed",
      ),
    );

  const agmYears = years.filter((year) => year > incorporationYear && `${year}-${AGM_DAY}` <= today);
  const annualMeetings = agmYears.map((year) =>
    meetingEntry(
      "AGM",
      "AGM",
      `${year}-${AGM_DAY}`,
      fyLabel(`${year}-03-31`),
      25,
      `Financial statements adopted${appointsAuditor(year, incorporationYear + 1) ? ", auditor appointed for five years" : ""}`,
    ),
  );
  const yearWithoutMgt7 =
    LATE_TASKS[name]?.service === MGT_7 &&
    agmYears.findLast((year) => `${year}-${FILING_DUE_DAYS[MGT_7]}` < today);
  const filings = agmYears.flatMap((year): DemoRegisterEntry[] => {
    const fy = fyLabel(`${year}-03-31`);
    const [auditDate = "", aoc4Date = "", mgt7Date = ""] = Object.keys(YEARLY_FILING_DAYS[name]).map(
      (service) => yearlyFilingDate(name, service, year),
    );
    const boardDate = `${year}-${YEARLY_FILING_DAYS[name]["Statutory Audit"]}`;
    return [
      ["fs", { fy, boardDate, auditDate }],
      [
        "annual",
        {
          fy,
          agmDate: `${year}-${AGM_DAY}`,
          ...(name === BORROWER && year >= 2019
            ? { dpt3Req: "Yes", dpt3Date: `${year}-06-24` }
            : { dpt3Req: "No" }),
          ...(aoc4Date < today && { aoc4Date }),
          mgt7Form: "MGT-7A",
          ...(mgt7Date < today && year !== yearWithoutMgt7 && { mgt7Date }),
          ...(appointsAuditor(year, incorporationYear + 1)
            ? {
                adt1Req: "Yes",
                ...(`${year}-${ADT_1_FILING_DAY}` < today && { adt1Date: `${year}-${ADT_1_FILING_DAY}` }),
              }
            : { adt1Req: "No" }),
        },
      ],
    ];
  });
  return [...boardMeetings, ...annualMeetings, ...filings];
}

/** Returns the entries of Aarohan Textiles, whose share capital, board and loan have grown. */
export function createAarohanEntries(
  company: Business,
  dayFromToday: (days: number) => string,
): DemoRegisterEntry[] {
  const { incorporationDate: incDate = "" } = company;
  const officeEntry = (date: string, event: string, address: string): DemoRegisterEntry => [
    "ro",
    {
      event,
      date,
      address,
      ...(event === "Shifting" && { scope: "Within same city / local limits", inc22: addDays(date, 14) }),
    },
  ];
  const familyAddress = "11, Ghod Dod Road, Surat, Gujarat 395007";
  const createDirector = (
    name: string,
    salutation: string,
    cat1: string,
    cat2: string,
    designation = "Director",
  ) => ({
    name,
    salutation,
    din: samplePersonIds(name).din,
    ...(cat1 === "Promoter" && { address: familyAddress }),
    designation,
    cat1,
    cat2,
  });
  const vikram = createDirector("Vikram Desai", "Mr.", "Promoter", "Executive", "Managing Director");
  const nandini = createDirector("Nandini Desai", "Mrs.", "Promoter", "Non-executive");
  const harshad = createDirector("Harshad Jariwala", "Mr.", "Professional", "Non-executive");
  const ketan = createDirector("Ketan Jariwala", "Mr.", "Professional", "Executive", "Additional Director");
  const isha = createDirector("Isha Desai", "Ms.", "Promoter", "Non-executive", "Additional Director");
  const directorEntry = (date: string, event: string, person: Record<string, string>): DemoRegisterEntry => [
    "directors",
    {
      date,
      event,
      ...person,
      dir12Req: date === incDate ? "No" : "Yes",
      ...(date > incDate && date < dayFromToday(-60) && { dir12: addDays(date, 18) }),
      ...(event === "Resignation" && { dir11: "Yes", dir11Date: addDays(date, 9) }),
    },
  ];
  const ownerEntry = (date: string, particulars: string, sboName: string): DemoRegisterEntry => [
    "sbo",
    { particulars, date, sboName, ben1Date: date, ben2: addDays(date, 21) },
  ];
  const chargeEntry = (
    event: string,
    date: string,
    chargeId: string,
    holder: string,
    amount?: string,
  ): DemoRegisterEntry => {
    const formField = event === "Satisfaction" ? "chg4" : "chg1";
    const securityFields = amount && { chargeKind: "Normal charge (CHG-1)", nature: "Hypothecation", amount };
    const filingFields = date < dayFromToday(-30) && { [formField]: addDays(date, 24) };
    const assets = "Stock, book debts and the looms at Pandesara";
    return [
      "charges",
      {
        event,
        date,
        chargeId,
        holder,
        ...(securityFields && { ...securityFields, assets }),
        ...filingFields,
      },
    ];
  };
  const filingEntry = (date: string, particulars: string, form: string): DemoRegisterEntry => [
    "other",
    { date, particulars, form, filedDate: addDays(date, 16) },
  ];

  return [
    ...createAarohanShareEntries(dayFromToday),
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
    officeEntry(incDate, "Incorporation", "4, Ring Road Textile Market, Surat, Gujarat 395002"),
    officeEntry("2016-04-04", "Shifting", formatAddress(company)),
    directorEntry(incDate, "At the time of incorporation", vikram),
    directorEntry(incDate, "At the time of incorporation", nandini),
    directorEntry("2017-06-12", "Appointment", harshad),
    directorEntry("2021-09-30", "Resignation", harshad),
    directorEntry("2023-08-18", "Appointment", ketan),
    directorEntry(`2023-${AGM_DAY}`, "Regularisation of additional director", {
      ...ketan,
      designation: "Director",
    }),
    directorEntry(dayFromToday(-46), "Appointment", isha),
    ownerEntry("2019-07-08", "Creation of ownership", vikram.name),
    ownerEntry("2021-09-10", "Change in ownership", vikram.name),
    chargeEntry("Creation", "2013-03-11", "10415583", "Tapti Co-operative Bank", "6000000"),
    chargeEntry("Satisfaction", "2018-10-09", "10415583", "Tapti Co-operative Bank"),
    chargeEntry("Creation", "2018-10-22", "100214406", "Deccan Union Bank", "30000000"),
    chargeEntry("Modification", dayFromToday(-22), "100214406", "Deccan Union Bank", "47500000"),
    filingEntry("2022-10-14", "Half-yearly return of dues to small suppliers", "MSME-1"),
    filingEntry("2023-04-12", "Half-yearly return of dues to small suppliers", "MSME-1"),
    filingEntry("2024-07-02", "KYC of all directors", "DIR-3 KYC"),
  ];
}
