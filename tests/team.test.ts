import { readdir, readFile, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { team } from "@server/handlers/team";
import { startTestServer } from "@server/testing";
import type { Page } from "playwright";
import { expect, test, vi } from "vitest";
import { startSignedIn } from "./app";
import { findAccessibilityProblems } from "./findAccessibilityProblems";

const server = await startTestServer();
const owner = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const grants = ["team:view", "team:create", "team:edit", "clients:view", "task:view"].map((right) => {
  const [module, action] = right.split(":");
  return { module, action };
});
await owner.call("roles.create", { name: "People", grants });
await owner.call("roles.create", { name: "Auditor", grants: [{ module: "clients", action: "view" }] });
await owner.call("settings.set", {
  scope: "tenant",
  key: "education_levels",
  value: ["B.Com", "M.Com", "CA", "CS", "CMA", "MBA", "Diploma"],
});
const pia = await server.hire(owner.user, "People", "Pia People");
const { page, dataFolder } = await startSignedIn(server, pia.email);

const button = (name: string) => page.getByRole("button", { name, exact: true });
/** Uses the command palette, because not all users have the team screen in their sidebar. */
const openTeamScreen = async (userPage: Page) => {
  await userPage.getByRole("button", { name: "Search" }).click();
  await userPage.getByRole("dialog").getByRole("combobox").fill("go to team");
  await userPage.keyboard.press("Enter");
  await userPage.getByRole("tab", { name: "Reimbursement" }).waitFor();
};
const selectOption = async (label: string, option: string) => {
  await page.getByRole("combobox", { name: label }).click();
  await page.getByRole("option", { name: option, exact: true }).click();
};
const goToNextStep = async (times: number) => {
  for (let step = 0; step < times; step++) await button("Next").press("Enter");
};
await openTeamScreen(page);

test("a new staff member is added in four steps, and an error doesn't lose what the user has entered", async () => {
  await button("New member").click();
  await page.getByLabel("First Name").fill("Bina");
  await page.getByLabel("Email ID").fill("bina@raopartners.example");
  await page.getByLabel("Salary").fill("45,000");
  await selectOption("Role", "Auditor");
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await goToNextStep(1);
  // The choice adds the option "None", and the list is then long enough for a search box. The select doesn't add the box
  // now, because the focus would be lost.
  await selectOption("Education", "Diploma");
  const focusedText = () => page.evaluate(() => document.activeElement?.textContent);
  await expect.poll(focusedText).toBe("Diploma");
  await goToNextStep(1);
  await page.getByLabel("Address Line 1").first().press("Enter");
  // No permission gets the focus, because pressing Enter again would change it.
  const focusedLabel = () => page.evaluate(() => document.activeElement?.getAttribute("aria-label"));
  await expect.poll(focusedLabel).toBe("Permissions");
  await button("View Clients: Grant all").click();
  // Pia can't grant this permission, because she doesn't have it herself.
  await button("View Leads: —").click();
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await button("Save Employee").click();
  // The salary isn't a valid amount, so the step with its field is shown again.
  const salary = page.getByLabel("Salary");
  await expect.poll(() => salary.getAttribute("aria-invalid")).toBe("true");
  await salary.fill("45000");
  await goToNextStep(2);
  // At the second click, "Save Employee" has replaced "Next". It must not be triggered.
  await button("Next").dblclick({ delay: 60 });
  expect(await page.getByText("Step 4 of 4").count()).toBe(1);
  await page.waitForTimeout(500);
  await button("Save Employee").click();
  await page.getByText("Bina was added, but the permissions were not saved").waitFor();
  // The first click revokes the permission, and the second one restores the role's default.
  await button("View Leads: Grant own").click();
  await button("View Leads: Revoke").click();
  await button("Save Employee").click();
  await page.getByText("Bina can now sign in with bina@raopartners.example.").waitFor();

  const { page: binaPage } = await startSignedIn(server, "bina@raopartners.example");
  const modules = binaPage.getByRole("navigation", { name: "Workspace" });
  await modules.getByText("Home").waitFor();
  expect(await modules.getByText("Clients", { exact: true }).count()).toBe(0);
});

/** Selects a file in the open import dialog. */
async function chooseImportFile(file: string) {
  const chooser = page.waitForEvent("filechooser");
  await button("Choose file").click();
  await (await chooser).setFiles(file);
}

test("staff members are imported except for a row with an invalid date, and an exported list can be imported", async () => {
  const rows = ["05/06/2024", "2024-06-05", "", "31/02/2024", "1.1.2025"].map(
    (joined, index) =>
      `${index ? "Member" : "मीरा"} ${index};m${index}@raopartners.example;98450${10000 + index};Auditor;${joined}`,
  );
  const file = join(dataFolder, "staff.csv");
  const lines = ["First Name;E-mail;Phone;Role;DOJ", ...rows];
  await writeFile(file, ["Our staff;;", ...lines].join("\r\n"));
  await button("Import").click();
  await chooseImportFile(file);
  await page
    .getByText('The first row must contain the column headings, but has no "First Name" or "Email ID".')
    .waitFor();
  await writeFile(file, lines.join("\r\n"));
  await button("Choose a different file").click();
  await chooseImportFile(file);
  await page.getByText("4 ready to import").waitFor();
  const skipped = page.getByRole("dialog").locator("tbody tr");
  expect(await skipped.allInnerTexts()).toEqual([
    '5\tInvalid Joining Date "31/02/2024" — use yyyy-mm-dd or dd/mm/yyyy.',
  ]);
  await button("Import 4 employees").click();
  await page.getByText("4 employees imported.").waitFor();

  await page.getByText("Showing 1–7 out of 7 items").waitFor();
  await button("Export").click();
  await page.getByText("Roster exported").waitFor();
  const [roster] = await readdir(join(dataFolder, "downloads"));
  const exported = await readFile(join(dataFolder, "downloads", roster));
  expect(exported.subarray(0, 3).toString("hex")).toBe("efbbbf");
  await button("Import").click();
  await chooseImportFile(join(dataFolder, "downloads", roster));
  await page.getByText("7 ready to import").waitFor();
  await page.getByText("Columns that won't be imported: Status").waitFor();
  await button("Close").click();
});

test("the search sends a single request when the user stops typing", async () => {
  const listCalls = vi.spyOn(team["team.list"], "run");
  await page.getByPlaceholder("Search name, email, phone…").pressSequentially("5010002", { delay: 40 });
  await page.getByText("Showing 1–1 out of 1 items").waitFor();
  await page.getByText("Member 2").waitFor();
  expect(listCalls).toHaveBeenCalledTimes(1);
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await page.getByPlaceholder("Search name, email, phone…").fill("");
  await page.getByText("Bina", { exact: true }).waitFor();
});

test("employees see only themselves and their own requests, and can't approve any", async () => {
  const chetan = await server.hire(owner.user, "Employee", "Chetan Das");
  await chetan.call("leave.create", {
    leaveType: "sick",
    startDate: "2027-01-06",
    endDate: "2027-01-06",
    days: 1,
  });
  const { page: chetanPage } = await startSignedIn(server, chetan.email);
  await openTeamScreen(chetanPage);
  await chetanPage.getByText("Showing 1–1 out of 1 items").waitFor();
  expect(await chetanPage.getByRole("button", { name: "New member" }).count()).toBe(0);
  await chetanPage.getByRole("tab", { name: "Leave" }).click();
  await chetanPage.getByText("pending", { exact: true }).waitFor();
  expect(await chetanPage.getByRole("button", { name: "Approve" }).count()).toBe(0);
});
