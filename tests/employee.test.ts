import { randomUUID } from "node:crypto";
import { readdir, readFile } from "node:fs/promises";
import { join } from "node:path";
import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import { parseSpreadsheet } from "@/main/workbook";
import { startSignedIn } from "./app";
import { findAccessibilityProblems } from "./findAccessibilityProblems";

// The server's clock starts on Tuesday, 5 January 2027, at 09:30 in India.
const server = await startTestServer();
const owner = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const bina = await server.hire(owner.user, "Employee", "Bina Shah");
const chetan = await server.hire(owner.user, "Employee", "Chetan Das");
const { page: binaPage } = await startSignedIn(server, bina.email);
const { page, dataFolder } = await startSignedIn(server, owner.email);
for (const each of [binaPage, page]) {
  await each.clock.setFixedTime("2027-01-05T10:00:00Z");
  await each.reload();
}

const button = (name: string, on = page) => on.getByRole("button", { name, exact: true });
const tab = (name: string, on = page) => on.getByRole("tab", { name, exact: true });
const waitForText = (text: string, on = page) => on.getByText(text, { exact: true }).first().waitFor();

const selectAction = async (item: string) => {
  await button("More actions").click();
  await page.getByRole("menuitem", { name: item }).click();
};

test("employees see their attendance and leave in their profile, and request leave and reimbursements there", async () => {
  await binaPage.getByRole("button", { name: "Account of" }).click();
  await binaPage.getByRole("menuitem", { name: "My Profile" }).click();
  await binaPage.getByRole("listitem").filter({ hasText: "5 absent" }).waitFor();
  await binaPage.getByRole("row", { name: "Casual 12 0 12" }).waitFor();
  expect(await findAccessibilityProblems(binaPage)).toEqual([]);
  await button("+ Apply Leave", binaPage).click();
  await binaPage.getByLabel("Start Date").fill("2027-01-07");
  await binaPage.getByLabel("End Date").fill("2027-01-08");
  await button("Submit Request", binaPage).click();
  await binaPage.getByRole("row", { name: "Casual 07 Jan 2027 08 Jan 2027 2 pending" }).waitFor();

  await tab("Reimbursement", binaPage).click();
  await button("+ Apply Reimbursement", binaPage).click();
  await binaPage.getByLabel("Category").fill("Travel");
  await binaPage.getByLabel("Expense Date").fill("2027-01-04");
  await binaPage.getByLabel("Amount (₹)").pressSequentially("-5");
  await button("Submit Claim", binaPage).click();
  await waitForText("Missing details", binaPage);
  await binaPage.getByLabel("Amount (₹)").fill("1250.5");
  await button("Submit Claim", binaPage).dblclick();
  await binaPage.getByRole("row", { name: "Travel 04 Jan 2027 ₹1,250.5 pending" }).waitFor();
  expect(await binaPage.getByRole("row").count()).toBe(2);
  expect(await button("More actions", binaPage).count()).toBe(0);
});

test("the owner sets their own designation, and is asked first if another user has set a different one", async () => {
  await page.getByRole("button", { name: "Account of" }).click();
  await page.getByRole("menuitem", { name: "My Profile" }).click();
  await button("Edit").click();
  await page.getByLabel("Designation").click();
  await page.getByRole("option", { name: "Partner" }).click();
  await owner.call("team.update", {
    id: owner.user.id,
    designation: "Manager",
    profile: { presentAddress: { city: "Pune" } },
  });
  const save = async () => {
    // Uses the Enter key, because such quick clicks would count as double clicks.
    for (let step = 1; step < 4; step++) await button("Next").press("Enter");
    await button("Save Changes").click();
  };
  await save();
  await waitForText("A colleague has changed this to “Manager”. Save again to keep your value.");
  await save();
  await waitForText("Employee updated");
  await page.getByText("EMP-").first().waitFor();
  expect(await owner.call("team.me", {})).toMatchObject({ designation: "Partner" });

  // The stored address has no country, but the form shows a default one. This doesn't count as another user's change.
  await button("Edit").click();
  for (let step = 1; step < 3; step++) await button("Next").press("Enter");
  await page.getByLabel("Address Line 1").first().fill("4, Ring Road");
  await button("Next").press("Enter");
  await button("Save Changes").click();
  await page.getByRole("dialog").waitFor({ state: "detached" });
});

