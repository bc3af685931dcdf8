import { expect, test } from "vitest";
import { type Column, matchColumns } from "./columns";

const columns: Column[] = [
  { heading: "Client ID", isRequired: true },
  { heading: "Business Entity", aliases: ["Constitution"], isRequired: true },
  { heading: "Mobile No", aliases: ["Mobile", "Phone"] },
  { heading: "Out of Pocket Expenses" },
];

/** Returns the matching heading of each column. */
function match(...headings: string[]) {
  const { headingsByColumn, ...rest } = matchColumns(columns, headings);
  return {
    ...rest,
    names: Object.fromEntries([...headingsByColumn].map(([{ heading }, [first]]) => [heading, first])),
  };
}

test.each([
  ["Client ID", ["CLIENT-ID", "ClientIDs *", "Client's ID", "client id"]],
  ["Business Entity", ["business entities", "businessentity", "Constitution:"]],
  ["Mobile No", ["Mobile Number", "MOBILE NOS.", "phones", " Mobile "]],
  ["Out of Pocket Expenses", ["Out-of-pocket expense"]],
])("the column %s can also be called %j", (heading, names) => {
  for (const name of names) expect(match(name)).toMatchObject({ names: { [heading]: name }, unused: [] });
});

test("the exact heading wins, else the leftmost matching one, and the others are reported as unused", () => {
  const { names, unused } = match("Phone", "Mobile", "Mobile No_1", "constitution", "Remarks");
  expect(names).toEqual({ "Mobile No": "Phone", "Business Entity": "constitution" });
  expect(unused).toEqual(["Mobile", "Mobile No_1", "Remarks"]);
  expect(match("Phone", "MOBILE NO").names).toEqual({ "Mobile No": "MOBILE NO" });
  expect(match("Mobile no.", "Mobile No").names).toEqual({ "Mobile No": "Mobile No" });
});
