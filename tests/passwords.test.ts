import { startTestServer } from "@server/testing";
import type { Page } from "playwright";
import { expect, test } from "vitest";
import { startSignedIn } from "./app";
import { findAccessibilityProblems } from "./findAccessibilityProblems";

const SECRET = " Tana-Bana#1108";

const server = await startTestServer();
const owner = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const silk = await owner.client("Silk House");
await owner.client("Jute House");
const { page } = await startSignedIn(server, owner.email);

const button = (name: string, onPage: Page = page) => onPage.getByRole("button", { name, exact: true });
const openRegister = async (onPage: Page = page) => {
  await onPage.getByRole("navigation", { name: "Workspace" }).getByText("Registers").click();
  await onPage.getByRole("button", { name: "Passwords", exact: true }).click();
};
const getCardText = (name: string) => page.getByRole("button", { name, exact: false }).first().innerText();
const historyEntries = page.getByRole("region", { name: "Activity History" }).getByRole("listitem");

test("a portal can be added while its first password is being entered", async () => {
  await openRegister();
  await button("Add Password").click();
  await page.getByPlaceholder("Search by name or ID…").fill(" silk ");
  await button("SI Silk House CL-0001").click();
  await button("+ Add Master").click();
  await page.getByPlaceholder("e.g. FCGPR (FIRMS Portal)").fill("Customs");
  await page.getByPlaceholder("https://").fill("https://customs.example");
  await page.keyboard.press("Enter");
  await page.getByText("Master added").waitFor();
  await expect.poll(() => page.getByLabel("Link").inputValue()).toBe("https://customs.example");
  await page.getByLabel("Username").fill("silk.exim");
  await page.getByPlaceholder("Password").fill(SECRET);
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await button("✓ Save Password").dblclick();
  await page.getByText("Customs saved for Silk House.").waitFor();
  expect(await page.getByRole("row").count()).toBe(2);
  expect(await page.evaluate(() => JSON.stringify(sessionStorage))).not.toContain(SECRET.trim());
});

test("a password's page can reveal and copy the password, and shows who has revealed it", async () => {
  await page.getByText("silk.exim").click();
  await page.getByText("Not linked to a default master").waitFor();
  await expect.poll(() => historyEntries.count()).toBe(1);
  await page.getByText("••••••••").waitFor();
  await button("Reveal").click();
  await page.getByText(SECRET).waitFor();
  await expect.poll(() => historyEntries.count()).toBe(2);
  expect(await historyEntries.first().innerText()).toContain("Asha Rao revealed the password of Customs");
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await button("Copy password").click();
  await page.getByText("Copied to clipboard").waitFor();

  // The revealed password is hidden when another user changes it.
  const [{ id }] = (await owner.call("clientPasswords.list", {})).items;
  await owner.call("clientPasswords.update", { id, password: "Next#1" });
  await page.getByText("••••••••").waitFor();
  await button("Reveal").click();
  await page.getByText("Next#1").waitFor();

  await button("Back to Passwords").click();
  const search = page.getByPlaceholder("Search client, ID, portal, user…");
  await search.click();
  await page.keyboard.press("Control+v");
  expect(await search.inputValue()).toBe(SECRET);
  await search.fill("");
});

test("editing the remark keeps the password, and employees can't reveal it without the right to do so", async () => {
  await button("Edit password of Customs for Silk House").click();
  await page.getByLabel("Remark").fill("OTP goes to Rekha");
  await button("✓ Save Changes").click();
  await page.getByText("Password updated").waitFor();
  await button("Reveal password of Customs for Silk House").click();
  await page.getByText("Next#1").waitFor();

  const { email, user } = await server.hire(owner.user, "Employee", "Bina Shah");
  const { page: employee } = await startSignedIn(server, email);
  await openRegister(employee);
  await button("Reveal password of Customs for Silk House", employee).click();
  await employee.getByText("Could not reveal password").waitFor();
  await employee
    .getByText("Your role doesn't include revealing passwords. Ask an admin if you need it.")
    .waitFor();

  // A revealed password is hidden when the user loses the right to reveal it.
  const reveal = { module: "passwords", action: "reveal", scope: "all" } as const;
  const overrideRevealRight = (effect: "grant" | "revoke") =>
    owner.call("permissionOverrides.update", { id: user.id, overrides: [{ ...reveal, effect }] });
  await overrideRevealRight("grant");
  await employee.getByText("Customs").first().click();
  await employee.reload();
  await button("Reveal", employee).click();
  await employee.getByText("Next#1").waitFor();
  await overrideRevealRight("revoke");
  await employee.getByText("Next#1").waitFor({ state: "detached" });
});

