import { writeFile } from "node:fs/promises";
import { join } from "node:path";
import { startTestServer } from "@server/testing";
import type { Page } from "playwright";
import { expect, test } from "vitest";
import { startSignedIn } from "./app";
import { findAccessibilityProblems } from "./findAccessibilityProblems";

const GSTIN = "24AAKCA4821M1ZK";

const server = await startTestServer();
server.context.externalServices.getGstDatabase = () => async (gstin) =>
  gstin === GSTIN ? { legalName: "Aarohan Textiles Pvt Ltd", status: "Active" } : undefined;
const owner = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const bina = await server.hire(owner.user, "Manager", "Bina Shah");
const { page, dataFolder } = await startSignedIn(server, owner.email);
const { page: colleaguePage } = await startSignedIn(server, bina.email);
for (const each of [page, colleaguePage]) {
  await each.getByRole("navigation", { name: "Workspace" }).getByText("Clients", { exact: true }).click();
  await each.getByText("No rows").waitFor();
}

const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true });
const getTotalText = (page: Page) => page.getByRole("button", { name: "Total Clients" }).innerText();
/** The label of the focused element, or else its text. */
const getFocusedText = (page: Page) =>
  page.evaluate(() => document.activeElement?.ariaLabel ?? document.activeElement?.textContent);
const selectOption = async (page: Page, label: string, option: string) => {
  await page.getByLabel(label).click();
  await page.getByRole("option", { name: option }).click();
};

const getDescription = (field: Element) =>
  document.getElementById(field.getAttribute("aria-describedby") ?? "")?.textContent;

test("450 clients are imported from a csv file and exported again", async () => {
  const lines = Array.from({ length: 450 }, (_, index) => {
    const code = String(index + 1).padStart(4, "0");
    return `${code};Client ${code};Trust;+919820012345`;
  });
  const invalidLines = [
    "0451;Client 0451;;",
    "0452;Client 0452;Trust;+91 98200 12345 or 98200 12346",
    "0007;Client 0007 again;Trust;",
  ];
  const file = join(dataFolder, "clients.csv");
  const header = "\ufeffClient ID;Business Name;Business Entity;Mobile No";
  await writeFile(file, [header, ...lines, ...invalidLines].join("\r\n"));

  // Many users double-click on every button.
  await button(page, "Import").dblclick({ delay: 60 });
  const chooser = page.waitForEvent("filechooser");
  await button(page, "Choose file").click();
  await (await chooser).setFiles(file);
  await page.getByText("Missing Business Entity.").waitFor();
  await button(page, "Import 452 clients").click();
  await page.getByText("450 imported, 2 failed.").waitFor();
  await expect.poll(() => getFocusedText(page)).toBe("Done");
  // A click outside the dialog doesn't close it, because only the dialog lists the refused rows.
  await page.mouse.click(5, 300);
  expect(await page.getByRole("dialog").locator("tbody tr").allInnerTexts()).toEqual([
    "452\tMissing Business Entity.",
    "453\tMobile No: Use at most 20 characters.",
    "454\tAnother client already has the Client ID 0007.",
  ]);
  expect(await findAccessibilityProblems(page)).toEqual([]);
  // Escape closes the dialog without a question, because there is no unsaved input.
  await page.keyboard.press("Escape");
  expect(await getTotalText(page)).toContain("450");

  await button(page, "Export").click();
  await page.getByText("450 clients exported.").waitFor();

  await page.getByPlaceholder("Search clients…").fill(" client 0450 ");
  await page.getByText("Client 0450").click();
  await page.getByRole("heading", { name: "Client 0450" }).waitFor();
  await page.getByText("+91 98200 12345").first().waitFor();
  await button(page, "Back to Clients").click();
});

