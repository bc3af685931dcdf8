import { Workbook } from "@cj-tech-master/excelts";
import { expect, test } from "vitest";
import { buildSpreadsheet, parseSpreadsheet, uniqueHeaders } from "./workbook";

/** Writes only those header fields that `readZip` uses. */
function createArchive(files: Record<string, string>): Buffer {
  const contents: Buffer[] = [];
  const entries = Object.entries(files).map(([path, content]) => {
    const offset = contents.reduce((length, { length: more }) => length + more, 0);
    const [name, bytes] = [Buffer.from(path), Buffer.from(content)];
    const header = Buffer.alloc(30);
    header.writeUInt16LE(name.length, 26);
    contents.push(header, name, bytes);
    const entry = Buffer.alloc(46);
    entry.write("PK\x01\x02", "latin1");
    entry.writeUInt32LE(bytes.length, 20);
    entry.writeUInt32LE(bytes.length, 24);
    entry.writeUInt16LE(name.length, 28);
    entry.writeUInt32LE(offset, 42);
    return Buffer.concat([entry, name]);
  });
  const end = Buffer.alloc(22);
  end.write("PK\x05\x06", "latin1");
  end.writeUInt32LE(Buffer.concat(contents).length, 16);
  return Buffer.concat([...contents, ...entries, end]);
}

async function createWorkbook(rows: Parameters<ReturnType<Workbook["addWorksheet"]>["addRow"]>[0][]) {
  const workbook = new Workbook();
  const sheet = workbook.addWorksheet("Clients");
  for (const row of rows) sheet.addRow(row);
  workbook.addWorksheet("Notes").addRow(["not read"]);
  return workbook.xlsx.writeBuffer();
}

test("cells are read as the user sees them", async () => {
  const bytes = await createWorkbook([
    [],
    ["Name", "Mobile", "Fee", "Name"],
    [{ richText: [{ text: "Mehta " }, { text: "& Co" }] }, 9820012345, { formula: "1-1", result: 0 }],
    ["", null],
    [" ", { text: "a@b.in", hyperlink: "mailto:a@b.in" }, { formula: "1>2", result: false }, "Rao", "more"],
    [new Date("1970-01-01T12:00:00Z"), { error: "#N/A" }, { formula: "A1", result: { error: "#REF!" } }],
  ]);
  expect(await parseSpreadsheet(bytes, "xlsx")).toEqual({
    headers: ["Name", "Mobile", "Fee", "Name_1", "Column E"],
    rows: [
      { Name: "Mehta & Co", Mobile: 9820012345, Fee: 0 },
      { Name: " ", Mobile: "a@b.in", Fee: false, Name_1: "Rao", "Column E": "more" },
      { Name: 25569.5 },
    ],
    rowNumbers: [3, 5, 6],
  });
  const names = uniqueHeaders(["Name", undefined, " Name ", "Name_1", 7, ...Array(22).fill("")]);
  expect(names.slice(0, 6)).toEqual(["Name", "Column B", "Name_1", "Name_1_1", "7", "Column F"]);
  expect(names.at(-1)).toBe("Column AA");
});

test.each([
  ["0000", 42, "0042"],
  ["000000;@", 411004, "411004"],
  ['"CL-"0000', 43, "CL-0043"],
  ["\\C\\L\\-0", 43, "CL-43"],
  ["#,##0", 1499.5, 1499.5],
  ["0000", 1499.5, 1499.5],
  ["0", 3, 3],
  ['0 "days"', 3, 3],
  ['"₹ "0', 1500, 1500],
  ["0.00%", 0.18, 0.18],
  ["General", 1500 * 1.1, 1650],
])("with the number format %s, the stored number %d is read as %j", async (numFmt, value, read) => {
  const workbook = new Workbook();
  const sheet = workbook.addWorksheet("Clients");
  sheet.addRow(["Code"]);
  sheet.addRow([value]).getCell(1).numFmt = numFmt;
  expect((await parseSpreadsheet(await workbook.xlsx.writeBuffer(), "xlsx")).rows).toEqual([{ Code: read }]);
});

test("formatted cells without a value are ignored", async () => {
  const workbook = new Workbook();
  workbook.properties.date1904 = true;
  const sheet = workbook.addWorksheet("Clients");
  sheet.addRow(["Name & Co", "Since", "Address", "City"]);
  sheet.addRow(["Rao", new Date("2027-01-05")]);
  for (let row = 1; row < 21_000; row++) sheet.getCell(row, 2).numFmt = "dd/mm/yyyy";
  sheet.mergeCells("A2:A4");
  sheet.mergeCells("C2:D2");
  sheet.getCell("C2").value = "1 MG Road, Pune";
  sheet.getCell("B4").value = new Date("2027-01-06");
  expect((await parseSpreadsheet(await workbook.xlsx.writeBuffer(), "xlsx")).rows).toEqual([
    { "Name & Co": "Rao", Since: 46392, Address: "1 MG Road, Pune" },
    { "Name & Co": "Rao", Since: 46393 },
  ]);
});

