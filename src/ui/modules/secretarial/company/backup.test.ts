import { expect, test } from "vitest";
import type { SecretarialRegister } from "@/contract/constants/secretarialRecords";
import type { SecretarialCompany } from "@/contract/secretarialCompanies";
import { NOT_A_BACKUP_MESSAGE, parseBackup, toBackup } from "./backup";

const TIMES = { version: 4, createdAt: "2027-01-05T04:00:00.000Z", updatedAt: "2027-01-05T04:00:00.000Z" };
const company: SecretarialCompany = {
  ...TIMES,
  id: "a",
  name: "Silk House",
  cin: "U15490MH2019PTC123456",
  kind: "Public Limited",
  incDate: "2019-05-10",
  clientId: "c",
  clientName: "Silk House",
  data: { small: "No", name: "not this one", letterheads: [{ id: "x" }] },
};
const record = (register: SecretarialRegister, data: Record<string, unknown>) => ({
  ...TIMES,
  id: "r",
  companyId: "a",
  register,
  data,
});

test("an exported company is read with the same values, except for empty ones", () => {
  const records = [
    record("charges", { event: "Creation", reg: "a value of that name", amount: "" }),
    record("aoa", { event: "Amendment" }),
    record("charges", { event: "Satisfaction" }),
  ];
  const file = JSON.parse(JSON.stringify(toBackup(company, records, "2027-01-05")));
  expect(Object.keys(file.company)).toEqual(["id", "small", "name", "letterheads", "cin", "kind", "incDate"]);
  expect(parseBackup(file)).toEqual([
    {
      input: {
        company: {
          name: "Silk House",
          cin: company.cin,
          kind: "Public Limited",
          incDate: "2019-05-10",
          data: { small: "No", letterheads: [{ id: "x" }] },
        },
        records: [
          { register: "charges", data: { event: "Creation" } },
          { register: "aoa", data: { event: "Amendment" } },
          { register: "charges", data: { event: "Satisfaction" } },
        ],
      },
      skipped: 0,
      cinDropped: false,
      counts: new Map([
        ["charges", 2],
        ["aoa", 1],
      ]),
    },
  ]);
});

test("a file from an older version can contain several companies, each with its own entries", () => {
  const [first, second] = parseBackup({
    companies: {
      a: { cin: " u15490mh2019ptc123456 ", incDate: "10-05-2019" },
      b: { name: "B", cin: "U1", incDate: "2019-02-31" },
    },
    records: { 1: { reg: "aoa", companyId: "b" }, 2: { reg: "AOA", companyId: "b" }, 3: null },
  });
  expect(first.input).toEqual({
    company: { name: "Untitled company", cin: company.cin, kind: "Private Limited", data: {} },
    records: [],
  });
  expect(second).toMatchObject({ cinDropped: true, skipped: 1, input: { records: [{ register: "aoa" }] } });
  expect(second.input.company.incDate).toBeUndefined();
  for (const other of [null, [], { company: {} }, { companies: [], records: {} }]) {
    expect(() => parseBackup(other)).toThrow(NOT_A_BACKUP_MESSAGE);
  }
});

const INC = "2019-05-10";
const NORMAL = { chargeKind: "Normal charge (CHG-1)" };
test.for<[SecretarialRegister, Record<string, unknown>, Record<string, unknown>]>([
  ["moa", { amendType: "Increase in authorised capital" }, { amendType: "Change in authorised capital" }],
  ["meetings", { type: "Resolution by Circulation", date: INC }, { passDate: INC }],
  [
    "charges",
    { satisfied: "Yes", satDate: "2022-01-02", creationDate: INC },
    { event: "Satisfaction", date: "2022-01-02", ...NORMAL },
  ],
  ["charges", { creationDate: INC }, { event: "Creation", date: INC, ...NORMAL }],
  ["directors", { event: "Cessation", date: INC }, { event: "Cessation (other)", dir12Req: "Yes" }],
  ["directors", { event: "Appointment", date: INC }, { dir12Req: "No" }],
  ["directors", { event: "Appointment", date: "2020-01-01" }, { dir12Req: "Yes" }],
  ["directors", { event: "Re-appointment", date: "2020-01-01" }, { dir12Req: undefined }],
])(
  "an entry of the register %s from an older version is converted to the current form",
  ([reg, entry, upgraded]) => {
    const [{ input }] = parseBackup({ company: { incDate: INC }, records: [{ reg, ...entry }] });
    expect(input.records[0].data).toEqual({ ...entry, ...upgraded });
  },
);