test("the card for stale passwords filters the list, and revealing a password doesn't make it newer", async () => {
  const firm = server.context.store.firm(owner.user.tenantId!, { id: null, now: server.context.clock.now });
  const portal = firm.find("passwordMasters", { name: "GST Portal" })!;
  const old = { clientId: silk.id, masterId: portal.id, username: "old.one", password: "Old#1" };
  const { id } = await owner.call("clientPasswords.create", old);
  const updatedAt = new Date(Date.now() - 91 * 24 * 60 * 60 * 1000).toISOString();
  firm.write("clientPasswords", { ...firm.getOrThrow("clientPasswords", id), updatedAt });

  await expect.poll(() => getCardText("Stale 90d+")).toContain("1");
  await page.getByText("Stale 90d+").click();
  const rows = page.getByRole("row");
  await expect.poll(() => rows.count()).toBe(2);
  await button("Reveal password of GST Portal for Silk House").click();
  await page.getByText("Old#1").waitFor();
  expect(await getCardText("Total")).toContain("2");
  expect(await rows.count()).toBe(2);
});

test("a task's page lists the client's passwords, and can add one", async () => {
  await owner.call("passwordMasters.create", { name: "Intranet" });
  await owner.call("tasks.create", { clientId: silk.id, name: "Import duty", startDate: "2027-01-05" });
  await page.getByRole("navigation", { name: "Workspace" }).getByText("Task", { exact: true }).click();
  await page.getByRole("tab", { name: "Task List" }).click();
  await page.getByText("Import duty").first().click();
  await page.getByRole("tab", { name: "Password" }).click();
  await page.getByText("Passwords (2)").waitFor();
  await button("Reveal password of Customs").click();
  await page.getByRole("main").getByText("Next#1").waitFor();
  await button("Add").click();
  expect(await page.getByText("Select Client").count()).toBe(0);
  await page.getByLabel("Master Name").click();
  await page.getByRole("option", { name: "TRACES" }).click();
  expect(await page.getByLabel("Link").inputValue()).toBe("https://www.tdscpc.gov.in");
  // Selecting a portal without a link clears the previous portal's link.
  await page.getByLabel("Master Name").click();
  await page.getByRole("option", { name: "Intranet" }).click();
  expect(await page.getByLabel("Link").inputValue()).toBe("");
  await page.getByLabel("Master Name").click();
  await page.getByRole("option", { name: "TRACES" }).click();
  await page.getByLabel("Username").fill("SRTA09841B");
  await page.getByPlaceholder("Password").fill("Tds#1");
  await button("✓ Save Password").click();
  await page.getByText("Passwords (3)").waitFor();
  expect(await findAccessibilityProblems(page)).toEqual([]);
});

test("a portal can't be deleted while passwords use it, and the settings show how many do", async () => {
  await page.getByRole("button", { name: "Account of" }).click();
  await page.getByRole("menuitem", { name: "Settings" }).click();
  await button("Password Manager").click();
  await page.getByText("Password Manager (7)").waitFor();
  await button("Actions for Customs").click();
  await page.getByRole("menuitem", { name: "Delete" }).click();
  await page.getByText("Customs can't be deleted, because 1 password uses it.").waitFor();
  expect(await button("Actions for TRACES").count()).toBe(0);
  expect(await findAccessibilityProblems(page)).toEqual([]);

  await button("+ Add").click();
  await page.getByPlaceholder("Name").fill("Property Tax");
  await button("Submit").click();
  await page.getByText("Password Manager (8)").waitFor();

  // Another user adds the portal's link while this user changes its name.
  await button("Actions for Property Tax").click();
  await page.getByRole("menuitem", { name: "Edit" }).click();
  await page.getByPlaceholder("Name").fill("Municipal Tax");
  const portals = async () => (await owner.call("passwordMasters.list", {})).items;
  const { id, name } = (await portals()).find((portal) => portal.name === "Property Tax")!;
  const link = "https://tax.example";
  await owner.call("passwordMasters.update", { id, name, link });
  await button("Submit").click();
  await button("Actions for Municipal Tax").click();
  expect(await portals()).toContainEqual(expect.objectContaining({ name: "Municipal Tax", link }));
  await page.getByRole("menuitem", { name: "Delete" }).click();
  await page.getByText('"Municipal Tax" deleted').waitFor();
});
