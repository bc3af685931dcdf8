import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import { startSignedIn } from "./app";
import { findAccessibilityProblems } from "./findAccessibilityProblems";

const server = await startTestServer();
const firm = await server.openFirm("Rao & Partners", "asha@raopartners.example");
await server.hire(firm.user, "Employee", "Zoya Khan");
const details = { businessEntity: "Private Limited Company", mobile: "98250 41187", city: "Surat" };
const aarohan = await firm.client("Aarohan Textiles", details);
const bhandari = await firm.client("Bhandari Foods", details);
const meeraPillai = { firstName: "Meera", lastName: "Pillai", din: "08412267", isPrimary: true };
await firm.call("clientContacts.create", { clientId: bhandari.id, ...meeraPillai });
const { page } = await startSignedIn(server, firm.email);

const button = (name: string) => page.getByRole("button", { name, exact: true });
const openTab = (name: string) =>
  page.getByRole("tablist", { name: "Client", exact: true }).getByRole("tab", { name }).click();
const waitForText = (text: string) => page.getByText(text, { exact: true }).first().waitFor();
async function openClient(name: string) {
  await button("Clients").first().click();
  await page.getByRole("row", { name }).click();
  await page.getByRole("heading", { name }).waitFor();
}
await openClient("Aarohan Textiles");

test("if two users edit different fields of one client, both changes are saved", async () => {
  await button("Edit").nth(1).click();
  await page.getByLabel("Mobile Number").fill("");
  await firm.call("clients.update", { id: aarohan.id, city: "Pune" });
  await page.getByLabel("Email").fill("no address");
  await button("Save").click();
  await waitForText("Could not update business info");
  await waitForText("This isn't a valid e-mail address.");

  await page.getByLabel("Email").fill("accounts@aarohan.example");
  await button("Save").click();
  await waitForText("Business info updated");
  const { mobile, email, city } = await firm.call("clients.get", { id: aarohan.id });
  expect({ mobile, email, city }).toEqual({
    mobile: undefined,
    email: "accounts@aarohan.example",
    city: "Pune",
  });
  await waitForText("accounts@aarohan.example");
});

test("if another user has changed the same field, the user sees the other value before saving again", async () => {
  await button("Edit").nth(1).click();
  await page.getByLabel("Legal Name").fill("Aarohan Trust");
  await page.getByLabel("City").fill("Surat");
  await firm.call("clients.update", { id: aarohan.id, legalName: "Aarohan Society" });
  await button("Save").click();
  await waitForText("A colleague has changed this to “Aarohan Society”. Save again to keep your value.");
  await firm.call("clients.update", { id: aarohan.id, legalName: "Aarohan Sabha", city: "Nashik" });
  await button("Save").click();
  await waitForText("A colleague has changed this to “Aarohan Sabha”. Save again to keep your value.");
  await waitForText("A colleague has changed this to “Nashik”. Save again to keep your value.");
  await button("Save").click();
  await page.getByRole("dialog").waitFor({ state: "detached" });
  const { legalName, city } = await firm.call("clients.get", { id: aarohan.id });
  expect({ legalName, city }).toEqual({ legalName: "Aarohan Trust", city: "Surat" });

  // The second time, the user has only verified the stored GSTIN again.
  for (const buttonName of ["Add GSTIN", "Update GSTIN"]) {
    await button(buttonName).click();
    await page.getByRole("textbox", { name: "GSTIN" }).fill("29AAGCB7383J1Z4");
    await button("Verify").click();
    await firm.call("clients.update", { id: aarohan.id, gstin: "27AAPFU0939F1ZV" });
    await button("Save").click();
    await waitForText("A colleague has changed this to “27AAPFU0939F1ZV”. Save again to keep your value.");
    await button("Save").click();
    await page.getByRole("dialog").waitFor({ state: "detached" });
    expect((await firm.call("clients.get", { id: aarohan.id })).gstin).toBe("29AAGCB7383J1Z4");
  }
});

test("the details of another client's contact can be copied to a new contact", async () => {
  await openTab("Contacts");
  // The first of five quick clicks opens the dialog, and the others don't close it.
  await button("+ Add contact").click({ clickCount: 5, delay: 75 });
  await page.getByLabel("Search existing contacts").fill("meera pil");
  await page.getByRole("button", { name: "Meera Pillai (Client: Bhandari Foods)" }).click();
  expect(await page.getByLabel("DIN", { exact: true }).inputValue()).toBe("08412267");
  expect(await page.getByLabel("Mark as Primary").isChecked()).toBe(false);
  // An incomplete date isn't saved as an empty one.
  const birthday = page.getByLabel("Date of Birth");
  await birthday.press("1");
  await button("Save").click();
  expect(await birthday.evaluate((field) => field === document.activeElement)).toBe(true);
  await birthday.press("Backspace");
  await button("Save").dblclick();
  await waitForText("Contact added");

  // Contacts sign in to the portal with their e-mail address, so access requires one.
  const portalAccess = page.getByRole("switch", { name: "Client Portal Access" });
  expect(await portalAccess.isDisabled()).toBe(true);
  await button("Edit contact").click();
  await page.getByLabel("Email ID").fill("meera@pillai.example");
  await page.getByLabel("DIN", { exact: true }).fill("");
  await button("Save Changes").click();
  await portalAccess.click();
  await waitForText("meera@pillai.example can now sign in to the client portal.");
  const { items } = await firm.call("clientContacts.list", { clientId: aarohan.id });
  expect(items).toMatchObject([{ lastName: "Pillai", hasPortalAccess: true }]);
  expect(items[0].din).toBeUndefined();
});

