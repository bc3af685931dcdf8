import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { optionsOf, pruneHidden, validateEntry } from "@/rules/secretarial/common/evaluation";
import type { RegisterEntry, RulesContext } from "@/rules/secretarial/common/model";
import { companyChecks } from "@/rules/secretarial/companyFindings";
import { ALLOT } from "@/rules/secretarial/registers/allot";
import { updateClassNames } from "@/rules/secretarial/registers/classes";
import { TRANSFER } from "@/rules/secretarial/registers/transfer";
import {
  createRulesContext,
  draftAfterTyping,
  entryFindings,
  runToCompletion,
} from "@/rules/secretarial/testing";
import { certList } from "./certificateRegister";
import { certReport } from "./certificateReport";
import { dematChecks } from "./demat";
import { members } from "./members";

beforeEach(() => {
  vi.setSystemTime(new Date("2025-08-20T12:00:00"));
});
afterEach(() => vi.useRealTimers());

const COMPANY = { name: "Silk House", kind: "Private Limited", small: "No", incDate: "2022-05-10" };
const EQUITY = { secType: "Equity Shares", fv: "10" };
const MOA = {
  event: "Incorporation",
  date: "2022-05-10",
  acCount: "1",
  ac1Type: "Equity Shares",
  ac1Qty: "10000",
  ac1Fv: "10",
};

/** Asha gets 5,000 shares as a subscriber, splits her certificate and sells half of them. Vikram is allotted 6,000. */
function createCompanyEntries() {
  const entries = { moa: [MOA], allot: [] as RegisterEntry[], certev: [] as RegisterEntry[] };
  const ctx = () => createRulesContext(entries, COMPANY);
  entries.allot.push(draftAfterTyping("allot", { ...EQUITY, allottee: "Asha Rao", qty: "5000" }, ctx()));
  entries.allot.push(
    draftAfterTyping(
      "allot",
      { allotType: "Rights", ...EQUITY, allottee: "Vikram Shah", qty: "6000", allotDate: "2025-07-15" },
      ctx(),
    ),
  );
  entries.certev.push(
    draftAfterTyping(
      "certev",
      { eventType: "Split", date: "2025-08-20", fromCert: "1", resultCount: "2" },
      ctx(),
    ),
  );
  const transfer = draftAfterTyping(
    "transfer",
    {
      transferType: "Sale",
      certNo: "3",
      newCertIssued: "Yes",
      transferee: "Others",
      transfereeName: "Meera Pillai",
      approvalDate: "2025-08-20",
    },
    ctx(),
  );
  return { ...entries, transfer: [transfer] };
}

test("allotments, a split and a transfer are numbered and filled in automatically, and add up", () => {
  const registers = createCompanyEntries();
  const ctx = createRulesContext(registers, COMPANY);
  const [asha, vikram] = registers.allot;
  expect(asha).toMatchObject({
    allotType: "Subscribers to MoA",
    certNo: "1",
    folio: "001",
    distFrom: "1",
    distTo: "5000",
  });
  expect(vikram).toMatchObject({ certNo: "2", folio: "002", distFrom: "5001", distTo: "11000" });
  expect(
    entryFindings("allot", vikram, createRulesContext({ ...registers, allot: [asha] }, COMPANY))[0],
  ).toBe(
    "bad: Paid-up capital after this allotment (₹1,10,000) exceeds authorised capital of ₹1,00,000 (MoA (incorporation)). Record the change in authorised capital in the MoA register first.",
  );
  expect(registers.certev[0]).toMatchObject({
    rc1No: "3",
    rc2No: "4",
    rc2Qty: "2500",
    rc2From: "2501",
    holder: "Asha Rao",
  });
  expect(registers.transfer[0]).toMatchObject({
    transferor: "Asha Rao",
    folioFrom: "001",
    qty: "2500",
    distTo: "2500",
    newCertNo: "5",
    folioTo: "003",
  });

  const { rows, T, paidUp } = members(ctx, "2025-08-20");
  expect(rows.map(({ name, total }) => `${name} ${((total / T.total) * 100).toFixed(2)}`)).toEqual([
    "Asha Rao 22.73",
    "Vikram Shah 54.55",
    "Meera Pillai 22.73",
  ]);
  expect(paidUp).toBe(110_000);
  expect(members(ctx, "2025-07-14").rows).toHaveLength(1);

  const { list, fams } = certList(ctx, "2025-08-20");
  expect(list.map(({ no, status, rel, letter }) => [no, status, rel, letter].join(", "))).toEqual([
    "1, Cancelled, Split into 2, A",
    "2, Valid, , ",
    "3, Cancelled, Split from 1 (1 of 2), A",
    "4, Valid, Split from 1 (2 of 2), A",
    "5, Valid, Issued on transfer of 3, A",
  ]);
  expect(fams[0].summary).toBe("Split: 1 → 3, 4");
  expect(dematChecks(ctx).at(-1)?.m).toBe(
    "Demat account not recorded for 3 shareholders: Asha Rao, Vikram Shah, Meera Pillai.",
  );
});

