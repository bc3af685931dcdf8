import { addDays } from "@/rules/secretarial/common/dates";
import { type Business, getBusiness, samplePersonIds } from "./businesses";
import type { DemoRegisterEntry } from "./registerEntries";

const CLASS_A = { secType: "Equity Shares", secClass: "Class A equity", fv: "10" };
const CLASS_B = { secType: "Equity Shares", secClass: "Class B equity", fv: "10" };
const EQUITY = { secType: "Equity Shares", secClass: "Equity", fv: "10" };
const PREFERENCE = { secType: "Preference Shares", secClass: "8% preference", fv: "10" };

const shareholder = (folio: string, allottee: string) => ({
  folio,
  allottee,
  shareholderType: "Individual",
  shareholderPAN: samplePersonIds(allottee).pan,
});
const VIKRAM = shareholder("001", "Vikram Desai");
const NANDINI = shareholder("002", "Nandini Desai");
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
const HARSHAD = shareholder("005", "Harshad Jariwala");
const KETAN = {
  folio: "007",
  allottee: "Ketan Jariwala",
  shareholderType: "Joint Holder",
  jointHolderCount: "1",
  joint1Name: "Rupal Jariwala",
  joint1Type: "Individual",
  joint1PAN: samplePersonIds("Rupal Jariwala").pan,
};
const MEGHNA = shareholder("008", "Meghna Shroff");

/** The distinctive numbers of shares, and their quantity. */
const shareNumbers = (distFrom: number, distTo: number, quantity = distTo - distFrom + 1) => ({
  qty: String(quantity),
  distFrom: String(distFrom),
  distTo: String(distTo),
});

type ShareClass = typeof CLASS_A;

const authorisedCapitalFields = (...classes: [ShareClass, number][]) =>
  Object.assign(
    { acCount: String(classes.length) },
    ...classes.map(([{ secType, secClass, fv }, quantity], index) => ({
      [`ac${index + 1}Type`]: secType,
      [`ac${index + 1}Class`]: secClass,
      [`ac${index + 1}Qty`]: String(quantity),
      [`ac${index + 1}Fv`]: fv,
    })),
    { newAuthCap: String(classes.reduce((sum, [{ fv }, quantity]) => sum + Number(fv) * quantity, 0)) },
  );

const classEntry = ({ secClass: name, secType, fv }: ShareClass, voting: string): DemoRegisterEntry => [
  "classes",
  { name, secType, fv, voting },
];

const SHARES_PER_SUBSCRIBER = 5000;

/**
 * Returns the entries of a company's incorporation: its memorandum, and the first shares of each subscriber.
 * `objectsClause` says what the company does.
 */
function createIncorporationEntries(
  { name: incName, incorporationDate = "", address }: Business,
  objectsClause: string,
  shareClass: ShareClass,
  subscribers: readonly (typeof VIKRAM)[],
): DemoRegisterEntry[] {
  const { secType, fv } = shareClass;
  const subscriberFields = subscribers.map(({ allottee }, index) => ({
    [`sub${index + 1}Name`]: allottee,
    [`sub${index + 1}Type`]: secType,
    [`sub${index + 1}Qty`]: String(SHARES_PER_SUBSCRIBER),
    [`sub${index + 1}Fv`]: fv,
  }));
  return [
    [
      "moa",
      Object.assign(
        {
          event: "Incorporation",
          date: incorporationDate,
          incName,
          roState: address.state,
          objects: objectsClause,
        },
        { subCount: String(subscribers.length) },
        ...subscriberFields,
        authorisedCapitalFields([shareClass, 100_000]),
      ),
    ],
    ...subscribers.map(
      (subscriber, index): DemoRegisterEntry => [
        "allot",
        {
          allotType: "Subscribers to MoA",
          ...shareClass,
          ...subscriber,
          moneyDate: addDays(incorporationDate, 8),
          amount: String(SHARES_PER_SUBSCRIBER * Number(fv)),
          certNo: String(index + 1),
          ...shareNumbers(index * SHARES_PER_SUBSCRIBER + 1, (index + 1) * SHARES_PER_SUBSCRIBER),
          issuePrice: fv,
          certIssued: "Yes",
          fcgprReq: "No",
        },
      ],
    ),
  ];
}

/** Returns the share capital entries of a company that still belongs to its founders, in equal parts. */
export const createFounderShareEntries = (company: Business, objectsClause: string): DemoRegisterEntry[] => [
  ...createIncorporationEntries(
    company,
    objectsClause,
    EQUITY,
    company.people.map(({ name }, index) => shareholder(`00${index + 1}`, name)),
  ),
  classEntry(EQUITY, "Yes"),
];

/**
 * Returns the share capital entries of Aarohan Textiles, a family business. After its two founders, other investors
 * have received shares.
 */
