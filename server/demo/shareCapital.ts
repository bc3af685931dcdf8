import { addDays } from "@/rules/secretarial/common/dates";
import { type Business, getBusiness, samplePersonIds } from "./businesses";
import type { DemoEntry } from "./registerEntries";

const CLASS_A = { secType: "Equity Shares", secClass: "Class A equity", fv: "10" };
const CLASS_B = { secType: "Equity Shares", secClass: "Class B equity", fv: "10" };
const EQUITY = { secType: "Equity Shares", secClass: "Equity", fv: "10" };
const PREFERENCE = { secType: "Preference Shares", secClass: "8% preference", fv: "10" };

const person = (folio: string, allottee: string) => ({
  folio,
  allottee,
  shareholderType: "Individual",
  shareholderPAN: samplePersonIds(allottee).pan,
});
const VIKRAM = person("001", "Vikram Desai");
const NANDINI = person("002", "Nandini Desai");
const TRUST = {
  folio: "003",
  allottee: "Desai Family Trust",
  shareholderType: "Trust",
  shareholderRegistrationNo: "E-4471/Surat",
};
const TAPTI = {
  folio: "004",
  allottee: "Tapti Yarns Private Limited",
  shareholderType: "Company",
  shareholderCIN: getBusiness("Tapti Yarns Private Limited").registrationNo ?? "",
};
const HARSHAD = person("005", "Harshad Jariwala");
const KETAN = {
  folio: "007",
  allottee: "Ketan Jariwala",
  shareholderType: "Joint Holder",
  jointHolderCount: "1",
  joint1Name: "Rupal Jariwala",
  joint1Type: "Individual",
  joint1PAN: samplePersonIds("Rupal Jariwala").pan,
};
const MEGHNA = person("008", "Meghna Shroff");

/** Securities from the first number to the last. */
const numbered = (distFrom: number, distTo: number, quantity = distTo - distFrom + 1) => ({
  qty: String(quantity),
  distFrom: String(distFrom),
  distTo: String(distTo),
});

type Securities = typeof CLASS_A;

const authorised = (...lines: [Securities, number][]) =>
  Object.assign(
    { acCount: String(lines.length) },
    ...lines.map(([{ secType, secClass, fv }, quantity], index) => ({
      [`ac${index + 1}Type`]: secType,
      [`ac${index + 1}Class`]: secClass,
      [`ac${index + 1}Qty`]: String(quantity),
      [`ac${index + 1}Fv`]: fv,
    })),
    { newAuthCap: String(lines.reduce((sum, [{ fv }, quantity]) => sum + Number(fv) * quantity, 0)) },
  );

const created = ({ secClass: name, secType, fv }: Securities, voting: string): DemoEntry => [
  "classes",
  { name, secType, fv, voting },
];

const SHARES_OF_SUBSCRIBER = 5000;

/** The memorandum of a company, and what each of its subscribers took. */
function foundingOf(
  { name: incName, incorporationDate = "", address }: Business,
  objects: string,
  security: Securities,
  subscribers: readonly (typeof VIKRAM)[],
): DemoEntry[] {
  const { secType, fv } = security;
  const named = subscribers.map(({ allottee }, index) => ({
    [`sub${index + 1}Name`]: allottee,
    [`sub${index + 1}Type`]: secType,
    [`sub${index + 1}Qty`]: String(SHARES_OF_SUBSCRIBER),
    [`sub${index + 1}Fv`]: fv,
  }));
  return [
    [
      "moa",
      Object.assign(
        { event: "Incorporation", date: incorporationDate, incName, roState: address.state, objects },
        { subCount: String(subscribers.length) },
        ...named,
        authorised([security, 100_000]),
      ),
    ],
    ...subscribers.map(
      (who, index): DemoEntry => [
        "allot",
        {
          allotType: "Subscribers to MoA",
          ...security,
          ...who,
          moneyDate: addDays(incorporationDate, 8),
          amount: String(SHARES_OF_SUBSCRIBER * Number(fv)),
          certNo: String(index + 1),
          ...numbered(index * SHARES_OF_SUBSCRIBER + 1, (index + 1) * SHARES_OF_SUBSCRIBER),
          issuePrice: fv,
          certIssued: "Yes",
          fcgprReq: "No",
        },
      ],
    ),
  ];
}

