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

test("users with a new role only see its modules in the sidebar", async () => {
  await openSettings("Roles");
  await button("+ Add Role").click();
  await button("Save Role").click();
  await page.getByText("Role name is required").waitFor();
  await page.getByLabel("Role Name").fill("  Auditor ");
  await page.getByRole("checkbox", { name: "View Clients" }).click();
  expect(await findAccessibilityProblems(page)).toEqual([]);

  // The unsaved role is still there after another screen was open.
  await page.getByRole("navigation", { name: "Workspace" }).getByText("Clients", { exact: true }).click();
  await openSettings("Roles");
  await page.getByLabel("Record Scope").click();
  await page.getByRole("option", { name: "Own records only" }).click();
  await button("Save Role").dblclick();
  await page.getByText("Auditor is ready to assign.").waitFor();
  await expect.poll(() => rows.count()).toBe(5);

  const { email } = await server.hire(owner.user, "Auditor", "Bina Shah");
  const { page: auditorPage } = await startSignedIn(server, email);
  const sidebar = auditorPage.getByRole("navigation", { name: "Workspace" }).getByRole("button");
  await expect.poll(() => sidebar.allInnerTexts()).toEqual(["Home", "Clients"]);
});

test("a default role can't be renamed or deleted, and a role can't be deleted while a staff member has it", async () => {
  const employee = rows.filter({ hasText: "Employee" });
  expect(await employee.getByText("Default").count()).toBe(1);
  expect(await button("Delete Employee").count()).toBe(0);
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await button("Edit Employee").click();
  expect(await page.getByLabel("Role Name").isDisabled()).toBe(true);
  // A permission that is removed and added again isn't an unsaved change, so leaving the form needs no confirmation.
  for (const _ of ["off", "on"]) await page.getByRole("checkbox", { name: "View Clients" }).click();
  await page.keyboard.press("Alt+ArrowLeft");
  await button("Edit Employee").click();
  await page.getByRole("checkbox", { name: "Everything in Clients" }).click();
  await button("Back to Roles").click();
  await button("Stay").click();
  const findEmployeeRole = async () =>
    (await owner.call("roles.list", {})).find(({ name }) => name === "Employee")!;
  const { id, permissions: originalPermissions } = await findEmployeeRole();
  const otherUsersGrant = { module: "reports", action: "view", scope: "own" } as const;
  await owner.call("roles.update", {
    id,
    grants: [...listGrants({ permissions: originalPermissions }), otherUsersGrant],
  });
  await button("Save Changes").click();
  await page.getByText("Role updated").waitFor();
  const { permissions } = await findEmployeeRole();
  expect(permissions.reports).toEqual({ view: "own" });
  expect(Object.keys(permissions.clients)).toHaveLength(8);
  expect(permissions.clients.delete).toBe("own");

  await button("Delete Auditor").click();
  await button("Delete").click();
  await page.getByText("This role can't be deleted, because Bina Shah still has it.").waitFor();
  await expect.poll(() => rows.count()).toBe(5);
});

test("two users can change the same list without undoing each other's changes", async () => {
  await openSettings("Departments");
  await button("Remove Audit").waitFor();
  const listDepartments = async () => (await owner.call("settings.list", {})).departments as string[];
  const value = [...(await listDepartments()), "Payroll"];
  await owner.call("settings.set", { scope: "tenant", key: "departments", value });
  await button("Remove Audit").click();
  await button("Remove Accounts").click();
  await button("+ Add Department").click();
  await page.getByLabel("Name").fill(" Secretarial ");
  await page.keyboard.press("Enter");
  const expectedDepartments = ["Compliance", "Direct Tax", "Payroll", "Secretarial"];
  await expect.poll(listDepartments).toEqual(expectedDepartments);
  await expect.poll(() => rows.allInnerTexts()).toEqual(expectedDepartments);
  expect(await findAccessibilityProblems(page)).toEqual([]);
});

test("a service category can be added, renamed and deleted, but a default one can't be changed", async () => {
  await openSettings("Service Category");
  const nameField = page.getByLabel("Category name");
  await button("+ Add").click();
  await nameField.fill("gst");
  await page.keyboard.press("Enter");
  await page.getByText("Could not add category").waitFor();
  await nameField.fill(" FEMA ");
  await page.keyboard.press("Enter");
  await page.getByText("Service Category (14)").waitFor();
  const rename = async (name: string, key: string) => {
    await page.getByRole("button", { name: "Actions for" }).click();
    await page.getByRole("menuitem", { name: "Rename" }).click();
    await nameField.fill(name);
    await page.keyboard.press(key);
    await nameField.waitFor({ state: "detached" });
  };
  // Enter must not also click the button "+ Add", which gets the focus.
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

test("leaving a category's name field without a change keeps the new name that another user has saved", async () => {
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

test("notices can also be published in the settings, and a page that doesn't exist yet has a placeholder", async () => {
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