test("saving a staff member's permissions keeps those that another user has changed in the meantime", async () => {
  await button("Action Center").click();
  await page.getByRole("tab", { name: /^Reimbursement/ }).click();
  await page.getByRole("button", { name: /^Bina Shah Travel/ }).click();
  await page.getByRole("heading", { name: "Bina Shah" }).waitFor();
  await page.getByRole("row", { name: "Casual 12 0 12" }).waitFor();
  expect(await button("+ Apply Leave").count()).toBe(0);

  await tab("Permissions").click();
  await page.getByRole("button", { name: /^View Clients: Grant/ }).click();
  // Unsaved permissions are discarded when the user leaves the page.
  await button("Action Center").click();
  await page.getByRole("button", { name: /^Bina Shah Travel/ }).click();
  await page.getByRole("button", { name: /^View Clients: Grant/ }).click();
  // They are kept while the user looks at another tab of the page.
  await tab("Tasks").click();
  await tab("Permissions").click();
  await page.getByRole("button", { name: "View Clients: Revoke" }).waitFor();
  const { id } = bina.user;
  const tasks = { module: "task", action: "edit", effect: "revoke" } as const;
  await owner.call("permissionOverrides.update", { id, overrides: [tasks] });
  await page.getByRole("button", { name: "Edit Tasks: Revoke" }).waitFor();
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await button("Save Permissions").click();
  await waitForText("Permissions updated");
  const { overrides } = await owner.call("permissionOverrides.get", { id });
  expect(overrides).toEqual([{ module: "clients", action: "view", effect: "revoke" }, tasks]);
  // After saving, the grid shows the stored permissions again, including later changes by other users.
  await owner.call("permissionOverrides.update", { id, overrides: [] });
  await page.getByRole("button", { name: /^View Clients: Grant/ }).waitFor();
});

test("a deactivated staff member is signed out, and the tasks of a deleted one are reassigned", async () => {
  const client = await owner.client("Silk House");
  const task = { clientId: client.id, startDate: "2027-01-05", assigneeIds: [bina.user.id] };
  await owner.call("tasks.create", { ...task, name: "GSTR-3B" });
  await tab("Tasks").click();
  await page.getByRole("row", { name: /GSTR-3B/ }).waitFor();

  await selectAction("Deactivate");
  await button("Deactivate").click();
  await waitForText("Team member deactivated");
  await waitForText("suspended");
  await binaPage.getByLabel("Work email").waitFor();
  await selectAction("Reactivate");
  await waitForText("Team member reactivated");
  await page.getByText("active", { exact: true }).waitFor();

  await selectAction("Delete");
  await page.getByLabel("Reassign their work to (optional)").click();
  await page.getByRole("option", { name: "Chetan Das" }).click();
  await button("Delete").click();
  await waitForText("Team member deleted");
  await page.getByRole("heading", { name: "Bina Shah" }).waitFor({ state: "detached" });
  const { items } = await owner.call("tasks.list", { assigneeId: chetan.user.id });
  expect(items.map(({ name }) => name)).toEqual(["GSTR-3B"]);
});

test("the monthly attendance has a code for each day, and is only exported if it can be loaded completely", async () => {
  const { store, clock } = server.context;
  const firm = store.firm(owner.user.tenantId!, { id: null, now: clock.now });
  const staffRecord = { ...firm.get("staff", chetan.user.id)!, mobile: null };
  store.runInTransaction(() => {
    for (let number = 1; number <= 60; number++) {
      const displayName = `Colleague ${number}`;
      firm.write("staff", { ...staffRecord, id: randomUUID(), email: `${number}@rao.example`, displayName });
    }
  });
  const status = "late" as const;
  await owner.call("attendance.override", { id: chetan.user.id, date: "2027-01-04", status });

  await page.reload();
  await button("Team").first().click();
  await tab("Attendance").click();
  await tab("Monthly Attendance").click();
  const chetanRow = page.getByRole("row", { name: /Chetan Das/ });
  await chetanRow.getByText("1/31").waitFor();
  await chetanRow.getByTitle("Late").getByText("P", { exact: true }).waitFor();
  expect(await findAccessibilityProblems(page)).toEqual([]);

  // The rows that haven't been visible yet can't be loaded.
  await server.restart(async () => {
    await button("Export report").click();
    await waitForText("Could not export");
  });
  await button("Export report").click();
  await waitForText("Monthly report exported");
  const files = await readdir(join(dataFolder, "downloads"));
  expect(files).toEqual(["Monthly_Attendance_January_2027.xlsx"]);
  const sheet = await readFile(join(dataFolder, "downloads", files[0]));
  const rows = JSON.stringify(await parseSpreadsheet(sheet, "xlsx"));
  expect(rows).toContain("Colleague 60");
});

test("deleting a staff member whom the user's right doesn't cover fails with an error", async () => {
  const grants = [
    { module: "team", action: "view" },
    { module: "team", action: "edit" },
    { module: "team", action: "delete", scope: "team" },
  ] as const;
  await owner.call("roles.create", { name: "Team lead", grants: [...grants] });
  await server.hire(owner.user, "Employee", "Amit Jain");
  const lead = await server.hire(owner.user, "Team lead", "Divya Nair");
  const { page: leadPage } = await startSignedIn(server, lead.email);
  await leadPage.getByRole("navigation", { name: "Workspace" }).getByText("Team", { exact: true }).click();
  await leadPage.getByText("Amit Jain").first().click();
  await button("More actions", leadPage).click();
  await leadPage.getByRole("menuitem", { name: "Delete" }).click();
  await button("Delete", leadPage).click();
  await waitForText("This person isn't among those who report to you.", leadPage);
});