/** A young company still belongs to those who founded it, in equal parts. */
export const founderShareEntries = (company: Business, objects: string): DemoEntry[] => [
  ...foundingOf(
    company,
    objects,
    EQUITY,
    company.people.map(({ name }, index) => person(`00${index + 1}`, name)),
  ),
  created(EQUITY, "Yes"),
];

/** How a family business got its capital: from two subscribers to a trust, a supplier and a lender. `day` counts from today. */
export function familyShareEntries(day: (days: number) => string): DemoEntry[] {
  const moreCapital = (resDate: string, ...lines: [typeof CLASS_A, number][]): DemoEntry => [
    "moa",
    {
      event: "Amendment",
      date: resDate,
      resDate,
      amendType: "Change in authorised capital",
      ...authorised(...lines),
      sh7: addDays(resDate, 20),
    },
  ];
  /** What is held in demat form has no certificate. */
  const allotted = (
    allotType: string,
    allotDate: string,
    security: typeof CLASS_A,
    who: Readonly<Record<string, string>>,
    held: ReturnType<typeof numbered>,
    { certNo, premium = 0, shDate }: { certNo?: string; premium?: number; shDate?: string } = {},
  ): DemoEntry => [
    "allot",
    {
      allotType,
      ...security,
      ...who,
      boardDate: allotDate,
      ...(shDate && { shDate, mgt14Date: addDays(shDate, 20), valReportDate: addDays(shDate, -15) }),
      ...(allotType !== "Bonus" && {
        offerDate: addDays(allotDate, -30),
        moneyDate: addDays(allotDate, -5),
        amount: String(Number(held.qty) * (10 + premium)),
      }),
      allotDate,
      ...(certNo && { certNo }),
      ...held,
      premium: String(premium),
      issuePrice: String(10 + premium),
      fcgprReq: "No",
      // The latest one is still being filed.
      ...(allotDate < day(-60) ? { pas3: addDays(allotDate, 12), certIssued: "Yes" } : { certIssued: "No" }),
    },
  ];
  const replaced = (
    eventType: string,
    date: string,
    { secType, secClass }: typeof CLASS_A,
    { allottee: holder, folio }: typeof VIKRAM,
    certificates: Readonly<Record<string, string>>,
    reason: string,
  ): DemoEntry => [
    "certev",
    { eventType, date, ...certificates, secType, secClass, holder, folio, boardDate: date, reason },
  ];
  const isin = (security: typeof CLASS_A, number: string): DemoEntry => [
    "demat",
    {
      kind: "ISIN – class of securities",
      isinType: security.secType,
      secType: security.secClass,
      isinObtained: "Yes",
      isin: number,
      isinDate: "2024-08-05",
      depository: "NSDL",
    },
  ];
  const account = ({ allottee: holder, folio }: typeof TRUST | typeof TAPTI, dematNo: string): DemoEntry => [
    "demat",
    {
      kind: "Demat account – shareholder",
      depository: dematNo.startsWith("IN") ? "NSDL" : "CDSL",
      holder,
      folio,
      dematNo,
      dematDate: "2024-09-16",
    },
  ];
  const objects = "To weave, dye, print and deal in synthetic and cotton fabrics.";
  const company = getBusiness("Aarohan Textiles Private Limited");
  const [memorandum, ...subscribed] = foundingOf(company, objects, CLASS_A, [VIKRAM, NANDINI]);

  return [
    memorandum,
    moreCapital("2014-05-28", [CLASS_A, 500_000]),
    moreCapital("2016-09-27", [CLASS_A, 500_000], [CLASS_B, 300_000], [PREFERENCE, 200_000]),
    moreCapital("2021-05-28", [CLASS_A, 1_200_000], [CLASS_B, 300_000], [PREFERENCE, 500_000]),
    created(CLASS_A, "Yes"),
    created(CLASS_B, "No"),
    created(PREFERENCE, "No"),

    ...subscribed,
    allotted("Rights", "2014-08-28", CLASS_A, VIKRAM, numbered(10_001, 155_000), { certNo: "3" }),
    allotted("Rights", "2014-08-28", CLASS_A, NANDINI, numbered(155_001, 250_000), { certNo: "4" }),
    allotted("Private Placement", "2017-05-28", CLASS_B, KETAN, numbered(250_001, 340_000), {
      certNo: "5",
      premium: 20,
      shDate: "2016-09-27",
    }),
    // Somebody mistook the last number before it for the first.
    allotted("Private Placement", "2017-05-28", CLASS_B, MEGHNA, numbered(340_000, 400_000, 60_000), {
      certNo: "6",
      premium: 20,
      shDate: "2016-09-27",
    }),
    allotted("Preferential", "2018-08-28", PREFERENCE, HARSHAD, numbered(1, 70_000), {
      certNo: "7",
      shDate: "2017-09-27",
    }),
    allotted("Preferential", "2019-08-28", PREFERENCE, HARSHAD, numbered(70_001, 120_000), {
      certNo: "8",
      shDate: "2018-09-27",
    }),
    allotted("Private Placement", "2020-02-20", CLASS_A, TAPTI, numbered(400_001, 550_000), {
      premium: 30,
      shDate: "2019-09-27",
    }),
    allotted("Bonus", "2021-08-28", CLASS_A, VIKRAM, numbered(550_001, 625_000), { certNo: "9" }),
    allotted("Bonus", "2021-08-28", CLASS_A, NANDINI, numbered(625_001, 675_000), { certNo: "10" }),
    allotted("Bonus", "2021-08-28", CLASS_A, TAPTI, numbered(675_001, 750_000)),
    allotted("Private Placement", "2024-11-14", CLASS_A, TRUST, numbered(750_001, 1_050_000), {
      premium: 40,
      shDate: "2024-09-27",
    }),
    allotted("Preferential", "2024-11-14", PREFERENCE, TRUST, numbered(120_001, 200_000), {
      shDate: "2024-09-27",
    }),
    allotted("Conversion of Loan", day(-25), CLASS_A, VIKRAM, numbered(1_050_001, 1_100_000), {
      certNo: "16",
      premium: 30,
    }),

    replaced(
      "Consolidation",
      "2021-11-14",
      PREFERENCE,
      HARSHAD,
      {
        fromCount: "2",
        orig1: "7",
        orig2: "8",
        fromCert: "7, 8",
        certNo: "11",
        ...numbered(1, 120_000),
      },
      "He asked for one certificate",
    ),
    replaced(
      "Replacement (lost / mutilated / defaced)",
      "2022-02-20",
      CLASS_A,
      VIKRAM,
      { fromCert: "1", certNo: "12", ...numbered(1, 5000) },
      "Water damage",
    ),
    replaced(
      "Split",
      "2022-02-20",
      CLASS_A,
      NANDINI,
      {
        fromCert: "4",
        resultCount: "2",
        rc1No: "13",
        rc1Qty: "40000",
        rc1From: "155001",
        rc1To: "195000",
        rc2No: "14",
        rc2Qty: "55000",
        rc2From: "195001",
        rc2To: "250000",
      },
      "She gives a part of her shares to her daughter",
    ),
    [
      "transfer",
      {
        transferType: "Gift",
        ...CLASS_A,
        deedDate: "2022-05-14",
        transferor: NANDINI.allottee,
        folioFrom: NANDINI.folio,
        transferee: "Others",
        transfereeName: "Isha Desai",
        transfereeType: "Individual",
        folioTo: "006",
        certNo: "13",
        newCertIssued: "Yes",
        newCertNo: "15",
        ...numbered(155_001, 195_000),
        consid: "0",
        approvalDate: "2022-05-28",
        fctrsReq: "No",
      },
    ],

    isin(CLASS_A, "INE0AR401012"),
    isin(PREFERENCE, "INE0AR403018"),
    account(TRUST, "IN30154912047788"),
    account(TAPTI, "1204470011862259"),
  ];
}
