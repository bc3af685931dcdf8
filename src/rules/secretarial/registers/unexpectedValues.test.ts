import { expect, test } from "vitest";
import { REGISTER_KEYS, REGISTERS } from "@/rules/secretarial/catalogue";
import {
  cellText,
  ledgerColumns,
  optionsOf,
  pruneHidden,
  rowStatus,
  runAutofill,
  sortEntries,
  validateEntry,
} from "@/rules/secretarial/common/evaluation";
import { certList } from "@/rules/secretarial/shares/certificateRegister";
import { certReport } from "@/rules/secretarial/shares/certificateReport";
import { companyFindings, createRulesContext, runToCompletion } from "@/rules/secretarial/testing";

const UNEXPECTED_VALUES = JSON.parse(
  `["", null, 7, -1, 1e21, true, [], {"toString": 1}, " ", "?", "0002-05-10", "2025-13-01", "9999-12-31", "2025-02-31",
    "Incorporation", "Amendment", "Yes", "No", "AGM", "Board Meeting", "Split", "Consolidation", "1", "2", "21",
    "Equity Shares", "Subscribers to MoA", "Others", "Joint Holder", "__proto__", "constructor", "2024-25"]`,
);

// Imported backups can contain any value, and date fields contain impossible dates while the user types.
test("no rule throws an error, whatever values an entry contains", () => {
  let seed = 3;
  const pickValue = () => {
    seed = (seed * 16_807) % 2_147_483_647;
    return UNEXPECTED_VALUES[seed % UNEXPECTED_VALUES.length];
  };
  const createEntry = (register: (typeof REGISTER_KEYS)[number]) =>
    Object.fromEntries(REGISTERS[register].fields.map(({ k }) => [k, pickValue()]));

  for (let round = 0; round < 30; round += 1) {
    const registers = REGISTER_KEYS.map((register) => [register, [1, 2, 3].map(() => createEntry(register))]);
    const company = {
      kind: pickValue(),
      small: pickValue(),
      incDate: pickValue(),
      meetingSerialMode: pickValue(),
      name: pickValue(),
    };
    const ctx = createRulesContext(Object.fromEntries(registers), company);
    const { dues, checks } = companyFindings(ctx, "2025-08-20");
    for (const { src } of [...dues, ...checks]) expect(src).toEqual(expect.any(String));
    certList(ctx, "2025-08-20");
    runToCompletion(certReport(ctx));
    for (const register of REGISTER_KEYS) {
      const def = REGISTERS[register];
      ledgerColumns(def, sortEntries(def, ctx.all(register)));
      for (const entry of ctx.all(register)) {
        rowStatus(def, entry, ctx, {}, "2025-08-20");
        validateEntry(def, entry, ctx);
        pruneHidden(def, entry, ctx);
        for (const field of def.fields) {
          expect(cellText(field, entry)).toEqual(expect.any(String));
          if (field.t === "select") optionsOf(field, entry, ctx);
        }
        for (const changedKey of ["*", def.fields[0].k, def.fields[1].k, "certNo", "holder", "transferor"]) {
          runAutofill(def, entry, changedKey, { ctx, isNew: true, auto: new Set(), typed: true });
        }
      }
    }
  }
});
