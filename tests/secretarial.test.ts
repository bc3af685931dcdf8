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
const waitForText = (text: string | RegExp) => page.getByText(text, { exact: true }).first().waitFor();
const field = (name: string) => page.getByRole("dialog").getByLabel(name, { exact: true });
const requiredField = (name: string) => field(`${name} *`);
const registerButton = (name: string) =>
  page.getByRole("navigation", { name: "Registers" }).getByRole("button", { name, exact: true });
async function selectOption(name: string, option: string) {
  await page.getByRole("dialog").getByRole("combobox", { name }).click();
  await page.getByRole("option", { name: option, exact: true }).click();
}
const answerNextDialog = (...paths: string[]) =>
  electron.evaluate(
    (electron: unknown, paths) => (electron as ElectronStandIn).standIn.answerNextDialog(paths),
    paths,
  );
const readDownload = (name: string) => readFileSync(join(dataFolder, "downloads", name), "utf8");
const listCompanies = async () => (await firm.call("secretarial.companies.list", {})).items;
const listCharges = async () => {
  const [{ id: companyId }] = await listCompanies();
  return (await firm.call("secretarial.records.list", { companyId, register: "charges" })).items;
};

test("a company can only be added once, and its CIN is stored in capital letters", async () => {
  await button("Secretarial").click();
  await button("Add company").click();
  await requiredField("Company name").fill("Silk House Private Limited");
  await requiredField("CIN").fill(" u15490mh2019ptc123456");
  await requiredField("CIN").press("Space");
  await field("Has foreign shareholders?").press("n");
  await field("Has foreign shareholders?").press("n");
  expect(await field("Has foreign shareholders?").innerText()).toBe("No");
  await field("Website address (if any)").fill("silk");
  await button("Add company").click();
  await waitForText("Enter a valid website address, for example www.example.com.");
  await field("Website address (if any)").fill("");
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await button("Add company").click();
  await waitForText("Company added");
  await waitForText(CIN);
  expect(await registerButton("Overview").getAttribute("aria-current")).toBe("page");

  await button("New company").click();
  await requiredField("Company name").fill("Another");
  await requiredField("CIN").fill(CIN);
  await button("Add company").click();
  await waitForText(`Another company already has the CIN ${CIN}.`);
  await button("Cancel").click();
});

test("an amendment of the articles shows when its filing is due, and the register is marked once it is overdue", async () => {
  await registerButton("AoA").click();
  await button("Add entry").click();
  await selectOption("Event", "Amendment");
  await field("Date of special resolution").fill(addDays(today(), -30));
  await waitForText("0d left");
  await button("Add entry").last().click();
  await page.getByRole("row", { name: `0/2 MGT-14 due ${fmtD(today())}` }).waitFor();
  await registerButton("AoA 1").waitFor();

  await button("Edit").click();
  await field("Date of special resolution").fill(addDays(today(), -45));
  await waitForText("15d overdue");
  await button("Save changes").click();
  await registerButton("AoA Needs attention").waitFor();
  expect(await findAccessibilityProblems(page)).toEqual([]);

  await button("Export CSV").click();
  await waitForText("CSV exported");
  const lines = readDownload("silk-house-private-limited-articles-of-association.csv").split("\n");
  expect(lines).toEqual([
    "Event,Effective date,Date of special resolution,Reason for amendment,MGT-14 filed on,Documents uploaded,Documents required,Status,Checks",
    `Amendment,,${addDays(today(), -45)},,,0,2,MGT-14 overdue,`,
  ]);
});

test("if a company is open overnight, overdue days are counted up to the new day", async () => {
  await registerButton("Overview").click();
  await waitForText("15d late");
  await page.clock.setSystemTime(`${addDays(today(), 1)}T12:00:00`);
  // The new template causes a reload, as midnight does. The company's data is the same as before.
  await firm.call("secretarial.templates.create", {
    title: "Bank account",
    kind: "Board resolution",
    subject: "",
    body: "RESOLVED THAT",
    fields: [],
  });
  await waitForText("16d late");
  await page.clock.setSystemTime(Date.now());
});

