import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import { startSignedIn } from "./app";
import { findAccessibilityProblems } from "./findAccessibilityProblems";

const server = await startTestServer();
const owner = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const silk = await owner.client("Silk House");
await owner.client("Jute House");
await owner.call("clientContacts.create", {
  clientId: silk.id,
  firstName: "Rekha",
  lastName: "Solanki",
  email: "rekha@silk.example",
  mobile: "98250 55016",
});
const { page, electron } = await startSignedIn(server, owner.email);

const button = (name: string) => page.getByRole("button", { name, exact: true });
async function openRegister(name: string) {
  await page.getByRole("navigation", { name: "Workspace" }).getByText("Registers").click();
  await button(name).click();
}
const listDscs = async () => (await owner.call("dsc.list", {})).items;

test("a new DSC gets the contact details of its holder, and an expired one is listed in the Action Center", async () => {
  await openRegister("Digital Signature");
  await button("Add DSC").first().click();
  await button("SI Silk House CL-0001").click();
  await page.getByRole("button", { name: "Client DSC Pick the contact" }).click();
  await page.getByRole("button", { name: "Rekha Solanki" }).click();
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await button("Next: DSC Details ›").dblclick();
  expect(await page.getByPlaceholder("Holder name").inputValue()).toBe("Rekha Solanki");
  expect(await page.getByLabel("Email Id").inputValue()).toBe("rekha@silk.example");
  expect(await page.getByLabel("Mobile No").inputValue()).toBe("98250 55016");
  await page.getByLabel("Expiry Date").fill("2027-01-04");
  await page.getByPlaceholder("Password").fill("4711");
  await page.getByText("2 / 2 filled").waitFor();
  expect(await findAccessibilityProblems(page)).toEqual([]);
  // The server's error message contains the label that the field has in this form.
  const id = page.getByLabel("ID", { exact: true });
  await id.fill("0".repeat(101));
  await button("✓ Save DSC").click();
  await page.getByText("ID: Use at most 100 characters.").waitFor();
  await id.fill("");
  await button("✓ Save DSC").dblclick();
  await page.getByText("Rekha Solanki has been registered for Silk House.").waitFor();
  const [dsc, ...others] = await listDscs();
  expect(others).toEqual([]);
  expect(dsc).toMatchObject({ mobile: "+919825055016", status: "Expired", hasPassword: true });
  expect(dsc.displayId).toMatch(/^DSC-\d{4}$/);

  await button("Action Center").click();
  await page.getByRole("tab", { name: "Expired DSC 1" }).click();
  await page.getByText("Expired 04 Jan 2027").click();
  await page.getByRole("heading", { name: "Rekha Solanki" }).waitFor();
});

test("a revealed password is hidden after a change, and an emptied password field keeps the stored password", async () => {
  await button("Reveal").click();
  await page.getByText("4711").waitFor();
  await button("Edit").click();
  const field = page.getByPlaceholder("Password");
  await field.fill("0815");
  await button("✓ Save Changes").click();
  await page.getByText("DSC updated").waitFor();
  await page.getByText("••••••••").waitFor();
  await button("Reveal").click();
  await page.getByText("0815").waitFor();

  await button("Edit").click();
  await field.fill("0");
  await field.fill("");
  await page.getByLabel("Expiry Date").fill("2028-01-04");
  await button("✓ Save Changes").click();
  await expect.poll(async () => (await listDscs())[0]).toMatchObject({ status: "Active", hasPassword: true });
  expect(await findAccessibilityProblems(page)).toEqual([]);
});

test("selecting another client clears the previous holder's data, but not what the user has typed", async () => {
  await page.getByRole("main").getByRole("button", { name: "Digital Signature" }).click();
  await button("Add DSC").first().click();
  await button("SI Silk House CL-0001").click();
  await page.getByRole("button", { name: "Client DSC Pick the contact" }).click();
  await page.getByRole("button", { name: "Rekha Solanki" }).click();
  await button("Next: DSC Details ›").click();
  await page.getByLabel("Email Id").fill("office@jute.example");
  await button("Back").click();
  await button("Change").click();
  await page.getByPlaceholder("Type business name or code…").fill("jute");
  await page.keyboard.press("Enter");
  await button("Next: DSC Details ›").click();
  const placeholders = ["Holder name", "10-digit mobile", "name@company.example"];
  const values = placeholders.map((placeholder) => page.getByPlaceholder(placeholder).inputValue());
  expect(await Promise.all(values)).toEqual(["", "", "office@jute.example"]);
  await button("Cancel").click();
});

test("a DSC that is added on a client's page belongs to this client", async () => {
  await page.getByRole("navigation", { name: "Workspace" }).getByText("Clients", { exact: true }).click();
  await page.getByText("Jute House").click();
  await button("+ Add").click();
  await page.getByRole("menuitem", { name: "DSC" }).click();
  expect(await button("Change").count()).toBe(0);
  await page.getByRole("button", { name: "Organisational DSC" }).click();
  await button("Next: DSC Details ›").click();
  expect(await page.getByPlaceholder("Holder name").inputValue()).toBe("Jute House");
  await page.getByLabel("Expiry Date").fill("2028-05-01");
  await button("✓ Save DSC").click();
  await page.getByRole("row", { name: "Jute House" }).waitFor();
  expect((await listDscs()).map(({ clientName }) => clientName)).toEqual(["Silk House", "Jute House"]);
  expect(await findAccessibilityProblems(page)).toEqual([]);
});

test("a licence's link opens in the browser, and its registration number can be cleared", async () => {
  await openRegister("License");
  await button("Add license").click();
  await button("SI Silk House CL-0001").click();
  await page.getByPlaceholder("Enter Name").fill("Trade license");
  await page.getByLabel("Registration No").fill("TL/2100");
  await page.getByLabel("Expiry Date").fill("2027-02-04");
  await page.getByLabel("URL").fill("https://trade.example/");
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await button("✓ Save License").click();
  await page.getByText("Trade license has been registered for Silk House.").waitFor();
  await page.getByRole("row", { name: "Trade license" }).getByText("Expiring soon").click();

  const opened = electron.evaluate(
    ({ shell }) =>
      new Promise<string>((resolve) => {
        shell.openExternal = async (url) => resolve(url);
      }),
  );
  await page.getByRole("link", { name: "https://trade.example/" }).click();
  expect(await opened).toBe("https://trade.example/");

  const facts = page.getByRole("region", { name: "License Info" });
  expect(await facts.innerText()).toContain("TL/2100");
  await button("Edit").click();
  expect(await button("Change").count()).toBe(0);
  await page.getByLabel("Registration No").fill("");
  await button("✓ Save Changes").click();
  await page.getByText("License updated").waitFor();
  expect(await facts.innerText()).toContain("Registration No\n—");
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await button("Delete").click();
  await page.getByText("No license records").waitFor();
});
