import { expect, test } from "vitest";
import type { SecretarialTemplate } from "@/contract/secretarialTemplates";
import type { RulesContext } from "@/rules/secretarial/common/model";
import { createRulesContext } from "@/rules/secretarial/testing";
import type { DocBlock } from "./blocks";
import {
  type DraftDef,
  type DraftValues,
  draftOptions,
  draftProblems,
  isField,
  OTHER_PERSON,
  setDraftValue,
  updateFromRegisters,
  valuesFromRegisters,
} from "./drafts";
import { GST_RESOLUTION } from "./gstResolution";
import { HOLDERS_LIST } from "./holdersList";
import { customPlaceholders, templateToDraft } from "./templates";

const appointed = { event: "Appointment", date: "2024-01-01", designation: "Director" };
const ctx = createRulesContext(
  {
    directors: [
      { ...appointed, name: "Asha Rao", din: "01", salutation: "Smt.", address: "1 A Road\nPune" },
      { ...appointed, name: "Ravi Nair", din: "02", salutation: "Mr." },
    ],
    classes: [{ name: "Class B", secType: "Equity Shares", fv: "100" }],
    allot: [
      {
        allotDate: "2024-02-01",
        secType: "Equity Shares",
        qty: "600",
        fv: "10",
        allottee: "Asha Rao",
        folio: "10",
      },
      {
        allotDate: "2024-02-01",
        secType: "Equity Shares",
        secClass: "Class B",
        qty: "400",
        fv: "10",
        allottee: "Ravi Nair",
        folio: "2",
      },
      { allotDate: "2024-02-01", secType: "Debentures", qty: "5", allottee: "Deccan Bank", folio: "3" },
    ],
  },
  { name: "Silk House Pvt Ltd", address: "12 MG Road,\nPune" },
);

/** Returns the values of a draft after the user has typed some of them. */
function fillInDraft(def: DraftDef, typed: DraftValues, rulesContext: RulesContext = ctx): DraftValues {
  return Object.entries(typed).reduce(
    (values, [key, value = ""]) => setDraftValue(def, values, key, value, rulesContext),
    def.init(rulesContext),
  );
}
/** Converts blocks to text, with stars around bold text. */
const blocksToText = (blocks: readonly DocBlock[]) =>
  blocks.map((block) =>
    block.kind === "table"
      ? block.rows
      : (block.bullet ? "• " : "") +
        block.runs.map(([text, { b, ph } = {}]) => (b && !ph ? `*${text}*` : text)).join(""),
  );

test("the GST resolution takes values from the registers, and reports the missing ones", () => {
  const values = fillInDraft(GST_RESOLUTION, { mDate: "2027-01-01", state: "Maharashtra", sig: "Asha Rao" });
  expect(values).toMatchObject({ mDay: "Friday", venue: "12 MG Road, Pune", sigSal: "Smt.", sigDin: "01" });
  const [heading] = blocksToText(GST_RESOLUTION.blocks(values, ctx));
  expect(heading).toBe(
    "*CERTIFIED TRUE COPY OF THE RESOLUTION PASSED AT THE MEETING OF THE BOARD OF DIRECTORS OF **SILK HOUSE PVT LTD** HELD ON **FRIDAY, 1 JANUARY 2027** AT *[TIME]* AT **12 MG ROAD, PUNE*",
  );
  const text = blocksToText(GST_RESOLUTION.blocks(values, ctx)).join("\n");
  expect(text).toContain("Smt. Asha Rao, Director (DIN: 01), be and is hereby appointed");
  expect(text).toContain("signed by any Director of the Company");
  expect(draftProblems(GST_RESOLUTION, values)).toEqual([
    "Time of the board meeting",
    "Person signing the resolution",
    "Designation",
    "DIN",
    "Residential address",
  ]);
});

test("a correction in the registers updates a draft, except for typed values", () => {
  const values = fillInDraft(GST_RESOLUTION, {
    sig: "Asha Rao",
    signer: "Asha Rao",
    signDes: "Chair",
    place: "A mill",
  });
  const corrected = createRulesContext(
    { directors: [{ ...appointed, name: "Asha Rao", din: "07", address: "2 B Road" }] },
    { address: "14 MG Road" },
  );
  const [before, now] = [ctx, corrected].map((rulesContext) =>
    valuesFromRegisters(GST_RESOLUTION, values, rulesContext),
  );
  expect(updateFromRegisters(values, before, now)).toMatchObject({
    ...{ sigDin: "07", signDin: "07", signAddr: "2 B Road", venue: "14 MG Road" },
    ...{ signDes: "Chair", place: "A mill" },
  });
});

test("a director's title is the first option, even if the firm has removed it from its list", () => {
  const title = GST_RESOLUTION.fields.filter(isField).find(({ k }) => k === "sigSal")!;
  expect(draftOptions(title, { sig: "Asha Rao" }, ctx)).toEqual(["Smt.", "Mr.", "Ms.", "Mrs.", "Dr."]);
  expect(draftOptions(title, { sig: "Ravi Nair" }, ctx)[0]).toBe("Mr.");
});

