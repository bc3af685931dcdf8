import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import { startSignedIn } from "./app";
import { findBarriers } from "./findBarriers";

const server = await startTestServer();
const firm = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const names = ["Silk House", "Silk Exports", "Silk Family Trust", "Steel Works"];
const [house, exports] = await Promise.all(names.map((name) => firm.client(name)));
const task = { name: "GSTR-3B", startDate: "2026-12-20", targetDate: "2027-01-04" };
await firm.call("tasks.create", { clientId: house.id, ...task });
const { page } = await startSignedIn(server, firm.email);

const button = (name: string) => page.getByRole("button", { name, exact: true });
const sees = (text: string) => page.getByText(text, { exact: true }).first().waitFor();
const row = page.getByRole("row", { name: "Silk Family" });
const openTab = (name: string) =>
  page.getByRole("tablist", { name: "Client group" }).getByRole("tab", { name }).click();
const offered = () =>
  page.getByRole("table", { name: "Clients without a group" }).locator("label").allInnerTexts();
await button("Client Groups").first().click();

test("a new group takes clients who are then offered to no other, and shows what is late for them", async () => {
  await button("New Group").click();
  await button("Create Group").click();
  await sees("Group Name is required");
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
  await expect.poll(offered).toHaveLength(1);
  await page.getByRole("checkbox", { name: "Silk House" }).click();
  await search.fill("silk");
  for (const name of ["Silk Family Trust", "Silk Exports"])
    await page.getByRole("checkbox", { name }).click();
  // Who is picked stays so when a search hides him.
  await search.fill("steel");
  await expect.poll(offered).toHaveLength(1);
  await sees("3 selected");
  expect(await findBarriers(page)).toEqual([]);
  // A colleague is quicker with one of them.
  const other = await firm.call("clientGroups.create", { name: "Others", clientIds: [exports.id] });
  const takenRow = page.getByRole("row", { name: "Is in another group by now" });
  await takenRow.getByText("Silk Exports").waitFor();
  await button("Create Group").click();
  await page.getByText("Silk Exports belongs to the group Others.").waitFor();
  await takenRow.getByRole("checkbox").click();
  await sees("2 selected");
  await firm.call("clientGroups.delete", { id: other.id });
  await search.fill("silk");
  // By key: a second click in one place, so soon after the first, is taken for a double click.
  await page.getByRole("checkbox", { name: "Silk Exports" }).press("Space");
  await sees("3 selected");
  await button("Create Group").dblclick();
  await sees("Silk Family was added.");
  await expect.poll(() => row.innerText()).toMatch(/SILK\s+Silk Family\s+Co-owners\s+3\s+1\s+1\s/);
  expect(await findBarriers(page)).toEqual([]);

  await button("New group").click();
  await expect.poll(offered).toEqual([expect.stringContaining("Steel Works")]);
  await button("Cancel").click();
});

test("clients come and go on the group's page, and invoices need one of them", async () => {
  await row.click();
  await sees("3 clients");
  // The pressed button goes with its tab. Whoever works by keyboard goes on in the next one.
  await button("View all").first().press("Enter");
  await page.locator(":focus:not(button)").waitFor();
  await page.keyboard.press("Tab");
  await expect.poll(() => button("Add Clients").evaluate((it) => it === document.activeElement)).toBe(true);
  await openTab("Overview");
  await button("Group Invoice").click();
  await sees('Set a "Bill to" client first');
  // What was chosen can be taken back.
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
    await sees(`Bill to: ${billTo}`);
  }
  expect(await page.getByText("SILK", { exact: true }).count()).toBe(0);

  await firm.call("clients.delete", { id: exports.id });
  await sees("2 clients");
  await sees("Bill to: not set — edit group to choose");

  await openTab("Members");
  await button("Remove Silk Family Trust").click();
  await sees("1 client");
  await button("Add Clients").click();
  await page.getByRole("checkbox", { name: "Steel Works" }).click();
  const { id } = await firm.client("Silk Mills");
  // By key: it has come to where the other one was, and a second press there is taken for half a double click.
  await page.getByRole("checkbox", { name: "Silk Mills" }).press("Space");
  await sees("2 selected");
  // Who is gone can't be unticked, and would hold up the others.
  await firm.call("clients.delete", { id });
  await sees("1 selected");
  await button("Add Selected").click();
  await sees("1 client(s) linked.");
  await sees("2 clients");
  await openTab("Tasks");
  await page.getByRole("row", { name: "GSTR-3B" }).waitFor();
  expect(await findBarriers(page)).toEqual([]);
});

test("a portal contact whose removal fails is still there, and the user learns why", async () => {
  await openTab("Members");
  await button("Add Contact").click();
  await page.getByLabel("First Name").fill("Meera");
  await button("Add Contact").nth(1).click();
  await sees("First name and email are required");
  await page.getByLabel("Email").fill("meera@silk.example");
  expect(await findBarriers(page)).toEqual([]);
  await page.keyboard.press("Enter");
  await sees("Meera now has portal access to every client in this group.");
  // Not on "Remove", where one more Enter would take her access away.
  await expect.poll(() => button("Add Contact").evaluate((it) => it === document.activeElement)).toBe(true);
  await server.restart(async () => {
    await button("Remove Meera").click();
    await sees("Could not remove portal contact");
  });
  await button("Remove Meera").click();
  await sees("No portal contacts yet");
});

test("a deleted group frees its clients, and leads back", async () => {
  await button("More actions").click();
  await page.getByRole("menuitem", { name: "Delete Group" }).click();
  await button("Delete").click();
  await sees("Client group deleted");
  await sees("No client groups yet");
  const { items } = await firm.call("clientGroups.listUngroupedClients", {});
  expect(items.map(({ businessName }) => businessName)).toEqual([
    "Silk Family Trust",
    "Silk House",
    "Steel Works",
  ]);
});
