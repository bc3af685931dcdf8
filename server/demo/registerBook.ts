import type { SecretarialRegister } from "@/contract/choices/secretarialRecords";
import { addDays, fyFromDate, fyLabel } from "@/rules/secretarial/book/dates";
import { shareCapital } from "./shareCapital";

/** What stands in a company's registers: each entry with its register, in the order in which they were recorded. */
export type Entry = readonly [SecretarialRegister, Readonly<Record<string, string>>];

interface Years {
  incDate: string;
  today: string;
  /** The days of the year on which the board meets. On `signsOn` it signs the accounts. */
  boardMeets: readonly string[];
  signsOn: string;
  /** The annual return of the last year still waits. */
  isLate?: boolean;
}

/** The meetings and filings of all years since a company was incorporated. */
export function yearlyEntries({ incDate, today, boardMeets, signsOn, isLate }: Years): Entry[] {
  const since = Number(incDate.slice(0, 4));
  const years = Array.from({ length: Number(today.slice(0, 4)) - since + 1 }, (_, index) => since + index);
  const first = addDays(incDate, 11);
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
  ): Entry => {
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

  const ended = years.filter((year) => year > since && `${year}-09-27` <= today);
  const general = ended.map((year) =>
    meeting(
      "AGM",
      "AGM",
      `${year}-09-27`,
      fyLabel(`${year}-03-31`),
      25,
      "Financial statements adopted, auditor ratified",
    ),
  );
  const filings = ended.flatMap((year, index): Entry[] => {
    const fy = fyLabel(`${year}-03-31`);
    const signed = `${year}-${signsOn}`;
    const isWaiting = isLate && index === ended.length - 1;
    const returned = !isWaiting && `${year}-11-18` <= today && { mgt7Date: `${year}-11-18` };
    const accounts = `${year}-10-20` <= today && { aoc4Date: `${year}-10-20` };
    return [
      ["fs", { fy, boardDate: signed, auditDate: signed }],
      [
        "annual",
        {
          fy,
          agmDate: `${year}-09-27`,
          dpt3Req: "No",
          ...accounts,
          mgt7Form: "MGT-7A",
          ...returned,
          adt1Req: "No",
        },
      ],
    ];
  });
  return [...board, ...general, ...filings];
}

/** A family business that grew: more capital, more people, a larger loan. `day` counts from today. */
export function familyBusiness(incDate: string, day: (days: number) => string): Entry[] {
  const office = (date: string, event: string, address: string): Entry => [
    "ro",
    {
      event,
      date,
      address,
      ...(event === "Shifting" && { scope: "Within same city / local limits", inc22: addDays(date, 14) }),
    },
  ];
  const people = {
    vikram: {
      name: "Vikram Desai",
      salutation: "Mr.",
      din: "06214478",
      address: "11, Ghod Dod Road, Surat, Gujarat 395007",
      designation: "Managing Director",
      cat1: "Promoter",
      cat2: "Executive",
    },
    nandini: {
      name: "Nandini Desai",
      salutation: "Mrs.",
      din: "06214492",
      address: "11, Ghod Dod Road, Surat, Gujarat 395007",
      designation: "Director",
      cat1: "Promoter",
      cat2: "Non-executive",
    },
    harshad: {
      name: "Harshad Jariwala",
      salutation: "Mr.",
      din: "07783118",
      designation: "Director",
      cat1: "Professional",
      cat2: "Non-executive",
    },
    ketan: {
      name: "Ketan Jariwala",
      salutation: "Mr.",
      din: "07783125",
      designation: "Additional Director",
      cat1: "Professional",
      cat2: "Executive",
    },
    isha: {
      name: "Isha Desai",
      salutation: "Ms.",
      din: "10482217",
      designation: "Additional Director",
      cat1: "Promoter",
      cat2: "Non-executive",
    },
  };
  const director = (date: string, event: string, person: Record<string, string>): Entry => [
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
  const owner = (date: string, particulars: string, sboName: string): Entry => [
    "sbo",
    { particulars, date, sboName, ben1Date: date, ben2: addDays(date, 21) },
  ];
  const charge = (event: string, date: string, chargeId: string, holder: string, amount?: string): Entry => {
    const form = event === "Satisfaction" ? "chg4" : "chg1";
    const secured = amount && { chargeKind: "Normal charge (CHG-1)", nature: "Hypothecation", amount };
    const filed = date < day(-30) && { [form]: addDays(date, 24) };
    const assets = "Stock, book debts and the looms at Pandesara";
    return ["charges", { event, date, chargeId, holder, ...(secured && { ...secured, assets }), ...filed }];
  };
  const filing = (date: string, particulars: string, form: string): Entry => [
    "other",
    { date, particulars, form, filedDate: addDays(date, 16) },
  ];

  return [
    ...shareCapital(incDate, day),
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
    office("2016-04-04", "Shifting", "Plot 14, Pandesara GIDC, Udhna–Navsari Road, Surat, Gujarat 394221"),
    director(incDate, "At the time of incorporation", people.vikram),
    director(incDate, "At the time of incorporation", people.nandini),
    director("2017-06-12", "Appointment", people.harshad),
    director("2021-09-30", "Resignation", people.harshad),
    director("2023-08-18", "Appointment", people.ketan),
    director("2023-09-29", "Regularisation of additional director", {
      ...people.ketan,
      designation: "Director",
    }),
    director(day(-46), "Appointment", people.isha),
    owner("2019-07-08", "Creation of ownership", people.vikram.name),
    owner("2021-09-10", "Change in ownership", people.vikram.name),
    charge("Creation", "2013-03-11", "10415583", "Tapti Co-operative Bank", "6000000"),
    charge("Satisfaction", "2018-10-09", "10415583", "Tapti Co-operative Bank"),
    charge("Creation", "2018-10-22", "100214406", "Deccan Union Bank", "30000000"),
    charge("Modification", day(-22), "100214406", "Deccan Union Bank", "47500000"),
    filing("2022-10-14", "Half-yearly return of dues to small suppliers", "MSME-1"),
    filing("2023-04-12", "Half-yearly return of dues to small suppliers", "MSME-1"),
    filing("2024-07-02", "KYC of all directors", "DIR-3 KYC"),
  ];
}
