import { expect, test } from "vitest";
import { type Column, matchColumns } from "./columns";

const columns: Column[] = [
  { heading: "Client ID", isRequired: true },
  { heading: "Business Entity", aliases: ["Constitution"], isRequired: true },
  { heading: "Mobile No", aliases: ["Mobile", "Phone"] },
  { heading: "Out of Pocket Expenses" },
];

/** What each column is called in a sheet with these headings. */
function match(...headings: string[]) {
  const { names, ...rest } = matchColumns(columns, headings);
  return { ...rest, names: Object.fromEntries([...names].map(([{ heading }, [first]]) => [heading, first])) };
}

test.each([
  ["Client ID", ["CLIENT-ID", "ClientIDs *", "Client's ID", "client id"]],
  ["Business Entity", ["business entities", "businessentity", "Constitution:"]],
  ["Mobile No", ["Mobile Number", "MOBILE NOS.", "phones", " Mobile "]],
  ["Out of Pocket Expenses", ["Out-of-pocket expense"]],
])("%s is also called %j", (heading, names) => {
  for (const name of names) expect(match(name)).toMatchObject({ names: { [heading]: name }, unused: [] });
});

test("of several that fit, Kavlo's own heading wins, else the left one, and the others are told", () => {
  const { names, unused } = match("Phone", "Mobile", "Mobile No_1", "constitution", "Remarks");
  expect(names).toEqual({ "Mobile No": "Phone", "Business Entity": "constitution" });
  expect(unused).toEqual(["Mobile", "Mobile No_1", "Remarks"]);
  expect(match("Phone", "MOBILE NO").names).toEqual({ "Mobile No": "MOBILE NO" });
  expect(match("Mobile no.", "Mobile No").names).toEqual({ "Mobile No": "Mobile No" });
});
