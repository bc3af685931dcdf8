import { expect, test } from "vitest";
import { withoutEntry } from "@/rules/secretarial/common/memoizeByContext";
import { norm } from "@/rules/secretarial/common/textAndNumbers";
import { createRulesContext, runToCompletion } from "@/rules/secretarial/testing";
import { certificateHistory } from "./certificateHistory";
import { certReport } from "./certificateReport";
import { buildCertificates } from "./certificates";
import { hkey } from "./holders";
import { balanceOf, members, paidUpOn } from "./members";

let seed = 7;
const randomBelow = (count: number) => {
  seed = (seed * 16_807) % 2_147_483_647;
  return seed % count;
};
const oneOf = <T>(...values: T[]) => values[randomBelow(values.length)];
const createSome = <T>(maximum: number, createItem: () => T) =>
  Array.from({ length: randomBelow(maximum) + 1 }, createItem);

const randomName = () => oneOf("", "A", "a ", "B", "C");
const randomFolio = () => oneOf("", "1", "2", "3");
const randomNumber = () => oneOf("", "1", "2", "3", "4", "5", "6");
const randomSecurities = () => ({
  secType: oneOf("Equity Shares", "Debentures"),
  qty: oneOf("10", "5"),
  certNo: randomNumber(),
});

/** Creates registers with many mistakes: numbers used twice, holders without a folio, entries without a date. */
const createRandomContext = () =>
  createRulesContext({
    allot: createSome(5, () => ({
      ...randomSecurities(),
      allottee: randomName(),
      folio: randomFolio(),
      fv: oneOf("10", "1.1"),
      allotDate: oneOf("", "2024-01-01", "2024-02-01"),
    })),
    certev: createSome(2, () => ({
      ...randomSecurities(),
      eventType: "Other",
      date: oneOf("", "2024-01-01", "2024-03-01"),
      fromCert: `${randomNumber()}, ${randomNumber()}`,
    })),
    transfer: createSome(5, () => ({
      ...randomSecurities(),
      transferor: randomName(),
      folioFrom: randomFolio(),
      transferee: randomName(),
      folioTo: randomFolio(),
      approvalDate: oneOf("2024-01-01", "2024-02-01", "2024-03-01"),
      newCertIssued: oneOf("", "Yes", "No"),
      newCertNo: randomNumber(),
    })),
  });

test("the balance without an entry is the same as in registers that don't contain the entry", () => {
  for (let round = 0; round < 500; round += 1) {
    const ctx = createRandomContext();
    for (const transfer of ctx.all("transfer")) {
      const { id, transferor, folioFrom } = transfer;
      const asOf = String(transfer.approvalDate);
      const without = withoutEntry(ctx, id);
      const { rows } = members(without, asOf);
      const holder =
        rows.find(({ key }) => key === hkey(folioFrom, transferor)) ??
        rows.find((row) => row.name && norm(row.name) === norm(transferor));
      expect(balanceOf(ctx, folioFrom, transferor, "eq", { asOf, exceptId: id })).toBe(holder?.eq ?? 0);
    }
    for (const { id } of ctx.all("allot")) {
      expect(paidUpOn(ctx, { asOf: "2024-01-15", exceptId: id })).toBe(
        members(withoutEntry(ctx, id), "2024-01-15").paidUp,
      );
    }
  }
});

test("the last list of the history report contains the register's valid certificates", () => {
  for (let round = 0; round < 500; round += 1) {
    const ctx = createRandomContext();
    const { incorporation, events } = certificateHistory(ctx);
    const ids = new Set([...incorporation, ...events].map(({ id }) => id));
    const current = buildCertificates(ctx, ({ id = "" }) => ids.has(id)).list.filter(({ live }) => live > 0);
    const last = runToCompletion(certReport(ctx)).sections.at(-1);
    const rows = last?.type === "list" ? last.rows : [];
    expect(rows.map(({ key, shares }) => `${key} ${shares}`).sort()).toEqual(
      current.map(({ reg, recId, no, live }) => `${reg}:${recId}:${no} ${live}`).sort(),
    );
  }
});
