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
const upTo = (count: number) => {
  seed = (seed * 16_807) % 2_147_483_647;
  return seed % count;
};
const oneOf = <T>(...values: T[]) => values[upTo(values.length)];
const some = <T>(most: number, make: () => T) => Array.from({ length: upTo(most) + 1 }, make);

const name = () => oneOf("", "A", "a ", "B", "C");
const folio = () => oneOf("", "1", "2", "3");
const no = () => oneOf("", "1", "2", "3", "4", "5", "6");
const securities = () => ({
  secType: oneOf("Equity Shares", "Debentures"),
  qty: oneOf("10", "5"),
  certNo: no(),
});

/** A book as muddled as they come: numbers used twice, holders without folio, entries without a date. */
const muddle = () =>
  createRulesContext({
    allot: some(5, () => ({
      ...securities(),
      allottee: name(),
      folio: folio(),
      fv: oneOf("10", "1.1"),
      allotDate: oneOf("", "2024-01-01", "2024-02-01"),
    })),
    certev: some(2, () => ({
      ...securities(),
      eventType: "Other",
      date: oneOf("", "2024-01-01", "2024-03-01"),
      fromCert: `${no()}, ${no()}`,
    })),
    transfer: some(5, () => ({
      ...securities(),
      transferor: name(),
      folioFrom: folio(),
      transferee: name(),
      folioTo: folio(),
      approvalDate: oneOf("2024-01-01", "2024-02-01", "2024-03-01"),
      newCertIssued: oneOf("", "Yes", "No"),
      newCertNo: no(),
    })),
  });

test("what is worked out from an entry's own share is what a book without that entry gives", () => {
  for (let round = 0; round < 500; round += 1) {
    const ctx = muddle();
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

test("the report's last list is the register itself", () => {
  for (let round = 0; round < 500; round += 1) {
    const ctx = muddle();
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