test("the history report shows a split before a transfer of the new certificate on the same date", () => {
  const { sections } = runToCompletion(certReport(createRulesContext(createCompanyEntries(), COMPANY)));
  expect(sections.map(({ title }) => title)).toEqual([
    "1. Share certificates issued at the time of incorporation (10 May 2022)",
    "2. Event 1 – Allotment (Rights) (15 Jul 2025)",
    "3. Updated share certificates list after Event 1",
    "4. Event 2 – Split + Transfer of shares (20 Aug 2025)",
    "5. Updated share certificates list after Event 2",
  ]);
  expect(sections[3]).toMatchObject({
    lines: expect.arrayContaining([
      ["Certificates cancelled / surrendered", "1"],
      ["New certificates issued", "4, 5"],
    ]),
  });
});

const ctxAfterTransfer = (values: RegisterEntry) => ({
  transferType: "Sale",
  secType: "Equity Shares",
  transferor: "Asha Rao",
  folioFrom: "001",
  transferee: "Vikram Shah",
  folioTo: "002",
  approvalDate: "2025-08-20",
  qty: "5000",
  certNo: "1",
  ...values,
});
const createTransferContext = (values: RegisterEntry) =>
  createRulesContext(
    { allot: createCompanyEntries().allot, transfer: [ctxAfterTransfer(values)] },
    { ...COMPANY, small: "Yes" },
  );

test.each([
  [{ newCertIssued: "No" }, "Valid", 5000, "Endorsed to Vikram Shah", ""],
  [{ newCertIssued: "Yes", newCertNo: "3" }, "Cancelled", 0, "Cancelled on transfer; replaced by 3", ""],
  [{ newCertIssued: "Yes" }, "Surrendered on transfer", 0, "", ""],
  [{}, "Surrendered on transfer", 0, "", "info: Certificate 1 was surrendered"],
  [{ approvalDate: "2025-07-19" }, "Surrendered on transfer", 0, "", "warn: Certificate 1 was surrendered"],
  [{ qty: "2000" }, "Partly transferred", 3000, "", "warn: Certificate 1 covers 5,000 shares but 2,000"],
  [{ certNo: "9" }, "Valid", 5000, "", "warn: Transfer Asha Rao → Vikram Shah refers to certificate 9"],
])("after a transfer with %o, the status of certificate 1 is %s", (values, status, live, rel, note) => {
  const { list, notes } = certList(createTransferContext(values), "2025-08-20");
  expect(list[0]).toMatchObject({ no: "1", status, live, rel });
  expect(notes.map(({ lv, m }) => `${lv}: ${m}`).join()).toContain(note);
  expect(notes).toHaveLength(note ? 1 : 0);
});

test("a certificate can only be transferred as a whole, and only once", () => {
  const ctx = createTransferContext({ newCertIssued: "Yes", newCertNo: "3" });
  const [saved] = ctx.all("transfer");
  expect(validateEntry(TRANSFER, saved, ctx)).toBeUndefined();
  expect(validateEntry(TRANSFER, { ...saved, qty: "2000" }, ctx)).toEqual({
    field: "qty",
    message: "Certificate 1 covers 5,000 shares. Split it first to transfer 2,000 shares.",
  });
  expect(entryFindings("transfer", saved, ctx)).toEqual([]);
  expect(entryFindings("transfer", { ...saved, id: undefined }, ctx)).toEqual([
    "bad: Asha Rao holds 0 equity shares on 20 Aug 2025 as per the register of members, less than the 5,000 being transferred.",
    "bad: Certificate 1 had no shares left on 20 Aug 2025, because other entries had already used them.",
    "bad: Certificate no. 3 is already used.",
  ]);
});

