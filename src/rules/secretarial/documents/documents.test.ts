import { expect, test } from "vitest";
import { createRulesContext } from "@/rules/secretarial/testing";
import { dayOf, fmtT, longD, oneLine, ph } from "./blocks";
import { draftOptions, draftProblems } from "./drafts";
import { fitColumns } from "./fitColumns";
import {
  clampBox,
  defaultBox,
  fitBox,
  landscapeBox,
  letterheadNamePt,
  moveBox,
  resizeBox,
} from "./letterheadGeometry";
import { letterheadData, lhName, resolveLetterhead, savedLetterheads } from "./letterheads";
import { blocksToPdfInput } from "./pdfRequest";
import { SIGNATURE_ONLY, signAuto } from "./signing";

test("dates, times and addresses are formatted for documents", () => {
  expect(["00:05", "12:00", "23:59", "9:30", "", "noon"].map(fmtT)).toEqual([
    "12:05 AM",
    "12:00 PM",
    "11:59 PM",
    "9:30 AM",
    "",
    "",
  ]);
  expect(["2025-04-05", "2027-01-01", "2025-13-01", "soon", undefined].map(longD)).toEqual([
    "5 April 2025",
    "1 January 2027",
    "",
    "",
    "",
  ]);
  expect(["2027-01-01", "0002-01-01", ""].map(dayOf)).toEqual(["Friday", "Tuesday", ""]);
  expect(["12 MG Road,\nPune", " A \r\n\n  B\vC, ", ""].map(oneLine)).toEqual([
    "12 MG Road, Pune",
    "A, B, C,",
    "",
  ]);
  expect(ph(" x ", "Name", { b: true })).toEqual(["x", { b: true }]);
  expect(ph("  ", "Name", { b: true })).toEqual(["[Name]", { b: true, ph: true }]);
});

const NAME_CHANGE = {
  event: "Amendment",
  amendType: "Change of name",
  oldName: "Old Ltd",
  newName: "New Ltd",
};

test("a letterhead shows the name on its date, and a former name for two years", () => {
  const ctx = createRulesContext({ moa: [{ ...NAME_CHANGE, date: "2026-03-15" }] }, { name: "Master Ltd" });
  const namesOn = (on: string) => {
    const { name, former } = letterheadData(ctx, on);
    return [name, former];
  };
  expect(namesOn("2026-03-14")).toEqual(["Old Ltd", ""]);
  expect(namesOn("2026-03-15")).toEqual(["New Ltd", "Old Ltd"]);
  expect(namesOn("2028-03-15")).toEqual(["New Ltd", "Old Ltd"]);
  expect(namesOn("2028-03-16")).toEqual(["New Ltd", ""]);
  expect(lhName(ctx, "2026-03-14")).toBe("OLD LTD");
  expect(letterheadData(createRulesContext({}, { name: "Master Ltd", website: "m.example" }))).toMatchObject({
    name: "Master Ltd",
    lines: ["Website: m.example"],
    missing: ["registered office address", "CIN", "email ID", "mobile number"],
  });
});

test("a designed letterhead takes missing details from the registers, even after a backup with invalid values", () => {
  const picture = "data:image/png;base64,AAAA";
  const { list, defaultId } = savedLetterheads({
    letterheads: [
      {
        id: "a",
        name: 5,
        layout: "left",
        address: "2 Hill Road",
        showCin: false,
        logo: picture,
        headerBox: { x: 250, y: 150, w: 5, h: 9 },
      },
      {
        id: "b",
        name: "B",
        layout: "wide",
        nameLine: { a: 1 },
        headerImage: "data:image/gif;base64,AAAA",
        logo: picture,
      },
      "nonsense",
      null,
    ],
    defaultLetterhead: "gone",
  });
  expect(list.map(({ id, name, layout }) => [id, name, layout])).toEqual([
    ["a", "", "left"],
    ["b", "B", "center"],
  ]);
  expect(defaultId).toBe("standard");
  const ctx = createRulesContext(
    {},
    { name: "Ltd", address: "1 Old Road,\nPune", cin: "U1", email: "a@b.example" },
  );
  const [a, b] = list.map((saved) => resolveLetterhead(ctx, "2026-01-01", saved));
  expect(a.lines).toEqual(["Office: 2 Hill Road", "Email: a@b.example"]);
  expect(a).toMatchObject({ headerImage: picture, headerBox: { x: 200, y: 99, w: 10, h: 9 } });
  expect(b.lines).toEqual(["Regd Office: 1 Old Road, Pune", "CIN: U1", "Email: a@b.example"]);
  expect([b.name, b.headerImage]).toEqual(["Ltd", undefined]);
  expect(savedLetterheads({ letterheads: { a: 1 }, defaultLetterhead: 3 }).list).toEqual([]);
});

