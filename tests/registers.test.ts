import { readFileSync } from "node:fs";
import { join } from "node:path";
import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import { parseSpreadsheet } from "@/main/workbook";
import { addDays, addMonths, fmtD, today } from "@/rules/secretarial/common/dates";
import { startSignedIn } from "./app";
import { findAccessibilityProblems } from "./findAccessibilityProblems";
import { readWordText } from "./readWordText";
import { createSecretarialActions } from "./secretarialActions";

const server = await startTestServer();
const firm = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const { id: companyId } = await firm.call("secretarial.companies.create", {
  name: "Silk House Private Limited",
  cin: "U15490MH2022PTC123456",
  kind: "Private Limited",
  incDate: "2022-05-10",
  data: { small: "No" },
});
const addMeeting = (type: string, date: string, serial?: string) =>
  firm.call("secretarial.records.create", { companyId, register: "meetings", data: { type, date, serial } });
await addMeeting("Board Meeting", "2025-06-10", "BM 1/2025-26");
await addMeeting("AGM", "2025-09-27");
const { page, dataFolder } = await startSignedIn(server, firm.email);

const { dialog, button, field, waitForText, expectFieldValue, openRegister, selectOption, saveEntry } =
  createSecretarialActions(page);
/** The hint below a field. */
const getHint = async (name: string) =>
  page.locator(`[id="${await field(name).getAttribute("aria-describedby")}"]`).innerText();
const getHolderPercentages = async () => {
  await openRegister("Cap table");
  await page.getByRole("row", { name: /100\.00%/ }).waitFor();
  return (await page.getByText(/^\d+\.\d\d%$/).allInnerTexts()).slice(0, -1);
};

test("meetings are numbered automatically, from 1 in each year unless the company numbers them continuously", async () => {
  await button("Secretarial").click();
  await openRegister("Board & general meetings");
  await button("Add entry").click();
  await selectOption("Meeting", "Board Meeting");
  await field("Date of meeting").fill("2025-08-12");
  await expectFieldValue("Serial no.").toBe("BM 2/2025-26");
  await expectFieldValue("Financial year").toBe("2025-26");
  expect(await getHint("Serial no.")).toMatch(/^Auto-filled/);
  expect(await getHint("Financial year")).toMatch(/^Auto-filled/);
  await saveEntry();

  const expectNextSerial = async (serial: string) => {
    await button("Add entry").click();
    await selectOption("Meeting", "Board Meeting");
    await field("Date of meeting").fill("2026-04-10");
    await expectFieldValue("Serial no.").toBe(serial);
    await button("Cancel").click();
  };
  await expectNextSerial("BM 1/2026-27");
  await page.getByRole("combobox", { name: /^Serial number of the meeting/ }).click();
  await page.getByRole("option", { name: "Continuous" }).click();
  await waitForText("Serial numbering saved");
  await expectNextSerial("BM 3/2026-27");

  await page.getByRole("combobox", { name: "Type of meeting" }).click();
  await page.getByRole("option", { name: "AGM" }).click();
  await waitForText("Showing 1 of 3");
  expect(await findAccessibilityProblems(page)).toEqual([]);
});

test("a first director gets the date of incorporation, and the deadlines of annual filings are counted from the AGM", async () => {
  await openRegister("Directors & KMP");
  await button("Add entry").click();
  await selectOption("Type of event", "At the time of incorporation");
  await expectFieldValue("Date of event").toBe("2022-05-10");
  await waitForText("No");
  await field("Name").fill("Meera Pillai");
  await saveEntry();
  await page
    .getByRole("region", { name: "Directors and KMP as on date" })
    .getByText("Meera Pillai")
    .waitFor();
  await button("Directors & KMP Needs attention").waitFor();
  await openRegister("Overview");
  await waitForText("1 / min 2");

  await openRegister("Annual filings");
  await button("Add entry").click();
  await field("Financial year").fill("2024-25");
  await expectFieldValue("AGM held on").toBe("2025-09-27");
  await waitForText("AOC-4 due 27 Oct 2025");
  await waitForText("MGT-7/7A due 26 Nov 2025");
  await button("Cancel").click();
});

test("the total authorised capital in the memorandum is filled in automatically", async () => {
  await openRegister("MoA");
  await button("Add entry").click();
  await selectOption("Event", "Incorporation");
  await field("Number of lines of authorised capital").fill("1");
  await selectOption("Authorised capital 1: type of securities", "Equity Shares");
  await field("Authorised capital 1: number of securities").fill("10000");
  await field("Authorised capital 1: face value per security (₹)").fill("10");
  await expectFieldValue("Total authorised capital (₹)").toBe("100000");
  await saveEntry();
});

test("allotments are numbered automatically, and those above the authorised capital are saved with a warning", async () => {
  await openRegister("Allotments");
  await button("Add entry").click();
  await waitForText("Subscribers to MoA");
  await selectOption("Type of securities", "Equity Shares");
  await field("Name of allottee").fill("Meera Pillai");
  await selectOption("Type of shareholder", "Individual");
  await field("PAN").fill("ABCPP1234F");
  await expectFieldValue("Certificate no.").toBe("1");
  await expectFieldValue("Folio no.").toBe("001");
  await field("Number of securities").fill("5000");
  await expectFieldValue("Distinctive no. from").toBe("1");
  await expectFieldValue("Distinctive no. to").toBe("5000");
  await field("Face value (₹)").fill("10");
  await saveEntry();

  await button("Add entry").click();
  await selectOption("Type of allotment", "Rights");
  await selectOption("Type of securities", "Equity Shares");
  await field("Name of allottee").fill("Dev Rao");
  await selectOption("Type of shareholder", "Individual");
  await field("PAN").fill("ABCPR1234F");
  await field("Date of allotment").fill(addMonths(today(), -1));
  await field("Number of securities").fill("6000");
  await field("Face value (₹)").fill("10");
  await waitForText(/^Paid-up capital after this allotment \(₹1,10,000\) exceeds authorised capital/);
  await saveEntry();
  await waitForText("Saved with 1 issue flagged.");
  expect(await getHolderPercentages()).toEqual(["54.55%", "45.45%"]);
  expect(await findAccessibilityProblems(page)).toEqual([]);
});