/** A transfer is compared with the shares that the transferor had before. They are found by folio, or else by name. */
test.each([
  [{ folioFrom: "001" }, undefined],
  [{ folioFrom: "" }, undefined],
  [{ folioFrom: "7" }, undefined],
  [{ folioFrom: "7", transferor: "Nobody" }, "bad: Nobody holds 0"],
  [{ approvalDate: "2022-05-09" }, "bad: Asha Rao holds 0"],
  [{ secType: "Debentures" }, "bad: Asha Rao holds 0"],
  [{ secType: "Convertible Note" }, undefined],
])("the check of the transferor's shares in a transfer with %o finds %s", (values, finding) => {
  const ctx = createTransferContext({ newCertIssued: "No", ...values });
  const found = entryFindings("transfer", ctx.all("transfer")[0], ctx).join();
  expect(found.startsWith(finding ?? "bad")).toBe(finding !== undefined);
});

test("rounding errors don't make the paid-up capital exceed the authorised capital", () => {
  const line = { ac1Type: "Equity Shares", ac1Qty: "3", ac1Fv: "1.1" };
  const moa = draftAfterTyping(
    "moa",
    { event: "Incorporation", acCount: "1", ...line },
    createRulesContext({}, COMPANY),
  );
  expect(moa).toMatchObject({ newAuthCap: "3.3", date: "2022-05-10" });
  const one = { ...EQUITY, fv: "1.1", qty: "1", allotType: "Rights", allotDate: "2023-01-01" };
  const allot = ["A", "B", "C"].map((allottee) => ({ ...one, allottee }));
  const ctx = createRulesContext({ moa: [moa], allot }, COMPANY);
  const findings = [
    ...companyChecks(ctx).map(({ m }) => m),
    ...ctx.all("allot").flatMap((entry) => entryFindings("allot", entry, ctx)),
  ];
  expect(findings.filter((message) => message.includes("exceeds"))).toEqual([]);
  expect(entryFindings("allot", { ...one, allottee: "D" }, ctx)).toContain(
    "bad: Paid-up capital after this allotment (₹4.4) exceeds authorised capital of ₹3.3 (MoA (incorporation)). Record the change in authorised capital in the MoA register first.",
  );
});

test.each([
  [{ fv: "1", premium: "0.14" }, { issuePrice: "1.14" }],
  [{ fv: "10", premium: "5", qty: "10", amount: "155" }, { surplus: "5" }],
  [{ fv: "10", premium: "5", qty: "10", amount: "150" }, { surplus: "0" }],
  [
    { secType: "Preference Shares", qty: "100" },
    { distFrom: "1", distTo: "100" },
  ],
  [
    { secType: "Equity Shares", qty: "1,000", distFrom: "501" },
    { distFrom: "501", distTo: "1500" },
  ],
  [{ allottee: " asha RAO " }, { folio: "001" }],
])("an allotment with %o is completed with %o", (typed, filled) => {
  expect(
    draftAfterTyping("allot", typed, createRulesContext({ allot: createCompanyEntries().allot })),
  ).toMatchObject(filled);
});

