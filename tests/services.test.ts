import { writeFile } from "node:fs/promises";
import { join } from "node:path";
import { Workbook } from "@cj-tech-master/excelts";
import { handlers } from "@server/handlers";
import { Refusal } from "@server/store/refusal";
import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import { startSignedIn } from "./app";
import { findAccessibilityProblems } from "./findAccessibilityProblems";

const server = await startTestServer();
const owner = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const { page, dataFolder } = await startSignedIn(server, owner.email);
await page.clock.setFixedTime("2026-08-10T04:30:00Z");
const openServices = () =>
  page.getByRole("navigation", { name: "Workspace" }).getByText("Services", { exact: true }).click();
await openServices();

const button = (name: string) => page.getByRole("button", { name, exact: true });
const getPeriodRow = (name: string) => page.getByRole("row", { name: new RegExp(`^${name}`) });

/** Saves a new service, while the server refuses to save its schedule. */
async function failToSaveSchedule() {
  const saveSchedule = handlers["services.saveSchedule"];
  const refuse = () => {
    throw new Refusal("server_error", "The disk is full.");
  };
  handlers["services.saveSchedule"] = { right: "anyStaff", run: refuse };
  await button("Save Service").click();
  await page.getByText("The disk is full.").first().waitFor();
  handlers["services.saveSchedule"] = saveSchedule;
}

test("a new service is saved with its schedule, even if saving the schedule has failed at first", async () => {
  await page.getByText("No services match").waitFor();
  await button("Add service").click();
  await page.getByLabel("Service Name").fill("Labour Return");
  await page.getByLabel("Category").click();
  await page.getByRole("menuitem", { name: "Add New" }).click();
  await page.getByLabel("Category Name").fill("Labour Law");
  await button("Submit").click();
  const category = page.getByLabel("Category");
  await expect.poll(() => category.innerText()).toBe("Labour Law");
  // Pressing Enter twice keeps the selected category and doesn't add another one.
  await category.press("Enter");
  await expect.poll(() => page.evaluate(() => document.activeElement?.textContent)).toBe("Labour Law");
  await page.keyboard.press("Enter");
  await button("Save Service").click();
  await page.getByText("Frequency is required for a recurring service").waitFor();
  await page.getByLabel("Frequency").click();
  await page.getByRole("option", { name: "Monthly" }).click();
  await page.getByText("Monthly · 12 periods").waitFor();
  await page.getByLabel("Start Day, Apr 2026").click();
  await page.keyboard.type("05");
  await page.getByLabel("Target Day, Apr 2026").fill("7");
  await button("Apply first row to all").click();
  expect(await findAccessibilityProblems(page)).toEqual([]);

  await failToSaveSchedule();
  await page.getByLabel("Professional Fee").fill("1500");
  await button("Save Service").click();
  await page.getByText("Labour Return was added to your service catalog.").waitFor();

  await page.getByRole("row", { name: "Labour Return" }).click();
  await expect
    .poll(() => getPeriodRow("Aug 2026").innerText())
    .toMatch(/Current.*Sep 5th, 2026.*Sep 7th, 2026/s);
  await page.getByText("₹1,500").first().waitFor();
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await button("Back to Services").click();
});

test("after a service was saved without its schedule, the form to add a service is empty again", async () => {
  await button("Add service").click();
  await page.getByLabel("Service Name").fill("PF Return");
  await page.getByLabel("Category").click();
  await page.getByRole("menuitem", { name: "PF" }).click();
  await page.getByLabel("Frequency").click();
  await page.getByRole("option", { name: "Half Yearly" }).click();
  await page.getByLabel("Due Day, H1").fill("30");
  await failToSaveSchedule();
  await openServices();
  await page.getByRole("row", { name: "PF Return" }).waitFor();
  await button("Add service").click();
  expect(await page.getByLabel("Service Name").inputValue()).toBe("");
  await button("Cancel").click();
});

test("services are imported from a workbook, and several services are changed together", async () => {
  const file = join(dataFolder, "services.xlsx");
  const workbook = new Workbook();
  workbook
    .addWorksheet("Services")
    .addRows([
      ["Service", "Category", "Frequency", "Professional Fees", "Tax Rate", "Partner"],
      ["GSTR-1", "GST", "Monthly", { formula: "1500*1.1", result: 1500 * 1.1 }, "GST @ 18", "Asha"],
      [],
      ["GSTR-3B", "GST", "monthly"],
      ["labour return", "Audit"],
      ["Audit", "Audit", "Yearly", "Rs. 25,000/-", "18,00%"],
    ]);
  await writeFile(file, await workbook.xlsx.writeBuffer());
  await button("Import").click();
  const chooser = page.waitForEvent("filechooser");
  await button("Choose file").click();
  await (await chooser).setFiles(file);
  await page.getByRole("row", { name: '4 Unrecognized frequency "monthly".' }).waitFor();
  await page.getByText("Columns that won't be imported: Partner").waitFor();
  await button("Import 3 services").click();
  await page.getByText("2 imported, 1 failed (duplicate names).").waitFor();
  await page.getByText("Another service already has the name Labour Return.").waitFor();
  await button("Done").click();

  const selectRow = (name: string) => page.getByRole("row", { name }).getByRole("checkbox").click();
  await selectRow("GSTR-1");
  await page.getByRole("tab", { name: "Audit" }).click();
  await page.getByText("Showing 1–1 out of 1 items").waitFor();
  await selectRow("Audit");
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await button("Mark Inactive").click();
  await page.getByText("2 services updated.").waitFor();
  const { items } = await owner.call("services.list", {});
  expect(items.slice(0, 2)).toMatchObject([
    { fee: 25000, taxRatePercent: 18 },
    { fee: 1650, taxRatePercent: 18 },
  ]);
  expect(items.map(({ name, status }) => `${name}: ${status}`)).toEqual([
    "Audit: Inactive",
    "GSTR-1: Inactive",
    "Labour Return: Active",
    "PF Return: Active",
  ]);
});

test("a period's day that another user has changed is replaced only when the user saves again", async () => {
  const { items } = await owner.call("services.list", {});
  const { id: serviceId } = items.find(({ name }) => name === "Labour Return")!;
  await page.getByRole("tab", { name: "All" }).click();
  await page.getByRole("row", { name: "Labour Return" }).click();
  await button("Edit").click();
  await page.getByLabel("Target Day, Apr 2026").fill("9");
  const april = { periodKey: "2026-04", targetDueDay: 12, endDay: 20 };
  await owner.call("services.saveSchedule", { serviceId, overrides: [april] });
  await button("Save Changes").click();
  await page.getByText(/A colleague has saved Target Day 12 for Apr 2026.*Save again/).waitFor();
  await button("Save Changes").click();
  await page.getByText("Labour Return was updated.").waitFor();
  const { overrides } = await owner.call("services.getSchedule", { serviceId });
  expect(overrides).toEqual([{ ...april, targetDueDay: 9 }]);
});
