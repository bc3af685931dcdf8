import { randomUUID } from "node:crypto";
import { readdir, readFile } from "node:fs/promises";
import { join } from "node:path";
import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import { parseSpreadsheet } from "@/main/workbook";
import { startSignedIn } from "./app";
import { findBarriers } from "./findBarriers";

// Tuesday, half past nine in India.
const server = await startTestServer();
const owner = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const bina = await server.hire(owner.user, "Employee", "Bina Shah");
const chetan = await server.hire(owner.user, "Employee", "Chetan Das");
const { page: staff } = await startSignedIn(server, bina.email);
const { page, dataFolder } = await startSignedIn(server, owner.email);
for (const each of [staff, page]) {
  await each.clock.setFixedTime("2027-01-05T10:00:00Z");
  await each.reload();
}

const button = (name: string, on = page) => on.getByRole("button", { name, exact: true });
const tab = (name: string, on = page) => on.getByRole("tab", { name, exact: true });
const sees = (text: string, on = page) => on.getByText(text, { exact: true }).first().waitFor();

const choose = async (item: string) => {
  await button("More actions").click();
  await page.getByRole("menuitem", { name: item }).click();
};

test("plain staff finds the month and the leave on a profile of their own, and asks for more there", async () => {
  await staff.getByRole("button", { name: "Account of" }).click();
  await staff.getByRole("menuitem", { name: "My Profile" }).click();
  await staff.getByRole("listitem").filter({ hasText: "5 absent" }).waitFor();
  await staff.getByRole("row", { name: "Casual 12 0 12" }).waitFor();
  expect(await findBarriers(staff)).toEqual([]);
  await button("+ Apply Leave", staff).click();
  await staff.getByLabel("Start Date").fill("2027-01-07");
  await staff.getByLabel("End Date").fill("2027-01-08");
  await button("Submit Request", staff).click();
  await staff.getByRole("row", { name: "Casual 07 Jan 2027 08 Jan 2027 2 pending" }).waitFor();

  await tab("Reimbursement", staff).click();
  await button("+ Apply Reimbursement", staff).click();
  await staff.getByLabel("Category").fill("Travel");
  await staff.getByLabel("Expense Date").fill("2027-01-04");
  await staff.getByLabel("Amount (₹)").pressSequentially("-5");
  await button("Submit Claim", staff).click();
  await sees("Missing details", staff);
  await staff.getByLabel("Amount (₹)").fill("1250.5");
  await button("Submit Claim", staff).dblclick();
  await staff.getByRole("row", { name: "Travel 04 Jan 2027 ₹1,250.5 pending" }).waitFor();
  expect(await staff.getByRole("row").count()).toBe(2);
  expect(await button("More actions", staff).count()).toBe(0);
});

test("the owner of a new firm gives himself a designation, and reads first which one a colleague gave him", async () => {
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
    // Clicks as quick as these would be double clicks.
    for (let step = 1; step < 4; step++) await button("Next").press("Enter");
    await button("Save Changes").click();
  };
  await save();
  await sees("A colleague has saved “Manager” here meanwhile. Save again to keep yours.");
  await save();
  await sees("Employee updated");
  await page.getByText("EMP-").first().waitFor();
  expect(await owner.call("team.me", {})).toMatchObject({ designation: "Partner" });

  // Nobody else has changed where he lives, though his address has no country.
  await button("Edit").click();
  for (let step = 1; step < 3; step++) await button("Next").press("Enter");
  await page.getByLabel("Address Line 1").first().fill("4, Ring Road");
  await button("Next").press("Enter");
  await button("Save Changes").click();
  await page.getByRole("dialog").waitFor({ state: "detached" });
});