const TWO_HOLDERS = [
  { ...EQUITY, allottee: "Asha", folio: "1", certNo: "1", qty: "100", distFrom: "1", distTo: "100" },
  { ...EQUITY, allottee: "Dev", folio: "2", certNo: "12", qty: "50", distFrom: "101", distTo: "150" },
].map((entry) => ({ ...entry, allotDate: "2024-01-01" }));
const UNNUMBERED = { ...EQUITY, allottee: "Ravi", folio: "", qty: "10", allotDate: "2024-01-01" };
const CLASSES = [{ name: "Class A" }, { name: "Class A equity" }];
const SALE = { ...EQUITY, transferor: "Asha", folioFrom: "1", transferee: "Others", folioTo: "3", qty: "10" };
const ACCOUNT = { kind: "Demat account – shareholder", holder: "Asha", folio: "1" };
test.each([
  [
    "transfer",
    { certNo: "12" },
    undefined,
    { transferor: "Dev", folioFrom: "2", qty: "50", distFrom: "101" },
  ],
  ["transfer", { transferor: "Asha", certNo: "12" }, undefined, { folioFrom: "1", qty: "50" }],
  ["transfer", { transferor: "Asha", certNo: "125" }, undefined, { folioFrom: "1", qty: "", distFrom: "1" }],
  ["transfer", { qty: "60", transferor: "Asha", folioFrom: "2" }, undefined, { distFrom: "", distTo: "" }],
  ["transfer", { certNo: "12", transferor: "" }, undefined, { transferor: "", folioFrom: "" }],
  ["transfer", { certNo: "1J", transferor: "Asha" }, undefined, { folioFrom: "1J" }],
  ["transfer", { transferor: "Dev", certNo: "1U" }, undefined, { folioFrom: "" }],
  ["transfer", { transferor: "Dev" }, SALE, { folioFrom: "2", distFrom: "101", distTo: "110" }],
  ["transfer", { transferor: "Ravi" }, SALE, { folioFrom: "" }],
  ["transfer", { transferee: "Dev" }, { ...SALE, folioTo: "1" }, { folioTo: "2" }],
  ["demat", { holder: "Dev" }, ACCOUNT, { folio: "2" }],
  ["allot", { allottee: "Dev" }, TWO_HOLDERS[0], { folio: "2" }],
  ["allot", { allottee: "Asha Rao" }, TWO_HOLDERS[0], { folio: "1" }],
  ["allot", { allottee: "Zoya" }, undefined, { folio: "003" }],
  ["allot", { allottee: "Dev (HUF)" }, { id: "allot2", folio: "2" }, { folio: "2" }],
  ["allot", { shareholderType: "Joint Holder" }, { id: "allot3", ...UNNUMBERED }, { folio: "" }],
  ["transfer", { transferee: "Others", transfereeName: "dev" }, undefined, { folioTo: "2" }],
  ["transfer", { transferee: "Others", transfereeName: "Zoya" }, undefined, { folioTo: "003" }],
  [
    "transfer",
    { transferee: "Others", transfereeName: "Dev", transfereeType: "Joint Holder" },
    undefined,
    { folioTo: "003" },
  ],
  ["allot", { secClass: "class a equity" }, undefined, { secClass: "Class A equity" }],
  ["certev", { holder: "Dev", date: "2024-02-01" }, undefined, { folio: "2" }],
  [
    "certev",
    { eventType: "Renewal", qty: "30", distFrom: "7", fromCert: "1", date: "2024-02-01", reason: "Torn" },
    undefined,
    { distTo: "36" },
  ],
] as const)("in %s, typing %o into %o fills in %o", (register, typed, saved, filled) => {
  const otherFolios = [
    { ...UNNUMBERED, ...JOINT, allottee: "Asha", folio: "1J", certNo: "1J" },
    { ...UNNUMBERED, allottee: "Dev", certNo: "1U" },
  ];
  const allot = [...TWO_HOLDERS, UNNUMBERED, ...otherFolios];
  const ctx = createRulesContext({ allot, classes: CLASSES });
  const draft = draftAfterTyping(register, typed, ctx, saved);
  expect(Object.keys(filled).map((key) => draft[key] ?? "")).toEqual(Object.values(filled));
});

