import { expect, test } from "vitest";
import { clientToExportRow, mapRow } from "./clientSpreadsheet";

const row = { "Client ID": "CL-0042", "Business Name": "Bhandari & Mehta", "Business Entity": "Trust" };

test.each([
  {
    what: "no legal name",
    row,
    expected: {
      input: {
        clientCode: "CL-0042",
        businessName: "Bhandari & Mehta",
        legalName: "Bhandari & Mehta",
        businessEntity: "Trust",
      },
    },
  },
  {
    what: "numbers and unknown columns",
    row: {
      ...row,
      "Client ID": 42,
      "Legal Name": " B. & M. ",
      "Mobile No": 9820012345,
      "Pin code": 411004,
      City: "  ",
      GSTIN: "Unregistered supplier",
      "Created On": "2026-04-01",
      Status: "Inactive",
      Remarks: "old friend",
    },
    expected: {
      input: {
        clientCode: "42",
        businessName: "Bhandari & Mehta",
        legalName: "B. & M.",
        mobile: "9820012345",
        pincode: "411004",
        businessEntity: "Trust",
      },
    },
  },
  {
    what: "several missing values",
    row: { City: "Pune" },
    expected: { error: "Missing Client ID." },
  },
  {
    what: "a value that is only a space",
    row: { ...row, "Business Entity": " " },
    expected: { error: "Missing Business Entity." },
  },
])("imports or refuses a row with $what", ({ row, expected }) => {
  expect(mapRow(row, 7)).toEqual({ rowNumber: 7, ...expected });
});

test("an exported client has every column, and can be imported again", () => {
  const { input } = mapRow({ ...row, Email: "office@bhandarimehta.example", "Pin code": "411004" }, 1) as {
    input: object;
  };
  const client = {
    ...input,
    id: "1",
    status: "Active",
    creationDate: "2026-04-01",
    currency: "Rupees",
  } as Parameters<typeof clientToExportRow>[0];
  const exported = clientToExportRow(client);
  expect(Object.keys(exported)).toHaveLength(20);
  expect(exported).toMatchObject({ "Created On": "2026-04-01", Status: "Active", GSTIN: undefined });
  expect(mapRow(JSON.parse(JSON.stringify(exported)), 1)).toEqual({
    rowNumber: 1,
    input: { ...input, currency: "Rupees" },
  });
});