test("a signatory who isn't a director is identified by their PAN", () => {
  const signed = { mDate: "2027-01-01", mTime: "11:00", state: "Goa", signer: "Asha Rao" };
  const other = { ...signed, sig: OTHER_PERSON, sigName: "Meera Pillai", sigDes: "Accountant" };
  const values = fillInDraft(GST_RESOLUTION, { ...other, sigPan: "abcde1234f" });
  expect(draftProblems(GST_RESOLUTION, values)).toEqual([]);
  expect(blocksToText(GST_RESOLUTION.blocks(values, ctx)).join("\n")).toContain(
    "Mr./Ms. Meera Pillai, Accountant (PAN: ABCDE1234F)",
  );
  expect(draftProblems(GST_RESOLUTION, { ...values, sigPan: "ABC" })).toEqual([
    "The PAN is not in the format AAAAA9999A.",
  ]);
});

test("a list of holders shows the holders on its date, with percentages of all classes", () => {
  const createList = (typed: DraftValues) => {
    const blocks = blocksToText(HOLDERS_LIST.blocks(fillInDraft(HOLDERS_LIST, typed), ctx));
    return [blocks[0], blocks[2]];
  };
  expect(createList({ asOf: "2027-01-01" })).toEqual([
    "*LIST OF EQUITY SHAREHOLDERS OF SILK HOUSE PVT LTD AS ON **1 JANUARY 2027*",
    [
      ["1", "Ravi Nair", "Equity Shares", "Class B", "400", "100", "40,000", "40.00%"],
      ["2", "Asha Rao", "Equity Shares", "—", "600", "10", "6,000", "60.00%"],
    ],
  ]);
  expect(createList({ asOf: "2027-01-01", secClass: "Class B" })).toEqual([
    "*LIST OF EQUITY SHAREHOLDERS (CLASS B) OF SILK HOUSE PVT LTD AS ON **1 JANUARY 2027*",
    [["1", "Ravi Nair", "Equity Shares", "Class B", "400", "100", "40,000", "40.00%"]],
  ]);
  expect(createList({ secClass: "Class B", secType: "All other securities", asOf: "" })).toEqual([
    "*LIST OF OTHER SECURITY HOLDERS OF SILK HOUSE PVT LTD AS ON *[DATE]",
    [["1", "Deccan Bank", "Debentures", "—", "5", "—", "—", "100.00%"]],
  ]);
  expect(createList({ asOf: "2024-01-31" })[1]).toBe(
    "No holders of these securities are recorded as on this date.",
  );
  expect(HOLDERS_LIST.file({ secType: "Preference Shares", secClass: "A" })).toBe(
    "preference-shares-class-a-holders",
  );
});

const createTemplate = (fields: Partial<SecretarialTemplate>): SecretarialTemplate => ({
  id: "t1",
  version: 1,
  title: "Bank account",
  kind: "Board resolution",
  subject: "",
  body: "",
  fields: [],
  createdAt: "",
  updatedAt: "",
  ...fields,
});

test("a template's text becomes paragraphs and bullets with filled placeholders", () => {
  const def = templateToDraft(
    createTemplate({
      subject: "Account with {{ bank_name }}",
      body: `“RESOLVED FURTHER THAT **{{bank_name}}** be told,
and RESOLVED THAT 2 * 3:
- {{signatory_name}}, {{constructor}}
• {{Bank}} {{meeting_time}}
  
  
Done. `,
      fields: [{ k: "bank_name", l: "Bank name", t: "text" }],
    }),
  );
  const bodyText = (typed: DraftValues) =>
    blocksToText(def.blocks(fillInDraft(def, typed), ctx)).slice(2, -11);
  expect(bodyText({ signer: "Asha Rao", f_bank_name: " Deccan Bank " })).toEqual([
    "*Subject: Account with **Deccan Bank*",
    "",
    "“*RESOLVED FURTHER THAT* *Deccan Bank* be told, and RESOLVED THAT 2 * 3:",
    "• Asha Rao, [constructor]",
    "• {{Bank}} [meeting time]",
    "",
    "Done.",
    "",
  ]);
  expect(bodyText({})[0]).toBe("*Subject: Account with *[Bank name]");
  expect(draftProblems(def, def.init(ctx)).slice(0, 3)).toEqual([
    "Date of the meeting",
    "Time of the meeting",
    "Bank name",
  ]);
});

test("a resolution by circulation has a date and no meeting", () => {
  const def = templateToDraft(createTemplate({ kind: "Resolution by circulation", title: "बैंक" }));
  expect(blocksToText(def.blocks(fillInDraft(def, { mDate: "2027-01-01" }), ctx))[0]).toBe(
    "*CERTIFIED TRUE COPY OF THE RESOLUTION PASSED BY CIRCULATION BY THE BOARD OF DIRECTORS OF **SILK HOUSE PVT LTD** ON **1 JANUARY 2027*",
  );
  expect(def.need({}).slice(0, 2)).toEqual(["mDate", "signer"]);
  expect(def.file({})).toBe("resolution");
});

test("a template needs fields only for placeholders that aren't filled in automatically", () => {
  expect(customPlaceholders("{{bank}}", "{{ cin }} {{branch}} {{ bank }} {{9x}}")).toEqual([
    "bank",
    "branch",
  ]);
});