test("images stay on the page without distortion, and names on one line", () => {
  expect(defaultBox(300 / 2000)).toEqual({ x: 12, y: 8, w: 186, h: 28 });
  expect(defaultBox(1)).toEqual({ x: 12, y: 8, w: 186, h: 99 });
  expect(clampBox({ x: -3, y: -1, w: 500, h: 1 })).toEqual({ x: 0, y: 0, w: 210, h: 3 });
  expect(fitBox({ x: 10, y: 8, w: 100, h: 50 }, 1)).toEqual({ x: 35, y: 8, w: 50, h: 50 });
  const footer = { x: 12, y: 8, w: 186, h: 28 };
  expect(moveBox(footer, "bottom", 100, -10.2)).toEqual({ x: 24, y: 18, w: 186, h: 28 });
  expect(moveBox(footer, "top", -100, 500)).toEqual({ x: 0, y: 99, w: 186, h: 28 });
  expect(resizeBox(footer, -93)).toEqual({ x: 12, y: 8, w: 93, h: 14 });
  // In landscape format, the page is 87 mm wider.
  const turned = [footer, { ...footer, x: 10, w: 200 }, { ...footer, w: 40 }, { ...footer, x: 158, w: 40 }];
  expect(turned.map((box) => landscapeBox(box).x)).toEqual([55.5, 48.5, 12, 245]);
  const sizes = [55, 56, 57, 104].map((letters) => letterheadNamePt("x".repeat(letters)));
  expect(sizes).toEqual([14, 13.5, 13.5, 7]);
  expect([81, 152].map((letters) => letterheadNamePt("x".repeat(letters), true))).toEqual([14, 7]);
});

test("directors and the Company Secretary can sign, with their details from the register", () => {
  const appointed = { event: "Appointment", date: "2024-01-01" };
  const ctx = createRulesContext({
    directors: [
      { ...appointed, name: "Asha", din: "1", designation: "Director", address: "1 A" },
      { ...appointed, name: "Ravi", din: "F9", designation: "Company Secretary" },
      { ...appointed, name: "Meera", din: "3", designation: "CFO" },
      { ...appointed, name: "Gone", din: "4", designation: "Director" },
      { name: "Gone", din: "4", event: "Resignation", date: "2025-01-01" },
    ],
  });
  const [signer, , number] = SIGNATURE_ONLY;
  expect(draftOptions(signer, {}, ctx)).toEqual(["Asha", "Ravi"]);
  const values = { signer: "Ravi", signAddr: "typed" };
  signAuto(values, "signDate", ctx);
  expect(values).toEqual({ signer: "Ravi", signAddr: "typed" });
  signAuto(values, "signer", ctx);
  expect(values).toEqual({ signer: "Ravi", signDes: "Company Secretary", signDin: "F9", signAddr: "" });
  expect(number.lab?.(values)).toBe("Membership No.");
});

test("missing fields are reported before other problems", () => {
  const draft = {
    k: "x",
    title: "X",
    fields: [{ sec: "A" }, { k: "who", l: "Person signing (a director)", t: "text" as const }],
    need: () => ["who", "other"],
    check: () => "Wrong.",
    init: () => ({}),
    auto: () => {},
    blocks: () => [],
    file: () => "x",
  };
  expect(draftProblems(draft, { who: " " })).toEqual(["Person signing", "other"]);
  expect(draftProblems(draft, { who: "A", other: "B" })).toEqual(["Wrong."]);
});

test("a list that is too long for a PDF file suggests a Word file", () => {
  const createTable = (length: number) => [
    { kind: "table" as const, cols: [], rows: Array(length).fill([]) },
  ];
  expect(blocksToPdfInput(createTable(5000)).blocks).toHaveLength(1);
  expect(() => blocksToPdfInput(createTable(5001))).toThrow(/5,001 rows.*"Download Word"/);
});

test("a long number makes the other columns of a printed table narrower, and then the font smaller", () => {
  const columns = [{ w: 60 }, { w: 20 }, { w: 20 }];
  const roundedResult = (number: string, width = 200) => {
    const { widths, fontSize } = fitColumns(columns, [["Asha Rao", "10", number]], width, 10);
    return [...widths, fontSize].map(Math.round);
  };
  expect(roundedResult("100")).toEqual([120, 40, 40, 10]);
  expect(roundedResult("99,00,00,000")).toEqual([94, 31, 74, 10]);
  expect(roundedResult("99,00,00,000", 100)).toEqual([27, 18, 55, 7]);
});