test("a staff member who was added as assignee isn't offered as assignee again, but still as auditor", async () => {
  await openTab("Assignee");
  const getOfferedNames = async (role: string) => {
    await button(`+ Add ${role}`).click();
    await page.getByRole("menuitem").first().waitFor();
    const names = await page.getByRole("menuitem").allInnerTexts();
    await page.keyboard.press("Escape");
    return names;
  };
  expect(await getOfferedNames("Assignee")).toEqual(["Asha Rao", "Zoya Khan"]);
  await button("+ Add Assignee").click();
  await page.getByRole("menuitem", { name: "Zoya Khan" }).click();
  await page.getByRole("row", { name: "Zoya Khan Associate" }).waitFor();
  expect(await getOfferedNames("Assignee")).toEqual(["Asha Rao"]);
  await page.getByRole("tab", { name: "Auditor" }).click();
  expect(await getOfferedNames("Auditor")).toEqual(["Asha Rao", "Zoya Khan"]);
});

test("the accessibility checker finds no problems in the client's tabs and their dialogs", async () => {
  const buttonsByTab = { Master: "Update GSTIN", Contacts: "+ Add contact", Assignee: undefined };
  for (const [tab, buttonName] of Object.entries(buttonsByTab)) {
    await openTab(tab);
    expect(await findAccessibilityProblems(page)).toEqual([]);
    if (!buttonName) continue;
    await button(buttonName).click();
    expect(await findAccessibilityProblems(page)).toEqual([]);
    await button("Cancel").click();
  }
});

test("a client's page shows a new name, and closes after the client was deleted unless it has unsaved text", async () => {
  await openClient("Bhandari Foods");
  await firm.call("clients.update", { id: bhandari.id, businessName: "Bhandari Snacks" });
  await page.getByRole("navigation", { name: "Breadcrumb" }).getByText("Bhandari Snacks").waitFor();

  // Text in a closed dialog doesn't keep the page of a deleted client open, but text in an open dialog does.
  await button("+ Add").click();
  await page.getByRole("menuitem", { name: "Task" }).click();
  await page.getByLabel("Task Name").fill("Later");
  await button("Cancel").click();

  await openTab("Master");
  await button("Edit").nth(1).click();
  await page.getByLabel("Referred By").fill("Meera");
  await page.mouse.click(5, 300);
  await page.keyboard.type(" Pillai");
  await firm.call("clients.delete", { id: bhandari.id });
  await page.getByText("This client doesn't exist any more.").waitFor();
  expect(await page.getByLabel("Referred By").inputValue()).toBe("Meera Pillai");
  expect(await button("Save").isDisabled()).toBe(true);
  await page.keyboard.press("Escape");
  await button("Leave").click();
  await page.getByRole("heading", { name: "Client not found." }).waitFor();
  await page.getByText("This client isn't visible to you, or no longer exists.").waitFor();
  await button("Back to Clients").click();
  await page.getByRole("row", { name: "Aarohan Textiles" }).waitFor();
  expect(await page.getByText("Bhandari").count()).toBe(0);
});

test("an unsaved note can still be copied after its client was deleted", async () => {
  const { id } = await firm.client("Lotus Mills");
  await openClient("Lotus Mills");
  await openTab("Notes");
  const noteField = page.getByLabel("Write a note");
  await noteField.fill("The trustees meet on the 20th.");
  await firm.call("clients.delete", { id });
  await page.getByText("This client doesn't exist any more.").waitFor();
  expect(await noteField.inputValue()).toBe("The trustees meet on the 20th.");
  await noteField.fill("");
  await page.getByRole("heading", { name: "Client not found." }).waitFor();
});

test("a client stays on the screen if refreshing it fails", async () => {
  await openClient("Aarohan Textiles");
  await server.restart(async () => {
    await page.keyboard.press("F5");
    await page.waitForTimeout(500);
    expect(await page.getByRole("heading", { name: "Aarohan Textiles" }).isVisible()).toBe(true);
    await page.reload();
    await waitForText("Couldn't load client");
  });
});