const JOINT = { shareholderType: "Joint Holder", jointHolderCount: "1", joint1Name: "Kiran" };
test.each([
  ["allot", { allottee: "Zoya", folio: "1" }, "warn: Folio 1 is already used for Asha."],
  [
    "allot",
    { allottee: "Asha", folio: "3" },
    "warn: Asha already has folio 1. With folio 3, the holder is listed twice.",
  ],
  [
    "allot",
    { allottee: "Asha", folio: "" },
    "warn: Asha already has folio 1. Without a folio, the holder is listed twice.",
  ],
  ["allot", { allottee: "Asha", folio: "3", ...JOINT }, undefined],
  ["allot", { allottee: "Ravi", folio: "3" }, undefined],
  ["transfer", { transferor: "Dev", folioFrom: "1" }, "warn: Folio 1 is already used for Asha."],
  ["transfer", { transferor: "Dev", folioFrom: "7" }, "warn: Dev already has folio 2"],
  ["transfer", { transferee: "Ravi", folioTo: "2" }, "warn: Folio 2 is already used for Dev."],
  ["transfer", { transferee: "Ravi", folioTo: "4" }, undefined],
] as const)("the folio check in %s with %o finds %s", (register, entry, finding) => {
  const ravi = { ...TWO_HOLDERS[0], ...JOINT, allottee: "Ravi", folio: "4" };
  const ctx = createRulesContext({ allot: [...TWO_HOLDERS, ravi] });
  const found = entryFindings(register, entry, ctx).filter((m) =>
    /^warn: (Folio|\w+ already has folio)/.test(m),
  );
  expect(found).toEqual(finding ? [expect.stringContaining(finding)] : []);
  // The earlier entries with the folio get no warning.
  const saved = createRulesContext({
    allot: [...TWO_HOLDERS, ravi],
    [register]: [...ctx.all(register), entry],
  });
  const before = ctx.all("allot").flatMap((entry) => entryFindings("allot", entry, saved));
  expect(before.filter((m) => m.includes("olio"))).toEqual([]);
});

test("an unsaved entry gets the new name of a class that another user has renamed", () => {
  const createClassesContext = (...names: string[]) =>
    createRulesContext({ classes: names.map((name) => ({ name })) });
  const contexts = {
    before: createClassesContext("Class A", "Class B", ""),
    after: createClassesContext("Ordinary", "Class B", "New"),
  };
  const renamedClass = (secClass: string) => updateClassNames("allot", { secClass }, contexts).secClass;
  expect(["class a", "Class B", ""].map(renamedClass)).toEqual(["Ordinary", "Class B", ""]);
});

test.each([
  ["allot", {}, "Date of allotment, Type of securities, Number of securities, Name of allottee"],
  ["allot", { ...EQUITY, allottee: "Dev", qty: "5" }, "Date of allotment"],
  ["allot", { ...EQUITY, allotType: "Subscribers to MoA", folio: "7", qty: "5" }, "Date of incorporation"],
  ["allot", { allotDate: "2024-01-01", allottee: "Dev", qty: "5", secType: "Convertible Note" }, undefined],
  ["transfer", { ...SALE, deedDate: "2024-02-01" }, undefined],
  ["transfer", { ...SALE, transferor: "", folioFrom: "" }, "Board approval of transfer, Transferor"],
] as const)("the register of members reports the missing fields in %s %o: %s", (register, entry, missing) => {
  const ctx = createRulesContext({ [register]: [entry] });
  const found = entryFindings(register, ctx.all(register)[0], ctx).filter((m) => m.includes("Still missing"));
  expect(found).toEqual(
    missing ? [`bad: Not in the register of members yet. Still missing: ${missing}`] : [],
  );
  expect(members(ctx).rows.length > 0).toBe(!missing && entry.secType !== "Convertible Note");
});

test.each([
  [[{ distFrom: "20001", distTo: "20500" }], "500", "20501"],
  [[{ distFrom: "21001", distTo: "21500" }], "1000", "21501"],
  [[{ distFrom: "21001", distTo: "21500" }], "4000", ""],
  [[{ distFrom: "24501" }], "500", "20001"],
  [[{ distFrom: "20001", distTo: "25000" }], "10", "1"],
  [[{}], "10", ""],
])(
  "after sales with %o, the next sale of %s shares starts with the distinctive number %s",
  (sales, qty, distFrom) => {
    const createAllotment = (from: number, to: number) => ({
      ...TWO_HOLDERS[0],
      qty: String(to - from + 1),
      distFrom: String(from),
      distTo: String(to),
    });
    const transfer = sales.map((numbers) => ({
      ...SALE,
      qty: "500",
      approvalDate: "2024-02-01",
      ...numbers,
    }));
    const ctx = createRulesContext({
      allot: [createAllotment(1, 10), createAllotment(20_001, 25_000)],
      transfer,
    });
    const sale = draftAfterTyping("transfer", { secType: "Equity Shares", transferor: "Asha", qty }, ctx);
    expect(sale.distFrom ?? "").toBe(distFrom);
    expect(sale.distTo ?? "").toBe(distFrom && String(Number(distFrom) + Number(qty) - 1));
  },
);