test("uploading a document for a new entry saves the entry first", async () => {
  await registerButton("Charges").click();
  await button("Add entry").click();
  await selectOption("Charge creation", "Creation");
  await field("Date of creation / modification / satisfaction").fill(today());
  await field("Charge ID").fill("C-1");
  await field("Charge holder").fill("Deccan Union Bank");
  await selectOption("Type of charge", "Normal charge (CHG-1)");
  await field("Amount secured (₹)").fill("lots");
  await button("Upload Sanction letter / charge instrument").click();
  await waitForText("Complete the entry first");
  await field("Amount secured (₹)").fill("25,00,000");
  await waitForText("30d left");

  const chooser = page.waitForEvent("filechooser");
  await button("Upload Sanction letter / charge instrument").click();
  await waitForText("Now attach the document.");
  await field("Assets charged").fill("Looms");
  const deed = join(dataFolder, "Deed.pdf");
  writeFileSync(deed, "deed");
  await (await chooser).setFiles(deed);
  await waitForText("Document attached");
});

test("text that was typed during the upload stays in the entry, and is saved with the next changes", async () => {
  await waitForText("Edit entry · Register of Charges");
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await button("Deed.pdf").click();
  await waitForText("File saved");
  expect(readDownload("Deed.pdf")).toBe("deed");
  await button("Save changes").click();
  await page.getByRole("row", { name: /C-1 Deccan Union Bank .* 25,00,000 1\/2 1 doc missing/ }).waitFor();
  expect((await listCharges()).map(({ data }) => data.assets)).toEqual(["Looms"]);
});

test("two users can change different fields of one entry, and see a conflict if both have changed the same field", async () => {
  const [{ id, version, data }] = await listCharges();
  await button("Edit").click();
  await field("Amount secured (₹)").fill("3200000");
  await firm.call("secretarial.records.update", { id, version, data: { ...data, holder: "Tapti Bank" } });
  await button("Save changes").click();
  await page.getByRole("row", { name: /C-1 Tapti Bank .* 32,00,000/ }).waitFor();

  await button("Edit").click();
  await field("Amount secured (₹)").fill("3000000");
  const [latest] = await listCharges();
  await firm.call("secretarial.records.update", { ...latest, data: { ...latest.data, amount: "7500000" } });
  await button("Save changes").click();
  await waitForText(
    "A colleague has changed the same fields. Compare the values, and save again to keep your values.",
  );
  await waitForText("A colleague has changed this to “75,00,000”. Save again to keep your value.");
  expect(await field("Amount secured (₹)").inputValue()).toBe("3000000");
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await button("Save changes").click();
  await page.getByRole("row", { name: /C-1 Tapti Bank .* 30,00,000/ }).waitFor();
});

test("unsaved text stays on the screen if another user deletes the company", async () => {
  const { id } = await firm.call("secretarial.companies.create", {
    name: "Adarsh Mills",
    kind: "Public Limited",
  });
  // `getByRole` wouldn't find this select while its list is open.
  const companySelect = page.getByLabel("Company", { exact: true });
  await companySelect.click();
  await page.getByRole("option", { name: "Adarsh Mills" }).waitFor();
  expect(await companySelect.innerText()).toBe("Silk House Private Limited");
  await page.getByRole("option", { name: "Adarsh Mills" }).click();
  await registerButton("Charges").click();
  await button("Add entry").click();
  await field("Charge holder").fill("Deccan Union Bank");
  await firm.call("secretarial.companies.delete", { id });
  await waitForText(/^This company was deleted/);
  expect(await field("Charge holder").inputValue()).toBe("Deccan Union Bank");
  await button("Cancel").click();
  await waitForText("Silk House Private Limited");
});

