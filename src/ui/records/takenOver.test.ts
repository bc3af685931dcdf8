import { expect, test } from "vitest";
import { takenOver } from "./takenOver";

const before = { name: "Silk", city: "Pune", mobile: "", lines: [] as object[] };
const mine = { ...before, name: "Silk House" };

test("what a colleague has changed elsewhere comes into the form, and each of his changes to the same is asked about once", () => {
  const { edited, disputed } = takenOver(
    { before, values: mine },
    { ...before, name: "Silk Road", city: "Surat" },
  );
  expect(disputed).toEqual([{ path: "name", theirs: "Silk Road" }]);
  expect(edited.values).toEqual({ ...mine, city: "Surat" });
  const disputedOver = (name: string) => takenOver(edited, { ...edited.before, name }).disputed;
  expect(disputedOver("Silk Road")).toEqual([]);
  expect(disputedOver("Silk Bazaar")).toHaveLength(1);
});

test("what one has sent without an answer is no colleague's: one changes it, or takes it back, unasked", () => {
  const sent = { ...mine, mobile: "98450 12345", lines: [{ key: "new", price: 600 }] };
  const stored = { ...mine, mobile: "+919845012345", lines: [{ id: "1", price: 600, total: 600 }] };
  const values = { ...before, mobile: "98450 54321" };
  const { edited, disputed } = takenOver({ before, values, unanswered: [sent] }, stored);
  expect([edited.values, disputed]).toEqual([values, []]);
});