test("a verified GSTIN fills in the form, and a client without a client ID gets the next number", async () => {
  await button(page, "Add client").click();
  await page.getByLabel("GSTIN").fill("27AAPFU0939F1ZV");
  await button(page, "Verify").click();
  await page.getByText("The GST database has no registration for 27AAPFU0939F1ZV.").waitFor();
  expect(await page.getByLabel("Legal Name").inputValue()).toBe("");

  await page.getByLabel("Business PAN").fill("");
  // The GSTIN is copied with spaces around it, and in lower case.
  await page.getByLabel("Referred By").fill(` ${GSTIN.toLowerCase()} `);
  await page.keyboard.press("Control+A");
  await page.keyboard.press("Control+X");
  await page.getByLabel("GSTIN").focus();
  await page.keyboard.press("Control+A");
  await page.keyboard.press("Control+V");
  await page.keyboard.press("Enter");
  await page.getByText("Checked:").waitFor();
  expect(await page.getByLabel("Legal Name").inputValue()).toBe("Aarohan Textiles Pvt Ltd");
  expect(await page.getByLabel("Business PAN").inputValue()).toBe("AAKCA4821M");
  expect(await page.getByLabel("Place of Supply").innerText()).toBe("Gujarat");
  expect(await findAccessibilityProblems(page)).toEqual([]);

  // The firm can add sources to the built-in ones.
  await selectOption(page, "Source", "+ Add new source");
  await page.getByLabel("Source Name").fill("Alumni meet");
  await page.getByRole("dialog").getByRole("button", { name: "Save" }).click();
  await expect.poll(() => page.getByLabel("Source").innerText()).toBe("Alumni meet");
  await selectOption(page, "Source", "Referral");

  // The typed text is still there after a visit to the client list, and after a failed save.
  await page.getByLabel("Client ID").fill("0001");
  await button(page, "Clients").first().click();
  await page.getByPlaceholder("Search clients…").waitFor();
  await page.keyboard.press("Alt+ArrowLeft");
  await button(page, "Save").click();
  const duplicateIdError = "Another client already has the Client ID 0001.";
  await expect.poll(() => page.getByLabel("Client ID").evaluate(getDescription)).toBe(duplicateIdError);
  await page.getByLabel("Client ID").fill("");
  await page.getByLabel("Email").fill("accounts");
  await button(page, "Save").click();
  const emailError = page.getByText("This isn't a valid e-mail address.", { exact: true });
  await emailError.waitFor();
  await page.getByLabel("Email").fill("accounts@aarohan.example");
  expect(await emailError.count()).toBe(0);
  await button(page, "Save").click();
  await page.getByText("Aarohan Textiles Pvt Ltd was added as CL-0001.").waitFor();
  // The server sends at most one live event for clients every two seconds, and the import has just caused one.
  await expect.poll(() => getTotalText(colleaguePage), { timeout: 3000 }).toContain("451");
});

test("an action changes all selected clients, and a deleted client is no longer selected", async () => {
  await page.getByPlaceholder("Search clients…").fill("client 000");
  for (const code of ["0001", "0002", "0003", "0004"]) {
    await page
      .getByRole("row", { name: `Client ${code}` })
      .getByLabel("Select row")
      .click();
  }
  await button(page, "Delete Client 0004").click();
  await page.getByRole("alertdialog").getByRole("button", { name: "Delete" }).click();
  await page.getByText("Client deleted").waitFor();
  await page.getByText("3 selected", { exact: true }).waitFor();
  await expect.poll(() => getFocusedText(page)).toContain("Client 0005");
  expect(await findAccessibilityProblems(page)).toEqual([]);

  // Selected clients are also changed while a search hides them.
  await page.getByPlaceholder("Search clients…").fill("aarohan");
  await button(page, "Mark Inactive").click();
  await page.getByText("3 clients updated.").waitFor();
  await expect.poll(() => page.getByRole("button", { name: "Active" }).first().innerText()).toContain("447");
  expect(await page.getByText("selected").count()).toBe(0);
  expect(await getFocusedText(page)).toBe("Search clients");
});

test("two users can change different fields of one client, and an emptied field stays empty", async () => {
  const pages = [page, colleaguePage];
  for (const page of pages) {
    await page.getByPlaceholder("Search clients…").fill("0010");
    await button(page, "Edit Client 0010").click();
    await expect.poll(() => page.getByLabel("Mobile No").inputValue()).toBe("+919820012345");
  }
  await selectOption(page, "Place of Supply", "Goa");
  await page.getByLabel("Mobile No").fill("");
  await selectOption(colleaguePage, "Place of Supply", "Goa");
  await colleaguePage.getByLabel("City").fill("Panaji");
  for (const page of pages) {
    await button(page, "Save").click();
    await page.getByText("Client 0010 was updated.").waitFor();
  }
  await button(page, "Edit Client 0010").click();
  await expect.poll(() => page.getByLabel("City").inputValue()).toBe("Panaji");
  expect(await page.getByLabel("Mobile No").inputValue()).toBe("");
  await button(page, "Cancel").click();
});

test("a client list that can't be loaded shows an error, and loads once the server is back", async () => {
  await server.restart(async () => {
    await page.reload();
    await page.getByText("Couldn't load clients").waitFor();
    expect(await page.getByText("No rows").count()).toBe(0);
    // Clicked while the server is away, because the list then loads automatically and the button disappears.
    await button(page, "Try again").click();
  });
  await page.getByText("out of 450 items").waitFor({ timeout: 20_000 });
});
