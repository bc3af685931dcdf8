import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { startTestServer } from "@server/testing";
import type { ElectronStandIn } from "@stand-in/standIn";
import { expect, test } from "vitest";
import { addDays, fmtD, today } from "@/rules/secretarial/common/dates";
import { startSignedIn } from "./app";
import { findAccessibilityProblems } from "./findAccessibilityProblems";
import { signIn, signOut } from "./signIn";

const server = await startTestServer();
const firm = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const { electron, page, dataFolder } = await startSignedIn(server, firm.email);
await page.clock.install();
await page.reload();
const CIN = "U15490MH2019PTC123456";

const button = (name: string) => page.getByRole("button", { name, exact: true });
const sees = (text: string | RegExp) => page.getByText(text, { exact: true }).first().waitFor();
const field = (name: string) => page.getByRole("dialog").getByLabel(name, { exact: true });
const required = (name: string) => field(`${name} *`);
const tab = (name: string) =>
  page.getByRole("navigation", { name: "Registers" }).getByRole("button", { name, exact: true });
async function pick(name: string, option: string) {
  await page.getByRole("dialog").getByRole("combobox", { name }).click();
  await page.getByRole("option", { name: option, exact: true }).click();
}
/** Answers the next file dialog. */
const choose = (...paths: string[]) =>
  electron.evaluate(
    (electron: unknown, paths) => (electron as ElectronStandIn).standIn.answerNextDialog(paths),
    paths,
  );
const downloaded = (name: string) => readFileSync(join(dataFolder, "downloads", name), "utf8");
const companies = async () => (await firm.call("secretarial.companies.list", {})).items;
const charges = async () => {
  const [{ id: companyId }] = await companies();
  return (await firm.call("secretarial.records.list", { companyId, register: "charges" })).items;
};

test("a company comes in once, with its CIN in capitals", async () => {
  await button("Secretarial").click();
  await button("Add company").click();
  await required("Company name").fill("Silk House Private Limited");
  await required("CIN").fill(" u15490mh2019ptc123456");
  await required("CIN").press("Space");
  await field("Has foreign shareholders?").press("n");
  await field("Has foreign shareholders?").press("n");
  expect(await field("Has foreign shareholders?").innerText()).toBe("No");
  await field("Website address (if any)").fill("silk");
  await button("Add company").click();
  await sees("Enter a valid website address, for example www.example.com.");
  await field("Website address (if any)").fill("");
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await button("Add company").click();
  await sees("Company added");
  await sees(CIN);
  expect(await tab("Overview").getAttribute("aria-current")).toBe("page");

  await button("New company").click();
  await required("Company name").fill("Another");
  await required("CIN").fill(CIN);
  await button("Add company").click();
  await sees(`Another company already has the CIN ${CIN}.`);
  await button("Cancel").click();
});

test("an amendment of the articles asks for its filing until that is late", async () => {
  await tab("AoA").click();
  await button("Add entry").click();
  await pick("Event", "Amendment");
  await field("Date of special resolution").fill(addDays(today(), -30));
  await sees("0d left");
  await button("Add entry").last().click();
  await page.getByRole("row", { name: `0/2 MGT-14 due ${fmtD(today())}` }).waitFor();
  await tab("AoA 1").waitFor();

  await button("Edit").click();
  await field("Date of special resolution").fill(addDays(today(), -45));
  await sees("15d overdue");
  await button("Save changes").click();
  await tab("AoA Needs attention").waitFor();
  expect(await findAccessibilityProblems(page)).toEqual([]);

  await button("Export CSV").click();
  await sees("CSV exported");
  const lines = downloaded("silk-house-private-limited-articles-of-association.csv").split("\n");
  expect(lines).toEqual([
    "Event,Effective date,Date of special resolution,Reason for amendment,MGT-14 filed on,Documents uploaded,Documents required,Status,Checks",
    `Amendment,,${addDays(today(), -45)},,,0,2,MGT-14 overdue,`,
  ]);
});