test("an entry keeps its class after the company's last class was deleted", () => {
  const ctx = createRulesContext({});
  expect(pruneHidden(ALLOT, { ...TWO_HOLDERS[0], secClass: "Class A" }, ctx).secClass).toBe("Class A");
  const isin = { kind: "ISIN – class of securities", isinType: "Equity Shares", secType: "Class A" };
  expect(draftAfterTyping("demat", { isinObtained: "No" }, ctx, isin).secType).toBe("Class A");
});

test("a holder who has sold everything can be selected as the transferor of an older sale", () => {
  const transfer = [{ ...SALE, qty: "100", transfereeName: "Zoya", approvalDate: "2024-02-01" }];
  const field = TRANSFER.fields.find(({ k }) => k === "transferor")!;
  expect(optionsOf(field, {}, createRulesContext({ allot: TWO_HOLDERS, transfer }))).toEqual([
    "Dev",
    "Zoya",
    "Asha",
  ]);
});

const ALLOTMENT = {
  ...EQUITY,
  allottee: "Asha",
  folio: "1",
  certNo: "1",
  qty: "100",
  allotDate: "2024-01-01",
};
const createEvent = (date: string, eventType: string, values: Record<string, string> = {}) => ({
  ...{ date, eventType, fromCert: "1", certNo: "9", qty: "100", holder: "Asha", folio: "1", ...values },
});
const createSplit = (date: string, holder?: Record<string, string>) =>
  createEvent(date, "Split", {
    resultCount: "2",
    rc1No: "2",
    rc1Qty: "40",
    rc2No: "3",
    rc2Qty: "60",
    ...holder,
  });
const createLodgedTransfer = (
  approvalDate: string,
  newCertIssued: string,
  values: Record<string, string> = {},
) => ({
  ...{ ...SALE, qty: "100", certNo: "1", transferee: "Dev", folioTo: "2", approvalDate, newCertIssued },
  ...values,
});
const DEV = { holder: "Dev", folio: "2" };
test.each([
  [
    "a transfer after a split",
    [createSplit("2024-03-01")],
    [createLodgedTransfer("2024-04-01", "Yes")],
    ["transfer1"],
  ],
  [
    "a split after a transfer",
    [createSplit("2024-03-01")],
    [createLodgedTransfer("2024-02-01", "Yes")],
    ["certev1"],
  ],
  [
    "a transfer on the day of a split",
    [createSplit("2024-03-01")],
    [createLodgedTransfer("2024-03-01", "Yes")],
    ["transfer1"],
  ],
  ["the second of two splits", [createSplit("2024-03-01"), createSplit("2024-03-01")], [], ["certev2"]],
  [
    "a split by the holder to whom the certificate was endorsed",
    [createSplit("2024-03-01", DEV)],
    [createLodgedTransfer("2024-03-01", "No")],
    [],
  ],
  [
    "an endorsement after a split",
    [createSplit("2024-03-01")],
    [createLodgedTransfer("2024-04-01", "No")],
    ["transfer1"],
  ],
  [
    "a transfer's own certificate",
    [createEvent("2024-02-01", "Issued on transfer", DEV)],
    [createLodgedTransfer("2024-02-01", "")],
    [],
  ],
  [
    "the second certificate of one transfer",
    [
      createEvent("2024-02-01", "Issued on transfer", DEV),
      createEvent("2024-02-02", "Issued on transfer", DEV),
    ],
    [createLodgedTransfer("2024-02-01", "")],
    ["certev2"],
  ],
  [
    "a part and the balance",
    [
      createEvent("2024-02-01", "Issued on transfer", { ...DEV, qty: "40" }),
      createEvent("2024-02-01", "Other", { qty: "60" }),
    ],
    [createLodgedTransfer("2024-02-01", "", { qty: "40" })],
    [],
  ],
  [
    "a certificate that replaced a lost one of its own number",
    [createEvent("2024-02-01", "Renewal", { fromCert: "7", certNo: "7" })],
    [createLodgedTransfer("2024-04-01", "Yes", { certNo: "7" })],
    [],
  ],
  [
    "a certificate renewed twice under its own number",
    [
      createEvent("2024-02-01", "Renewal", { certNo: "1" }),
      createEvent("2024-03-01", "Renewal", { certNo: "1" }),
    ],
    [createLodgedTransfer("2024-04-01", "Yes", { newCertNo: "9" })],
    [],
  ],
])("%s: only entries without remaining shares are reported", (_what, certev, transfer, usedUpIds) => {
  const ctx = createRulesContext({ allot: [ALLOTMENT], certev, transfer });
  const found = (["certev", "transfer"] as const).flatMap((register) =>
    ctx
      .all(register)
      .filter((entry) => entryFindings(register, entry, ctx).join().includes("no shares left")),
  );
  expect(found.map(({ id }) => id)).toEqual(usedUpIds);
  const valid = certList(ctx).list.reduce((sum, { live }) => sum + live, 0);
  if (!usedUpIds.length) expect(valid).toBe(100);
});

