import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import { startSignedIn } from "./app";
import { findAccessibilityProblems } from "./findAccessibilityProblems";

const server = await startTestServer();
const firm = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const names = ["Silk House", "Silk Exports", "Silk Family Trust", "Steel Works"];
const [silkHouse, silkExports] = await Promise.all(names.map((name) => firm.client(name)));
const task = { name: "GSTR-3B", startDate: "2026-12-20", targetDate: "2027-01-04" };
await firm.call("tasks.create", { clientId: silkHouse.id, ...task });
const { page } = await startSignedIn(server, firm.email);

const button = (name: string) => page.getByRole("button", { name, exact: true });
const waitForText = (text: string) => page.getByText(text, { exact: true }).first().waitFor();
const groupRow = page.getByRole("row", { name: "Silk Family" });
const openTab = (name: string) =>
  page.getByRole("tablist", { name: "Client group" }).getByRole("tab", { name }).click();
const getOfferedClients = () =>
  page.getByRole("table", { name: "Clients without a group" }).locator("label").allInnerTexts();
await button("Client Groups").first().click();

test("a new group shows its clients' overdue tasks, and its clients can't be added to another group", async () => {
  await button("New Group").click();
  await button("Create Group").click();
  await waitForText("Group Name is required");
  await page.getByLabel("Group Name").fill("Silk Family");
  await page.getByLabel("Group Code").fill("silk");
  await page.getByLabel("Category").click();
  await page.getByRole("menuitem", { name: "Add New" }).click();
  await page.getByLabel("Category Name").fill("Co-owners");
  await button("Submit").click();
  await expect.poll(() => page.getByLabel("Category").innerText()).toBe("Co-owners");
  const search = page.getByPlaceholder("Search ungrouped clients by name…");
  await search.fill("silk ho");
  await search.press("Enter");
  await expect.poll(getOfferedClients).toHaveLength(1);
  await page.getByRole("checkbox", { name: "Silk House" }).click();
  await search.fill("silk");
  for (const name of ["Silk Family Trust", "Silk Exports"])
    await page.getByRole("checkbox", { name }).click();
  // Selected clients stay selected when a search hides them.
  await search.fill("steel");
  await expect.poll(getOfferedClients).toHaveLength(1);
  await waitForText("3 selected");
  expect(await findAccessibilityProblems(page)).toEqual([]);
  // Meanwhile, another user adds one of these clients to another group.
  const otherGroup = await firm.call("clientGroups.create", { name: "Others", clientIds: [silkExports.id] });
  const takenRow = page.getByRole("row", { name: "Already in another group" });
  await takenRow.getByText("Silk Exports").waitFor();
  await button("Create Group").click();
  await page.getByText("Silk Exports belongs to the group Others.").waitFor();
  await takenRow.getByRole("checkbox").click();
  await waitForText("2 selected");
  await firm.call("clientGroups.delete", { id: otherGroup.id });
  await search.fill("silk");
  // Uses the keyboard, because a second click in the same place would count as a double click.
  await page.getByRole("checkbox", { name: "Silk Exports" }).press("Space");
  await waitForText("3 selected");
  await button("Create Group").dblclick();
  await waitForText("Silk Family was added.");
  await expect.poll(() => groupRow.innerText()).toMatch(/SILK\s+Silk Family\s+Co-owners\s+3\s+1\s+1\s/);
  expect(await findAccessibilityProblems(page)).toEqual([]);

  await button("New group").click();
  await expect.poll(getOfferedClients).toEqual([expect.stringContaining("Steel Works")]);
  await button("Cancel").click();
});

test("clients are added and removed on the group's page, and invoices need a client to bill", async () => {
  await groupRow.click();
  await waitForText("3 clients");
  // The pressed button disappears with its tab. The Tab key then moves the focus into the new tab.
  await button("View all").first().press("Enter");
  await page.locator(":focus:not(button)").waitFor();
  await page.keyboard.press("Tab");
  await expect.poll(() => button("Add Clients").evaluate((it) => it === document.activeElement)).toBe(true);
  await openTab("Overview");
  await button("Group Invoice").click();
  await waitForText('Set a "Bill to" client first');
  // The client to bill can be removed again.
  for (const [choice, billTo] of [
    ["Silk Exports", "Silk Exports"],
    ["None", "not set — edit group to choose"],
    ["Silk Exports", "Silk Exports"],
  ]) {
    await button("Edit").click();
    await page.getByLabel("Group Code").fill("");
    await page.getByLabel("Bill To Client").click();
    await page.getByRole("option", { name: choice }).click();
    await button("Save Changes").click();
    await waitForText(`Bill to: ${billTo}`);
  }
  expect(await page.getByText("SILK", { exact: true }).count()).toBe(0);

  await firm.call("clients.delete", { id: silkExports.id });
  await waitForText("2 clients");
  await waitForText("Bill to: not set — edit group to choose");

  await openTab("Members");
  await button("Remove Silk Family Trust").click();
  await waitForText("1 client");
  await button("Add Clients").click();
  await page.getByRole("checkbox", { name: "Steel Works" }).click();
  const { id } = await firm.client("Silk Mills");
  // Uses the keyboard, because this checkbox is now where the last click was, and would ignore a second click there.
  await page.getByRole("checkbox", { name: "Silk Mills" }).press("Space");
  await waitForText("2 selected");
  // A deleted client is deselected automatically. Otherwise, the other clients couldn't be added.
  await firm.call("clients.delete", { id });
  await waitForText("1 selected");
  await button("Add Selected").click();
  await waitForText("1 client(s) linked.");
  await waitForText("2 clients");
  await openTab("Tasks");
  await page.getByRole("row", { name: "GSTR-3B" }).waitFor();
  expect(await findAccessibilityProblems(page)).toEqual([]);
});

test("if removing a portal contact fails, an error is shown and the contact stays in the list", async () => {
  await openTab("Members");
  await button("Add Contact").click();
  await page.getByLabel("First Name").fill("Meera");
  await button("Add Contact").nth(1).click();
  await waitForText("First name and email are required");
  await page.getByLabel("Email").fill("meera@silk.example");
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await page.keyboard.press("Enter");
  await waitForText("Meera now has portal access to every client in this group.");
  // The focus isn't on "Remove", where another Enter would remove the new contact.
  await expect.poll(() => button("Add Contact").evaluate((it) => it === document.activeElement)).toBe(true);
  await server.restart(async () => {
    await button("Remove Meera").click();
    await waitForText("Could not remove portal contact");
  });
  await button("Remove Meera").click();
  await waitForText("No portal contacts yet");
});

test("after a group was deleted, its clients can be added to other groups, and the list of groups opens", async () => {
  await button("More actions").click();
  await page.getByRole("menuitem", { name: "Delete Group" }).click();
  await button("Delete").click();
  await waitForText("Client group deleted");
  await waitForText("No client groups yet");
  const { items } = await firm.call("clientGroups.listUngroupedClients", {});
  expect(items.map(({ businessName }) => businessName)).toEqual([
    "Silk Family Trust",
    "Silk House",
    "Steel Works",
  ]);
});