export function createAarohanShareEntries(dayFromToday: (days: number) => string): DemoRegisterEntry[] {
  const capitalChange = (resDate: string, ...classes: [typeof CLASS_A, number][]): DemoRegisterEntry => [
    "moa",
    {
      event: "Amendment",
      date: resDate,
      resDate,
      amendType: "Change in authorised capital",
      ...authorisedCapitalFields(...classes),
      sh7: addDays(resDate, 20),
    },
  ];
  /** Shares in demat form have no certificate number. */
  const allotment = (
    allotType: string,
    allotDate: string,
    shareClass: typeof CLASS_A,
    holder: Readonly<Record<string, string>>,
    numbers: ReturnType<typeof shareNumbers>,
    { certNo, premium = 0, shDate }: { certNo?: string; premium?: number; shDate?: string } = {},
  ): DemoRegisterEntry => [
    "allot",
    {
      allotType,
      ...shareClass,
      ...holder,
      boardDate: allotDate,
      ...(shDate && { shDate, mgt14Date: addDays(shDate, 20), valReportDate: addDays(shDate, -15) }),
      ...(allotType !== "Bonus" && {
        offerDate: addDays(allotDate, -30),
        moneyDate: addDays(allotDate, -5),
        amount: String(Number(numbers.qty) * (10 + premium)),
      }),
      allotDate,
      ...(certNo && { certNo }),
      ...numbers,
      premium: String(premium),
      issuePrice: String(10 + premium),
      fcgprReq: "No",
      // Recent allotments haven't been filed yet.
      ...(allotDate < dayFromToday(-60)
        ? { pas3: addDays(allotDate, 12), certIssued: "Yes" }
        : { certIssued: "No" }),
    },
  ];
  const certificateEvent = (
    eventType: string,
    date: string,
    { secType, secClass }: typeof CLASS_A,
    { allottee: holder, folio }: typeof VIKRAM,
    certificates: Readonly<Record<string, string>>,
    reason: string,
  ): DemoRegisterEntry => [
    "certev",
    { eventType, date, ...certificates, secType, secClass, holder, folio, boardDate: date, reason },
  ];
  const isinEntry = (shareClass: typeof CLASS_A, number: string): DemoRegisterEntry => [
    "demat",
    {
      kind: "ISIN – class of securities",
      isinType: shareClass.secType,
      secType: shareClass.secClass,
      isinObtained: "Yes",
      isin: number,
      isinDate: "2024-08-05",
      depository: "NSDL",
    },
  ];
  const dematAccount = (
    { allottee: holder, folio }: typeof TRUST | typeof TAPTI,
    dematNo: string,
  ): DemoRegisterEntry => [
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
  const objectsClause = "To weave, dye, print and deal in synthetic and cotton fabrics.";
  const company = getBusiness("Aarohan Textiles Private Limited");
  const [memorandum, ...subscriptions] = createIncorporationEntries(company, objectsClause, CLASS_A, [
    VIKRAM,
    NANDINI,
  ]);

  return [
    memorandum,
    capitalChange("2014-05-28", [CLASS_A, 500_000]),
    capitalChange("2016-09-27", [CLASS_A, 500_000], [CLASS_B, 300_000], [PREFERENCE, 200_000]),
    capitalChange("2021-05-28", [CLASS_A, 1_200_000], [CLASS_B, 300_000], [PREFERENCE, 500_000]),
    classEntry(CLASS_A, "Yes"),
    classEntry(CLASS_B, "No"),
    classEntry(PREFERENCE, "No"),

    ...subscriptions,
    allotment("Rights", "2014-08-28", CLASS_A, VIKRAM, shareNumbers(10_001, 155_000), { certNo: "3" }),
    allotment("Rights", "2014-08-28", CLASS_A, NANDINI, shareNumbers(155_001, 250_000), { certNo: "4" }),
    allotment("Private Placement", "2017-05-28", CLASS_B, KETAN, shareNumbers(250_001, 340_000), {
      certNo: "5",
      premium: 20,
      shDate: "2016-09-27",
    }),
    // The first number is wrong on purpose, because it belongs to the certificate before. `LATE_TASKS` refers to this
    // mistake.
    allotment("Private Placement", "2017-05-28", CLASS_B, MEGHNA, shareNumbers(340_000, 400_000, 60_000), {
      certNo: "6",
      premium: 20,
      shDate: "2016-09-27",
    }),
    allotment("Preferential", "2018-08-28", PREFERENCE, HARSHAD, shareNumbers(1, 70_000), {
      certNo: "7",
      shDate: "2017-09-27",
    }),
    allotment("Preferential", "2019-08-28", PREFERENCE, HARSHAD, shareNumbers(70_001, 120_000), {
      certNo: "8",
      shDate: "2018-09-27",
    }),
    allotment("Private Placement", "2020-02-20", CLASS_A, TAPTI, shareNumbers(400_001, 550_000), {
      premium: 30,
      shDate: "2019-09-27",
    }),
    allotment("Bonus", "2021-08-28", CLASS_A, VIKRAM, shareNumbers(550_001, 625_000), { certNo: "9" }),
    allotment("Bonus", "2021-08-28", CLASS_A, NANDINI, shareNumbers(625_001, 675_000), { certNo: "10" }),
    allotment("Bonus", "2021-08-28", CLASS_A, TAPTI, shareNumbers(675_001, 750_000)),
    allotment("Private Placement", "2024-11-14", CLASS_A, TRUST, shareNumbers(750_001, 1_050_000), {
      premium: 40,
      shDate: "2024-09-27",
    }),
    allotment("Preferential", "2024-11-14", PREFERENCE, TRUST, shareNumbers(120_001, 200_000), {
      shDate: "2024-09-27",
    }),
    allotment("Conversion of Loan", dayFromToday(-25), CLASS_A, VIKRAM, shareNumbers(1_050_001, 1_100_000), {
      certNo: "16",
      premium: 30,
    }),

    certificateEvent(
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
        ...shareNumbers(1, 120_000),
      },
      "He asked for one certificate",
    ),
    certificateEvent(
      "Replacement (lost / mutilated / defaced)",
      "2022-02-20",
      CLASS_A,
      VIKRAM,
      { fromCert: "1", certNo: "12", ...shareNumbers(1, 5000) },
      "Water damage",
    ),
    certificateEvent(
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
        ...shareNumbers(155_001, 195_000),
        consid: "0",
        approvalDate: "2022-05-28",
        fctrsReq: "No",
      },
    ],

    isinEntry(CLASS_A, "INE0AR401012"),
    isinEntry(PREFERENCE, "INE0AR403018"),
    dematAccount(TRUST, "IN30154912047788"),
    dematAccount(TAPTI, "1204470011862259"),
  ];
}