test("two certificates that are split in one event must keep all their shares", () => {
  const splitOfTwo = createSplit("2024-03-01", { fromCert: "1, 12" });
  expect(entryFindings("certev", splitOfTwo, createRulesContext({ allot: TWO_HOLDERS }))).toContain(
    "bad: The new certificates total 100 shares but certificate 1 has 150.",
  );
});

test("a used-up certificate fills in nothing, unless the entry is dated before its last use", () => {
  const ctx = createRulesContext({ allot: [ALLOTMENT], certev: [createSplit("2024-03-01")] });
  const sold = { certNo: "1", transferee: "Dev" };
  expect(draftAfterTyping("transfer", sold, ctx).qty).toBeUndefined();
  expect(draftAfterTyping("transfer", { ...sold, deedDate: "2024-02-01" }, ctx)).toMatchObject({
    qty: "100",
  });
  const again = { eventType: "Split", fromCert: "1", resultCount: "2" };
  expect(draftAfterTyping("certev", again, ctx)).toEqual({ ...again, rc1No: "4", rc2No: "5" });
  const moved = createRulesContext({
    allot: [ALLOTMENT],
    transfer: [createLodgedTransfer("2024-02-01", "")],
  });
  const issued = draftAfterTyping("certev", { eventType: "Issued on transfer", fromCert: "1" }, moved);
  expect(issued).toMatchObject({ holder: "Dev", folio: "2", qty: "100" });
});

test.each([
  [{}, undefined],
  [{ holder: "Asha Rao" }, "Asha (folio 1) on 01 Feb 2024"],
  [{ folio: "7" }, "Asha (folio 1) on 01 Feb 2024"],
  [{ ...DEV, date: "2024-04-01" }, undefined],
  [{ date: "2024-04-01" }, "Dev (folio 2) on 01 Apr 2024"],
  [{ date: "2024-06-01" }, "Meera on 01 Jun 2024"],
  [{ eventType: "Other", holder: "Asha Rao" }, undefined],
])(
  "a renewal with %o of a certificate that was endorsed in March and May reports the holder %s",
  (values, finding) => {
    const toMeera = createLodgedTransfer("2024-05-01", "No", {
      transferor: "Dev",
      transferee: "Meera",
      folioTo: "",
    });
    const ctx = createRulesContext({
      allot: [ALLOTMENT],
      transfer: [createLodgedTransfer("2024-03-01", "No"), toMeera],
    });
    const found = entryFindings("certev", createEvent("2024-02-01", "Renewal", values), ctx);
    const warning = `warn: Certificate 1 was held by ${finding}. The new certificate names another holder or folio.`;
    expect(found).toEqual(finding ? [warning] : []);
  },
);

test("a transfer of another holder's certificate is reported", () => {
  const ofDev = createLodgedTransfer("2024-02-01", "Yes", {
    certNo: "12",
    qty: "50",
    transferee: "Ravi",
    folioTo: "3",
  });
  expect(entryFindings("transfer", ofDev, createRulesContext({ allot: TWO_HOLDERS }))).toEqual([
    "warn: Certificate 12 was held by Dev (folio 2) on 01 Feb 2024. The transfer names another transferor or folio.",
  ]);
});

