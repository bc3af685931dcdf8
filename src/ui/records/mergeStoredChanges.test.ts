import { expect, test } from "vitest";
import { mergeStoredChanges } from "./mergeStoredChanges";

const before = { name: "Silk", city: "Pune", mobile: "", lines: [] as object[] };
const mine = { ...before, name: "Silk House" };

test("another user's changes are merged into the form, and each conflict is reported only once", () => {
  const { edited, conflicts } = mergeStoredChanges(
    { before, values: mine },
    { ...before, name: "Silk Road", city: "Surat" },
  );
  expect(conflicts).toEqual([{ path: "name", theirs: "Silk Road" }]);
  expect(edited.values).toEqual({ ...mine, city: "Surat" });
  const disputedOver = (name: string) => mergeStoredChanges(edited, { ...edited.before, name }).conflicts;
  expect(disputedOver("Silk Road")).toEqual([]);
  expect(disputedOver("Silk Bazaar")).toHaveLength(1);
});

test("values that the user has sent without getting an answer don't cause conflicts", () => {
  const sent = { ...mine, city: "Pune ", mobile: "98450 12345", lines: [{ key: "new", price: 600 }] };
  const lines = [{ id: "1", price: 600, total: 600 }];
  const stored = { name: "Silk House\n", city: "Pune ", mobile: "+919845012345", lines };
  const values = { ...before, mobile: "98450 54321" };
  const { edited, conflicts } = mergeStoredChanges({ before, values, unanswered: [sent] }, stored);
  expect([edited.values, conflicts]).toEqual([values, []]);
});