test("rights that are changed here keep what a colleague changes meanwhile", async () => {
  await button("Action Center").click();
  await page.getByRole("tab", { name: /^Reimbursement/ }).click();
  await page.getByRole("button", { name: /^Bina Shah Travel/ }).click();
  await page.getByRole("heading", { name: "Bina Shah" }).waitFor();
  await page.getByRole("row", { name: "Casual 12 0 12" }).waitFor();
  expect(await button("+ Apply Leave").count()).toBe(0);

  await tab("Permissions").click();
  await page.getByRole("button", { name: /^View Clients: Grant/ }).click();
  // Whoever comes back finds what is stored.
  await button("Action Center").click();
  await page.getByRole("button", { name: /^Bina Shah Travel/ }).click();
  await page.getByRole("button", { name: /^View Clients: Grant/ }).click();
  // A look at another tab costs nothing of it.
  await tab("Tasks").click();
  await tab("Permissions").click();
  await page.getByRole("button", { name: "View Clients: Revoke" }).waitFor();
  const { id } = bina.user;
  const tasks = { module: "task", action: "edit", effect: "revoke" } as const;
  await owner.call("permissionOverrides.update", { id, overrides: [tasks] });
  await page.getByRole("button", { name: "Edit Tasks: Revoke" }).waitFor();
  expect(await findBarriers(page)).toEqual([]);
  await button("Save Permissions").click();
  await sees("Permissions updated");
  const { overrides } = await owner.call("permissionOverrides.get", { id });
  expect(overrides).toEqual([{ module: "clients", action: "view", effect: "revoke" }, tasks]);
  // What is stored shows again, and follows whoever changes it.
  await owner.call("permissionOverrides.update", { id, overrides: [] });
  await page.getByRole("button", { name: /^View Clients: Grant/ }).waitFor();
});

test("whoever is deactivated is signed out, and whoever is deleted leaves the work to a colleague", async () => {
  const client = await owner.client("Silk House");
  const task = { clientId: client.id, startDate: "2027-01-05", assigneeIds: [bina.user.id] };
  await owner.call("tasks.create", { ...task, name: "GSTR-3B" });
  await tab("Tasks").click();
  await page.getByRole("row", { name: /GSTR-3B/ }).waitFor();

  await choose("Deactivate");
  await button("Deactivate").click();
  await sees("Team member deactivated");
  await sees("suspended");
  await staff.getByLabel("Work email").waitFor();
  await choose("Reactivate");
  await sees("Team member reactivated");
  await page.getByText("active", { exact: true }).waitFor();

  await choose("Delete");
  await page.getByLabel("Reassign their work to (optional)").click();
  await page.getByRole("option", { name: "Chetan Das" }).click();
  await button("Delete").click();
  await sees("Team member deleted");
  await page.getByRole("heading", { name: "Bina Shah" }).waitFor({ state: "detached" });
  const { items } = await owner.call("tasks.list", { assigneeId: chetan.user.id });
  expect(items.map(({ name }) => name)).toEqual(["GSTR-3B"]);
});

test("a month's grid has a code for each day, and is exported with everybody or not at all", async () => {
  const { store, clock } = server.context;
  const firm = store.firm(owner.user.tenantId!, { id: null, now: clock.now });
  const like = { ...firm.get("staff", chetan.user.id)!, mobile: null };
  store.runInTransaction(() => {
    for (let number = 1; number <= 60; number++) {
      const displayName = `Colleague ${number}`;
      firm.write("staff", { ...like, id: randomUUID(), email: `${number}@rao.example`, displayName });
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
  expect(await findBarriers(page)).toEqual([]);

  // One who was never in sight can't be read.
  await server.restart(async () => {
    await button("Export report").click();
    await sees("Could not export");
  });
  await button("Export report").click();
  await sees("Monthly report exported");
  const files = await readdir(join(dataFolder, "downloads"));
  expect(files).toEqual(["Monthly_Attendance_January_2027.xlsx"]);
  const sheet = await readFile(join(dataFolder, "downloads", files[0]));
  const rows = JSON.stringify(await parseSpreadsheet(sheet, "xlsx"));
  expect(rows).toContain("Colleague 60");
});

test("whom a right doesn't cover isn't told as deleted", async () => {
  const grants = [
    { module: "team", action: "view" },
    { module: "team", action: "edit" },
    { module: "team", action: "delete", scope: "team" },
  ] as const;
  await owner.call("roles.create", { name: "Team lead", grants: [...grants] });
  await server.hire(owner.user, "Employee", "Amit Jain");
  const lead = await server.hire(owner.user, "Team lead", "Divya Nair");
  const { page: leads } = await startSignedIn(server, lead.email);
  await leads.getByRole("navigation", { name: "Workspace" }).getByText("Team", { exact: true }).click();
  await leads.getByText("Amit Jain").first().click();
  await button("More actions", leads).click();
  await leads.getByRole("menuitem", { name: "Delete" }).click();
  await button("Delete", leads).click();
  await sees("This person isn't among those who report to you.", leads);
});