test("a book that stays open overnight counts its deadlines from the new day", async () => {
  await tab("Overview").click();
  await sees("15d late");
  await page.clock.setSystemTime(`${addDays(today(), 1)}T12:00:00`);
  // As at midnight, all is loaded again and nothing has changed.
  await firm.call("secretarial.templates.create", {
    title: "Bank account",
    kind: "Board resolution",
    subject: "",
    body: "RESOLVED THAT",
    fields: [],
  });
  await sees("16d late");
  await page.clock.setSystemTime(Date.now());
});

test("a document of a new entry saves the entry first", async () => {
  await tab("Charges").click();
  await button("Add entry").click();
  await pick("Charge creation", "Creation");
  await field("Date of creation / modification / satisfaction").fill(today());
  await field("Charge ID").fill("C-1");
  await field("Charge holder").fill("Deccan Union Bank");
  await pick("Type of charge", "Normal charge (CHG-1)");
  await field("Amount secured (₹)").fill("lots");
  await button("Upload Sanction letter / charge instrument").click();
  await sees("Complete the entry first");
  await field("Amount secured (₹)").fill("25,00,000");
  await sees("30d left");

  const chooser = page.waitForEvent("filechooser");
  await button("Upload Sanction letter / charge instrument").click();
  await sees("Now attach the document.");
  await field("Assets charged").fill("Looms");
  const deed = join(dataFolder, "Deed.pdf");
  writeFileSync(deed, "deed");
  await (await chooser).setFiles(deed);
  await sees("Document attached");
});

test("what is typed while a document saves the entry stays, and is saved with the next change", async () => {
  await sees("Edit entry · Register of Charges");
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await button("Deed.pdf").click();
  await sees("File saved");
  expect(downloaded("Deed.pdf")).toBe("deed");
  await button("Save changes").click();
  await page.getByRole("row", { name: /C-1 Deccan Union Bank .* 25,00,000 1\/2 1 doc missing/ }).waitFor();
  expect((await charges()).map(({ data }) => data.assets)).toEqual(["Looms"]);
});

test("of two who change one entry, nobody undoes the other, and where both change the same they see it", async () => {
  const [{ id, version, data }] = await charges();
  await button("Edit").click();
  await field("Amount secured (₹)").fill("3200000");
  await firm.call("secretarial.records.update", { id, version, data: { ...data, holder: "Tapti Bank" } });
  await button("Save changes").click();
  await page.getByRole("row", { name: /C-1 Tapti Bank .* 32,00,000/ }).waitFor();

  await button("Edit").click();
  await field("Amount secured (₹)").fill("3000000");
  const [now] = await charges();
  await firm.call("secretarial.records.update", { ...now, data: { ...now.data, amount: "7500000" } });
  await button("Save changes").click();
  await sees("A colleague has changed the same fields. Compare the values, and save again to keep yours.");
  await sees("A colleague has saved “75,00,000” here meanwhile. Save again to keep yours.");
  expect(await field("Amount secured (₹)").inputValue()).toBe("3000000");
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await button("Save changes").click();
  await page.getByRole("row", { name: /C-1 Tapti Bank .* 30,00,000/ }).waitFor();
});

test("what is typed stays when a colleague deletes the company", async () => {
  const { id } = await firm.call("secretarial.companies.create", {
    name: "Adarsh Mills",
    kind: "Public Limited",
  });
  // Its options hide it.
  const shown = page.getByLabel("Company", { exact: true });
  await shown.click();
  await page.getByRole("option", { name: "Adarsh Mills" }).waitFor();
  expect(await shown.innerText()).toBe("Silk House Private Limited");
  await page.getByRole("option", { name: "Adarsh Mills" }).click();
  await tab("Charges").click();
  await button("Add entry").click();
  await field("Charge holder").fill("Deccan Union Bank");
  await firm.call("secretarial.companies.delete", { id });
  await sees(/^This company was deleted/);
  expect(await field("Charge holder").inputValue()).toBe("Deccan Union Bank");
  await button("Cancel").click();
  await sees("Silk House Private Limited");
});

