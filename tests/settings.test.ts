import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import { listGrants } from "@/rules/team/permissionOverrides";
import { startSignedIn } from "./app";
import { findAccessibilityProblems } from "./findAccessibilityProblems";

const server = await startTestServer();
const owner = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const { page } = await startSignedIn(server, owner.email);

const button = (name: string) => page.getByRole("button", { name, exact: true });
const heading = (name: string) => page.getByRole("heading", { name, exact: true });
async function openSettings(entry: string) {
  await page.getByRole("button", { name: "Account of" }).click();
  await page.getByRole("menuitem", { name: "Settings" }).click();
  await button(entry).click();
}
const rows = page.getByRole("main").getByRole("listitem");

test("a new role decides what its holder finds in the sidebar", async () => {
  await openSettings("Roles");
  await button("+ Add Role").click();
  await button("Save Role").click();
  await page.getByText("Role name is required").waitFor();
  await page.getByLabel("Role Name").fill("  Auditor ");
  await page.getByRole("checkbox", { name: "View Clients" }).click();
  expect(await findAccessibilityProblems(page)).toEqual([]);

  // A look at another screen costs nothing of it.
  await page.getByRole("navigation", { name: "Workspace" }).getByText("Clients", { exact: true }).click();
  await openSettings("Roles");
  await page.getByLabel("Record Scope").click();
  await page.getByRole("option", { name: "Own records only" }).click();
  await button("Save Role").dblclick();
  await page.getByText("Auditor is ready to assign.").waitFor();
  await expect.poll(() => rows.count()).toBe(5);

  const { email } = await server.hire(owner.user, "Auditor", "Bina Shah");
  const { page: auditor } = await startSignedIn(server, email);
  const sidebar = auditor.getByRole("navigation", { name: "Workspace" }).getByRole("button");
  await expect.poll(() => sidebar.allInnerTexts()).toEqual(["Home", "Clients"]);
});

test("a default role keeps its name, and one that somebody has can't go", async () => {
  const employee = rows.filter({ hasText: "Employee" });
  expect(await employee.getByText("Default").count()).toBe(1);
  expect(await button("Delete Employee").count()).toBe(0);
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await button("Edit Employee").click();
  expect(await page.getByLabel("Role Name").isDisabled()).toBe(true);
  // Ticked as it was, nothing would be lost.
  for (const _ of ["off", "on"]) await page.getByRole("checkbox", { name: "View Clients" }).click();
  await page.keyboard.press("Alt+ArrowLeft");
  await button("Edit Employee").click();
  await page.getByRole("checkbox", { name: "Everything in Clients" }).click();
  await button("Back to Roles").click();
  await button("Stay").click();
  const roleOfStaff = async () =>
    (await owner.call("roles.list", {})).find(({ name }) => name === "Employee")!;
  const { id, permissions: before } = await roleOfStaff();
  const byColleague = { module: "reports", action: "view", scope: "own" } as const;
  await owner.call("roles.update", { id, grants: [...listGrants({ permissions: before }), byColleague] });
  await button("Save Changes").click();
  await page.getByText("Role updated").waitFor();
  const { permissions } = await roleOfStaff();
  expect(permissions.reports).toEqual({ view: "own" });
  expect(Object.keys(permissions.clients)).toHaveLength(8);
  expect(permissions.clients.delete).toBe("own");

  await button("Delete Auditor").click();
  await button("Delete").click();
  await page.getByText("Bina Shah still has this role.").waitFor();
  await expect.poll(() => rows.count()).toBe(5);
});

test("two people who change one list keep each other's entries", async () => {
  await openSettings("Departments");
  await button("Remove Audit").waitFor();
  const departments = async () => (await owner.call("settings.list", {})).departments as string[];
  const value = [...(await departments()), "Payroll"];
  await owner.call("settings.set", { scope: "tenant", key: "departments", value });
  await button("Remove Audit").click();
  await button("Remove Accounts").click();
  await button("+ Add Department").click();
  await page.getByLabel("Name").fill(" Secretarial ");
  await page.keyboard.press("Enter");
  const kept = ["Compliance", "Direct Tax", "Payroll", "Secretarial"];
  await expect.poll(departments).toEqual(kept);
  await expect.poll(() => rows.allInnerTexts()).toEqual(kept);
  expect(await findAccessibilityProblems(page)).toEqual([]);
});

test("a service category is added, renamed and deleted, and a default one stays", async () => {
  await openSettings("Service Category");
  const box = page.getByLabel("Category name");
  await button("+ Add").click();
  await box.fill("gst");
  await page.keyboard.press("Enter");
  await page.getByText("Could not add category").waitFor();
  await box.fill(" FEMA ");
  await page.keyboard.press("Enter");
  await page.getByText("Service Category (14)").waitFor();
  const rename = async (name: string, key: string) => {
    await page.getByRole("button", { name: "Actions for" }).click();
    await page.getByRole("menuitem", { name: "Rename" }).click();
    await box.fill(name);
    await page.keyboard.press(key);
    await box.waitFor({ state: "detached" });
  };
  // The same key doesn't press "+ Add" as well.
  await rename("FEMA", "Enter");
  await rename("Valuation", "Escape");
  await rename("Foreign Exchange", "Enter");
  await page.getByText("Foreign Exchange").waitFor();
  const { items } = await owner.call("auditLog.listActivity", { limit: 10, q: "service category" });
  expect(items.map(({ summary }) => summary)).toEqual([
    "renamed the service category FEMA to Foreign Exchange",
    "added the service category FEMA",
  ]);
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await button("Actions for Foreign Exchange").click();
  await page.getByRole("menuitem", { name: "Delete" }).click();
  await page.getByText('"Foreign Exchange" deleted').waitFor();
  expect(await page.getByRole("button", { name: "Actions for" }).count()).toBe(0);
});

test("a colleague's new name of a category stays when the box with the old one is left", async () => {
  const { id } = await owner.call("serviceCategories.create", { name: "Customs" });
  await button("Actions for Customs").click();
  await page.getByRole("menuitem", { name: "Rename" }).click();
  await owner.call("serviceCategories.update", { id, name: "Customs Duty" });
  await owner.call("serviceCategories.create", { name: "Octroi" });
  await page.getByText("Octroi").waitFor();
  await page.getByLabel("Category name").press("Enter");
  await page.getByText("Customs Duty").waitFor();
  const { items } = await owner.call("serviceCategories.list", {});
  expect(items.find((category) => category.id === id)?.name).toBe("Customs Duty");
});

test("notices are posted from the settings too, and a page that isn't built yet says so", async () => {
  await openSettings("Notice Management");
  await page.getByText("No active notices").waitFor();
  await button("Post a Notice").click();
  await page.getByLabel("Title").fill("Office closed on Friday");
  await page.getByLabel("Message").fill("The lift is being repaired.");
  await page.getByLabel("Expires on").fill("2099-04-01");
  await button("Publish notice").click();
  await heading("1 active notice").waitFor();
  await page.getByText("Expires 01 Apr 2099").waitFor();
  expect(await findAccessibilityProblems(page)).toEqual([]);

  await button("Back to Settings").click();
  await page.getByText("Manage your account settings & preferences").waitFor();
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await button("Utility").click();
  await page.getByText("Utility settings will appear here.").waitFor();
});
