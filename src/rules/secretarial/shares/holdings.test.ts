import { expect, test } from "vitest";
import type { RegisterEntry } from "@/rules/secretarial/common/model";
import { num } from "@/rules/secretarial/common/textAndNumbers";
import { HOLDERS_LIST } from "@/rules/secretarial/documents/holdersList";
import {
  companyFindings,
  createRulesContext,
  draftAfterTyping,
  entryFindings,
} from "@/rules/secretarial/testing";
import { certificatesOn } from "./certificates";
import { members } from "./members";

const EQUITY = { secType: "Equity Shares", fv: "10" };
const PEOPLE = ["Asha", "Bina", "Chetan", "Dev"];
const dayOf = (step: number) => new Date(Date.UTC(2024, 0, step)).toISOString().slice(0, 10);

let seed = 7;
const randomBelow = (count: number) => {
  seed = (seed * 16_807) % 2_147_483_647;
  return seed % count;
};

/** Returns the rows of the signed list of equity shareholders. */
function readHoldersList(ctx: ReturnType<typeof createRulesContext>, asOf: string) {
  const table = HOLDERS_LIST.blocks({ asOf, secType: "Equity Shares" }, ctx).find(
    (block) => block.kind === "table",
  );
  return (table?.kind === "table" ? table.rows : []).map(([, name, , secClass, qty, fv]) => ({
    name,
    secClass,
    qty: num(qty),
    fv,
  }));
}
const sumOfHolder = (name: string, rows: readonly { name: string; qty: number }[]) =>
  rows.filter((row) => row.name === name).reduce((sum, { qty }) => sum + qty, 0);

test("list of holders, register of members and certificates show the same numbers, with and without classes", () => {
  for (let company = 0; company < 100; company += 1) {
    const [allot, transfer]: RegisterEntry[][] = [[], []];
    const certificates: { no: string; name: string; qty: number }[] = [];
    const steps = 25;
    for (let step = 1; step <= steps; step += 1) {
      const no = String(step);
      const name = PEOPLE[randomBelow(4)];
      const common = { ...EQUITY, secClass: ["", "Class A", "class a"][randomBelow(3)] };
      const soldCertificate = certificates[randomBelow(certificates.length * 2 + 1)];
      if (soldCertificate && soldCertificate.name !== name) {
        transfer.push({
          ...common,
          approvalDate: dayOf(step),
          transferor: soldCertificate.name,
          folioFrom: String(PEOPLE.indexOf(soldCertificate.name)),
          transferee: name,
          folioTo: String(PEOPLE.indexOf(name)),
          qty: String(soldCertificate.qty),
          certNo: soldCertificate.no,
          newCertIssued: "Yes",
          newCertNo: no,
        });
        Object.assign(soldCertificate, { no, name });
      } else {
        const qty = 1 + randomBelow(900);
        const folio = String(PEOPLE.indexOf(name));
        allot.push({
          ...common,
          allotDate: dayOf(step),
          allottee: name,
          folio,
          qty: String(qty),
          certNo: no,
        });
        certificates.push({ no, name, qty });
      }
    }
    const ctx = createRulesContext({ classes: [{ ...EQUITY, name: "Class A" }], allot, transfer });
    const live = certificatesOn(ctx).list.map(({ holder, live }) => ({ name: holder, qty: live }));
    const listed = readHoldersList(ctx, dayOf(steps));
    const registered = members(ctx).rows.map(({ name, eq }) => ({ name, qty: eq }));
    for (const name of PEOPLE) {
      const expected = sumOfHolder(name, certificates);
      expect([live, listed, registered].map((some) => sumOfHolder(name, some))).toEqual([
        expected,
        expected,
        expected,
      ]);
    }
  }
});

const SERIES = ["Series A", "Series B"].map((name) => ({ ...EQUITY, name }));
const asha = { ...EQUITY, allottee: "Asha", folio: "1", allotDate: "2024-01-01", qty: "5000" };
const ALLOT = [
  { ...asha, secClass: "Series A", certNo: "1", distFrom: "1", distTo: "5000" },
  { ...asha, secClass: "Series B", fv: "100", distFrom: "20001", distTo: "25000" },
];
const sale = {
  ...EQUITY,
  transferor: "Asha",
  folioFrom: "1",
  transferee: "Zoya",
  folioTo: "2",
  approvalDate: "2024-06-03",
};

test("a sale takes neither shares nor distinctive numbers from another class", () => {
  const ctx = createRulesContext({
    classes: SERIES,
    allot: ALLOT,
    transfer: [{ ...sale, secClass: "Series A", qty: "7000" }],
  });
  expect(entryFindings("transfer", ctx.all("transfer")[0], ctx)).toContain(
    "bad: Asha holds 5,000 equity shares (Series A) on 03 Jun 2024 as per the register of members, less than the 7,000 being transferred.",
  );
  expect(companyFindings(ctx).checks.map(({ m }) => m)).toContain(
    "Asha shows a negative holding in the register of members.",
  );
  const unnumbered = { ...asha, certNo: "9" };
  const ctxWithUnnumbered = createRulesContext({ classes: SERIES, allot: [...ALLOT, unnumbered] });
  const typed = { secType: "Equity Shares", transferor: "Asha", qty: "100", secClass: "Series A" };
  expect(draftAfterTyping("transfer", typed, ctxWithUnnumbered)).toMatchObject({
    distFrom: "1",
    distTo: "100",
    fv: "10",
  });
  expect(draftAfterTyping("transfer", { transferor: "Asha", certNo: "1" }, ctx)).toMatchObject({ fv: "10" });
  expect(
    draftAfterTyping("transfer", { transferor: "Asha", certNo: "9" }, ctxWithUnnumbered).distFrom,
  ).toBeUndefined();
});

test.each([
  {
    what: "names no class",
    allot: ALLOT.slice(0, 1),
    transfer: { ...sale, qty: "2000" },
    listed: ["Asha Series A 3000 10", "Zoya Series A 2000 10"],
  },
  {
    what: "names only a certificate",
    allot: [ALLOT[1], ALLOT[0]],
    transfer: { ...sale, certNo: "1", qty: "5000" },
    listed: ["Asha Series B 5000 100", "Zoya Series A 5000 10"],
  },
  {
    what: "names a class that was never allotted",
    allot: [asha, { ...asha, allottee: "Vikram", folio: "3" }],
    transfer: { ...sale, secClass: "Series A", qty: "5000" },
    listed: ["Zoya Series A 5000 10", "Vikram — 5000 10"],
  },
])("a sale that $what takes the seller's securities", ({ allot, transfer, listed }) => {
  const ctx = createRulesContext({
    classes: [{ name: "Series A", secType: "Equity Shares" }],
    allot,
    transfer: [transfer],
  });
  expect(
    readHoldersList(ctx, "2025-01-01").map(
      ({ name, secClass, qty, fv }) => `${name} ${secClass} ${qty} ${fv}`,
    ),
  ).toEqual(listed);
});