test("a satisfied charge is no open one", async () => {
  const openCharges = () => page.getByText("Open charges").locator("xpath=following-sibling::dd").innerText();
  await tab("Overview").click();
  expect(await openCharges()).toBe("₹30,00,000");
  await tab("Charges 1").click();
  await button("Add entry").click();
  await pick("Charge creation", "Satisfaction");
  await field("Date of creation / modification / satisfaction").fill(today());
  await field("Charge ID").fill("C-1");
  expect(await field("Charge holder").inputValue()).toBe("Tapti Bank");
  await button("Add entry").last().click();
  await tab("Charges 2").waitFor();
  await tab("Overview").click();
  expect(await openCharges()).toBe("—");
  expect(await findAccessibilityProblems(page)).toEqual([]);
});

test("a backup brings the company back as it was, and only once", async () => {
  const [{ id: companyId }] = await companies();
  const entries = async (id: string) =>
    (await firm.call("secretarial.records.list", { companyId: id })).items.map(({ register, data }) => [
      register,
      data,
    ]);
  for (const particulars of ["first", "second", "third"]) {
    const data = { date: today(), particulars };
    await firm.call("secretarial.records.create", { companyId, register: "other", data });
  }
  const before = await entries(companyId);
  await tab("Other filings 3").waitFor();
  await button("Export JSON backup").click();
  await sees("6 entries. Uploaded documents are not included.");

  await button("Edit company").click();
  await button("Delete company").click();
  await page.getByRole("alertdialog").getByRole("button", { name: "Delete company" }).click();
  await sees("Add your first company");
  const backup = join(
    dataFolder,
    "downloads",
    `silk-house-private-limited-secretarial-backup-${today()}.json`,
  );
  const bring = async () => {
    await choose(backup);
    await button("Import JSON backup").click();
    await sees("Charges: 2");
    await button("Import company").click();
  };
  await bring();
  await sees("Imported 6 entries for Silk House Private Limited");
  await sees(CIN);
  expect(await entries((await companies())[0].id)).toEqual(before);
  await bring();
  await sees("Could not import");
  await sees(`Another company already has the CIN ${CIN}.`);
  await button("Cancel").click();
});

test("who may only view reads entries and saves their documents", async () => {
  const [charge] = await charges();
  const base64Data = Buffer.from("deed").toString("base64");
  const file = { fileName: "Charge.pdf", mimeType: "application/pdf", base64Data };
  await firm.call("secretarial.documents.upload", { recordId: charge.id, slot: "instrument", ...file });
  const grants = [{ module: "secretarial", action: "view", scope: "all" }] as const;
  await firm.call("roles.create", { name: "Reader", grants: [...grants] });
  const reader = await server.hire(firm.user, "Reader", "Zoya Khan");
  await signOut(page);
  await signIn(page, server, reader.email);
  await button("Secretarial").click();
  await button("View company").waitFor();
  await tab("Charges 2").click();
  await page.getByRole("row").getByRole("button", { name: "View" }).first().click();
  expect(await field("Charge holder").isDisabled()).toBe(true);
  const buttons = page.getByRole("dialog").getByRole("button", { disabled: false });
  expect(await buttons.allInnerTexts()).toEqual(["", "Charge.pdf", "Close"]);
  await button("Charge.pdf").click();
  await sees("File saved");
});

test("a half-typed entry stays when its author loses the right to it", async () => {
  await button("Close").last().click();
  const { id } = (await firm.call("roles.list", {})).find(({ name }) => name === "Reader")!;
  const grant = (...actions: string[]) =>
    firm.call("roles.update", {
      id,
      grants: actions.map((action) => ({ module: "secretarial", action, scope: "all" })),
    });
  await grant("view", "create");
  await page.reload();
  await button("Add entry").click();
  await field("Charge holder").fill("Sutlej Bank");
  for (const actions of [["view"], []]) {
    await grant(...actions);
    // Back in the window, all that it shows is loaded again.
    await page.evaluate(() => window.dispatchEvent(new Event("focus")));
    const reason = actions.length ? "You may only read this now." : "This company was deleted";
    await sees(
      new RegExp(`^${reason}.* What you typed can't be saved any more, but you can still copy it\\.$`),
    );
    expect(await field("Charge holder").isEnabled()).toBe(true);
    expect(await field("Charge holder").inputValue()).toBe("Sutlej Bank");
  }
});