test("a charge doesn't count as open any more after its satisfaction", async () => {
  const getOpenCharges = () =>
    page.getByText("Open charges").locator("xpath=following-sibling::dd").innerText();
  await registerButton("Overview").click();
  expect(await getOpenCharges()).toBe("₹30,00,000");
  await registerButton("Charges 1").click();
  await button("Add entry").click();
  await selectOption("Charge creation", "Satisfaction");
  await field("Date of creation / modification / satisfaction").fill(today());
  await field("Charge ID").fill("C-1");
  expect(await field("Charge holder").inputValue()).toBe("Tapti Bank");
  await button("Add entry").last().click();
  await registerButton("Charges 2").waitFor();
  await registerButton("Overview").click();
  expect(await getOpenCharges()).toBe("—");
  expect(await findAccessibilityProblems(page)).toEqual([]);
});

test("a deleted company can be restored from its backup, but only once", async () => {
  const [{ id: companyId }] = await listCompanies();
  const listEntries = async (id: string) =>
    (await firm.call("secretarial.records.list", { companyId: id })).items.map(({ register, data }) => [
      register,
      data,
    ]);
  for (const particulars of ["first", "second", "third"]) {
    const data = { date: today(), particulars };
    await firm.call("secretarial.records.create", { companyId, register: "other", data });
  }
  const entriesBefore = await listEntries(companyId);
  await registerButton("Other filings 3").waitFor();
  await button("Export JSON backup").click();
  await waitForText("6 entries. Uploaded documents are not included.");

  await button("Edit company").click();
  await button("Delete company").click();
  await page.getByRole("alertdialog").getByRole("button", { name: "Delete company" }).click();
  await waitForText("Add your first company");
  const backup = join(
    dataFolder,
    "downloads",
    `silk-house-private-limited-secretarial-backup-${today()}.json`,
  );
  const importBackup = async () => {
    await answerNextDialog(backup);
    await button("Import JSON backup").click();
    await waitForText("Charges: 2");
    await button("Import company").click();
  };
  await importBackup();
  await waitForText("Imported 6 entries for Silk House Private Limited");
  await waitForText(CIN);
  expect(await listEntries((await listCompanies())[0].id)).toEqual(entriesBefore);
  await importBackup();
  await waitForText("Could not import");
  await waitForText(`Another company already has the CIN ${CIN}.`);
  await button("Cancel").click();
});

test("users who may only view the registers can read entries and save their documents", async () => {
  const [charge] = await listCharges();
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
  await registerButton("Charges 2").click();
  await page.getByRole("row").getByRole("button", { name: "View" }).first().click();
  expect(await field("Charge holder").isDisabled()).toBe(true);
  const buttons = page.getByRole("dialog").getByRole("button", { disabled: false });
  expect(await buttons.allInnerTexts()).toEqual(["", "Charge.pdf", "Close"]);
  await button("Charge.pdf").click();
  await waitForText("File saved");
});

test("unsaved text of an entry stays on the screen if the user loses the right to save it", async () => {
  await button("Close").last().click();
  const { id } = (await firm.call("roles.list", {})).find(({ name }) => name === "Reader")!;
  const setGrants = (...actions: string[]) =>
    firm.call("roles.update", {
      id,
      grants: actions.map((action) => ({ module: "secretarial", action, scope: "all" })),
    });
  await setGrants("view", "create");
  await page.reload();
  await button("Add entry").click();
  await field("Charge holder").fill("Sutlej Bank");
  for (const actions of [["view"], []]) {
    await setGrants(...actions);
    // When the window gets the focus, its data is loaded again.
    await page.evaluate(() => window.dispatchEvent(new Event("focus")));
    const reason = actions.length ? "You can't change this any more." : "This company was deleted";
    await waitForText(
      new RegExp(`^${reason}.* What you typed can't be saved any more, but you can still copy it\\.$`),
    );
    expect(await field("Charge holder").isEnabled()).toBe(true);
    expect(await field("Charge holder").inputValue()).toBe("Sutlej Bank");
  }
});