test("a replacement certificate without the original's number is reported", () => {
  const found = entryFindings(
    "certev",
    createEvent("2024-02-01", "Renewal", { fromCert: "" }),
    createRulesContext({ allot: [ALLOTMENT] }),
  );
  expect(found).toEqual([
    "warn: Enter the number of the original certificate. Until then, both certificates are shown as valid.",
  ]);
});

test("a consolidated certificate gets distinctive numbers only if those of the originals are continuous", () => {
  const certificate = { ...EQUITY, allottee: "Asha Rao", allotType: "Rights" };
  const ctx = createRulesContext({
    allot: [
      { ...certificate, certNo: "3", qty: "50", distFrom: "1", distTo: "50" },
      { ...certificate, certNo: "4", qty: "30", distFrom: "61", distTo: "90" },
      { ...certificate, certNo: "5", qty: "10", distFrom: "51", distTo: "60" },
    ],
  });
  const consolidate = (...numbers: string[]) => {
    const originals = Object.fromEntries(numbers.map((no, index) => [`orig${index + 1}`, no]));
    return draftAfterTyping("certev", { eventType: "Consolidation", fromCount: "3", ...originals }, ctx);
  };
  expect(consolidate("3", "4")).toMatchObject({ fromCert: "3, 4", qty: "80" });
  expect(consolidate("3", "4").distFrom).toBeUndefined();
  expect(consolidate("3", "4", "5")).toMatchObject({ certNo: "6", qty: "90", distFrom: "1", distTo: "90" });
});

const subscriber = { sub1Name: "Asha Rao", sub1Type: "Equity Shares", sub1Qty: "5000", sub1Fv: "10" };
const createAllotment = (qty: string, more = {}) => ({
  allotType: "Subscribers to MoA",
  allottee: "asha rao",
  ...EQUITY,
  qty,
  ...more,
});
test.each([
  [[], ['allot: MoA subscriber "Asha Rao" has no "Subscribers to MoA" allotment in the Allotments tab.']],
  [[createAllotment("3000"), createAllotment("2000")], []],
  [
    [createAllotment("3000")],
    ['allot: "Asha Rao": the MoA shows 5,000 securities, but the Allotments tab shows 3,000.'],
  ],
  [
    [createAllotment("5000", { secType: "Debentures" })],
    [
      'moa: "Asha Rao": the MoA shows Equity Shares, but the allotment is of Debentures.',
      'allot: "Asha Rao": the MoA shows 5,000 securities, but the Allotments tab shows 0.',
    ],
  ],
])("the memorandum's subscriber is compared with the allotments %o", (allot, messages) => {
  const moa = [{ ...MOA, subCount: "1", ...subscriber }];
  const found = companyChecks(createRulesContext({ moa, allot })).filter(({ m }) => m.includes('"'));
  expect(found.map((check) => `${check.go}: ${check.m}`)).toEqual(messages);
});

test("checking 2,250 entries takes less than two seconds", () => {
  const allot = Array.from({ length: 1500 }, (_, index) => ({
    ...EQUITY,
    allotType: "Rights",
    allotDate: `20${10 + (index % 15)}-01-01`,
    allottee: `Holder ${index}`,
    folio: String(index + 1),
    certNo: String(index + 1),
    qty: "100",
    distFrom: String(index * 100 + 1),
    distTo: String(index * 100 + 100),
  }));
  const transfer = allot.slice(0, 750).map(({ allottee, folio, certNo }, index) =>
    ctxAfterTransfer({
      transferor: allottee,
      folioFrom: folio,
      certNo,
      qty: "100",
      newCertIssued: "Yes",
      newCertNo: `${2000 + index}`,
    }),
  );
  const ctx: RulesContext = createRulesContext({ allot, transfer }, COMPANY);
  const start = performance.now();
  for (const register of ["allot", "transfer"] as const) {
    for (const entry of ctx.all(register)) entryFindings(register, entry, ctx);
  }
  certList(ctx, "2025-08-20");
  expect(performance.now() - start).toBeLessThan(2000);
});