test("a certificate must be split before a part of its shares can be transferred", async () => {
  const startTransfer = async (certNo: string) => {
    await openRegister("Transfers");
    await button("Add entry").click();
    await field("Certificate no. of shares transferred").fill(certNo);
  };
  await startTransfer("1");
  await expectFieldValue("Number of securities").toBe("5000");
  await expectFieldValue("Distinctive no. from").toBe("1");
  await expectFieldValue("Distinctive no. to").toBe("5000");
  await waitForText("Meera Pillai");
  await field("Number of securities").fill("2000");
  await selectOption("Whether new certificate is issued upon share transfer?", "Yes");
  await dialog.getByRole("button", { name: "Add entry" }).click();
  await waitForText("Certificate 1 covers 5,000 shares. Split it first to transfer 2,000 shares.");
  await button("Cancel").click();

  await openRegister("Share certificates");
  await button("Record split / consolidation / replacement").click();
  await selectOption("Event", "Split");
  await field("Date of issue of new certificate(s)").fill(today());
  await field("Original certificate no. surrendered / cancelled").fill("1");
  await field("Number of resulting certificates").fill("2");
  for (const [result, no] of ["3", "4"].entries()) {
    await expectFieldValue(`Resulting certificate ${result + 1} – number`).toBe(no);
    await expectFieldValue(`Resulting certificate ${result + 1} – number of securities`).toBe("2500");
  }
  await saveEntry();

  await startTransfer("3");
  await field("Transfer deed (SH-4) executed on").fill(today());
  await selectOption("Transferee", "Others");
  await field("Name of transferee").fill("Zoya Khan");
  await selectOption("Type of shareholder", "Individual");
  await selectOption("Whether new certificate is issued upon share transfer?", "Yes");
  await expectFieldValue("New certificate no. (to transferee)").toBe("5");
  await expectFieldValue("Transferee folio").toBe("003");
  await saveEntry();
  expect(await getHolderPercentages()).toEqual(["54.55%", "22.73%", "22.73%"]);

  await openRegister("Share certificates");
  await page.getByRole("row", { name: /^A 1 Meera Pillai .* Split into 2 Cancelled/ }).click();
  await page
    .getByRole("region", { name: "History of certificate 1" })
    .getByText("certificate 3 (Split)")
    .waitFor();
  for (const no of ["3", "4", "5"]) await page.getByRole("row", { name: new RegExp(`^A ${no} `) }).waitFor();
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await button("Report (Excel)").click();
  await waitForText("Excel report saved");
  const report = readFileSync(
    join(dataFolder, "downloads", "silk-house-private-limited-share-certificates-report.xlsx"),
  );
  expect(JSON.stringify(await parseSpreadsheet(report, "xlsx"))).toContain(
    `4. Event 2 – Split + Transfer of shares (${fmtD(today())})`,
  );
  await openRegister("Demat & ISIN");
  await waitForText(/^Demat account not recorded for 3 shareholders:/);
});

test("the cap table can be signed by a selected person, and can show an earlier date", async () => {
  await openRegister("Cap table");
  await button("Download Word").click();
  await dialog.getByRole("button", { name: "Download Word" }).click();
  await waitForText(/^Please fill in: Person signing/);
  await selectOption("Person signing the document (a director or the Company Secretary)", "Meera Pillai");
  await field("Designation").fill("Director");
  await field("DIN").fill("06214478");
  await field("Residential address").fill("12 MG Road, Pune");
  await dialog.getByRole("button", { name: "Download Word" }).click();
  await waitForText("Word file saved");
  const name = `silk-house-private-limited-cap-table-${today()}.docx`;
  const text = await readWordText(readFileSync(join(dataFolder, "downloads", name)), "word/document.xml");
  // The last rows of the table stay on the same page as the signature.
  expect(text).toMatch(/<w:keepNext\/>.*Total.*<w:cantSplit\/>.*For and on behalf of .*<\/w:tbl>/s);

  await page.getByLabel("As on").fill(addDays(addMonths(today(), -1), -1));
  await expect.poll(() => page.getByText("100.00%").count()).toBe(2);
});

test("an allotment can be added with the keyboard alone", async () => {
  const press = async (...keys: string[]) => {
    for (const key of keys) await page.keyboard.press(key);
  };
  /** Presses Tab until this field or button has the focus. Fails if it is more than a few elements away. */
  const tabTo = async (name: string) => {
    for (let count = 0; count < 12; count += 1) {
      const hasFocus = await page
        .getByLabel(name, { exact: true })
        .or(button(name))
        .last()
        .evaluate((element) => element === document.activeElement);
      if (hasFocus) return;
      await press("Tab");
    }
    throw new Error(`"${name}" is too far away.`);
  };
  await openRegister("Classes");
  await page
    .getByRole("navigation", { name: "Registers" })
    .getByRole("button", { name: "Allotments" })
    .press("Enter");
  await tabTo("Add entry");
  await press("Enter");
  await dialog.waitFor();
  await tabTo("Type of securities");
  await press("Enter", "E", "Enter");
  await tabTo("Name of allottee");
  await page.keyboard.type("Nisha Shah");
  await press("Enter");
  await page.getByRole("row", { name: "Nisha Shah" }).waitFor();
});