test("reads the XML variants of different programs", async () => {
  const createRelationship = (id: string, kind: string, target: string) =>
    `<Relationship Id="${id}" Type="http://relations/${kind}" Target="${target}"/>`;
  const bytes = createArchive({
    "_rels/.rels": `<Relationships>${createRelationship("1", "officeDocument", "book/main.xml")}</Relationships>`,
    "book/_rels/main.xml.rels": `<Relationships>${createRelationship("a", "worksheet", "lists.xml")}
      ${createRelationship("b", "worksheet", "/book/sheets/1.xml")}${createRelationship("c", "sharedStrings", "./words.xml")}</Relationships>`,
    "book/main.xml": `<x:workbook><x:sheets><x:sheet name="Lists" state="hidden" rel:id="a"/>
      <x:sheet name='Clients' rel:id='b'/></x:sheets></x:workbook>`,
    "book/lists.xml": "<worksheet><sheetData><row><c><v>1</v></c></row></sheetData></worksheet>",
    "book/words.xml": `<x:sst><x:si><x:t>Name</x:t></x:si><x:si>
      <x:t>1 MG Road_x000D_\nPune</x:t></x:si><x:si><x:t><![CDATA[Rao & <Co>]]></x:t></x:si></x:sst>`,
    "book/sheets/1.xml": `<x:worksheet><x:sheetData><!-- <x:row><x:c><x:v>0</x:v></x:c></x:row> -->
      <x:row><x:c t='s'><x:v>0</x:v></x:c><x:c t="inlineStr"><x:is><x:t>Address</x:t></x:is></x:c>
        <x:c t="str"><x:f>"Since"</x:f><x:v>Since</x:v></x:c></x:row>
      <x:row><x:c t="s"><x:v>2</x:v></x:c><x:c t="s"><x:v>1</x:v></x:c>
        <x:c t="d"><x:v>2027-01-05T00:00:00</x:v></x:c></x:row></x:sheetData></x:worksheet>`,
  });
  expect((await parseSpreadsheet(bytes, "xlsx")).rows).toEqual([
    { Name: "Rao & <Co>", Address: "1 MG Road\r\nPune", Since: 46392 },
  ]);
});

test.each([
  ["rows", "csv", () => "a\n".repeat(20_002)],
  ["fields", "csv", () => ",".repeat(2_000_001)],
  ["characters after decompression", "xlsx", () => createWorkbook([["a".repeat(50_000_001)]])],
] as const)("too many %s are refused with a clear message", async (_, kind, content) =>
  expect(parseSpreadsheet(Buffer.from(await content()), kind)).rejects.toThrow("too large"),
);

test("the error says why a workbook can't be read", async () => {
  const createOldWorkbook = (content: string) =>
    Buffer.concat([Buffer.from("d0cf11e0a1b11ae1", "hex"), Buffer.from(content, "utf16le")]);
  const chartsAlone = createArchive({
    "_rels/.rels": `<Relationships><Relationship Id="1" Type="http://relations/officeDocument" Target="main.xml"/></Relationships>`,
    "main.xml": "<workbook><sheets/></workbook>",
  });
  for (const [bytes, reason] of [
    [createOldWorkbook("Root Entry EncryptedPackage"), "has a password"],
    [createOldWorkbook("Root Entry Workbook"), "old .xls format"],
    [chartsAlone, "no visible sheet with data"],
    [Buffer.from("<table><tr><td>Name</td></tr></table>"), "isn't an Excel workbook"],
  ] as const) {
    await expect(parseSpreadsheet(bytes, "xlsx")).rejects.toThrow(reason);
  }
  // A wrong file extension makes no difference.
  await expect(parseSpreadsheet(createOldWorkbook("Workbook"), "csv")).rejects.toThrow("old .xls format");
});

test.each([
  ["an empty sheet", []],
  ["a sheet with only a header row", ["Name"]],
])("%s has no rows", async (_, headers) =>
  expect(await parseSpreadsheet(await createWorkbook([headers]), "xlsx")).toEqual({
    headers,
    rows: [],
    rowNumbers: [],
  }),
);

test("the columns are the fields of all records together", async () => {
  const records = [
    { Name: "=1+1", PAN: "AAACM1234F" },
    { Fee: 0, PAN: null, Name: "शर्मा <\u0001>" },
  ];
  expect((await parseSpreadsheet(await buildSpreadsheet(records, "Services"), "xlsx")).rows).toEqual([
    { Name: "=1+1", PAN: "AAACM1234F" },
    { Fee: 0, Name: "शर्मा <>" },
  ]);
  expect((await parseSpreadsheet(await buildSpreadsheet([], "Services"), "xlsx")).rows).toEqual([]);
});
