import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { createLetterPdf } from "@server/demo/plainPdf";
import { startTestServer } from "@server/testing";
import type { ElectronStandIn } from "@stand-in/standIn";
import type { Locator } from "playwright";
import { expect, test } from "vitest";
import { startSignedIn } from "./app";
import { findAccessibilityProblems } from "./findAccessibilityProblems";
import { createScannedPdf } from "./scannedPdf";

const server = await startTestServer();
const firm = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const zoya = await server.hire(firm.user, "Employee", "Zoya Khan");
const { id: clientId } = await firm.client("Aarohan Textiles");
const { electron, page, dataFolder } = await startSignedIn(server, firm.email);

const button = (name: string) => page.getByRole("button", { name, exact: true });
const waitForText = (text: string) => page.getByText(text, { exact: true }).first().waitFor();
const getTab = (name: string) =>
  page.getByRole("tablist", { name: "Client", exact: true }).getByRole("tab", { name, exact: true });
const hasFocus = (element: Locator) => element.evaluate((element) => element === document.activeElement);

/** Creates a file that the next file dialog returns. */
async function createAndChooseFile(name: string, content: Buffer | string) {
  const path = join(dataFolder, name);
  writeFileSync(path, content);
  const answerDialog = (electron: unknown, path: string) =>
    (electron as ElectronStandIn).standIn.answerNextDialog([path]);
  await electron.evaluate(answerDialog, path);
}

await button("Clients").first().click();
await page.getByRole("row", { name: "Aarohan Textiles" }).click();

/** Two pixels wide. */
const RED_AND_BLUE_PNG = Buffer.from(
  "iVBORw0KGgoAAAANSUhEUgAAAAIAAAABCAIAAAB7QOjdAAAAD0lEQVR4nGP4z8AARP8BAAoAAf/Kr3ZkAAAAAElFTkSuQmCC",
  "base64",
);

test("shared images and PDFs open in a preview, and other files are downloaded", async () => {
  await getTab("Documents").click();
  await waitForText("No documents shared");
  const shareDocument = async (name: string, content: Buffer | string) => {
    await createAndChooseFile(name, content);
    await button("+ Share document").click();
    await button(name).waitFor();
  };
  /** The red values (0 to 255) of two pixels, in the left and the right half of the PDF page. */
  const getRedLevels = () =>
    page.locator("canvas").evaluate((canvas: HTMLCanvasElement) => {
      const redAt = (part: number) =>
        canvas.getContext("2d")!.getImageData(canvas.width * part, canvas.height / 2, 1, 1).data[0];
      return [redAt(0.2), redAt(0.8)];
    });

  await shareDocument("scan.pdf", createScannedPdf());
  await button("scan.pdf").click();
  await expect.poll(getRedLevels).toEqual([255, 0]);
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await page.keyboard.press("Escape");
  await expect.poll(() => hasFocus(button("scan.pdf"))).toBe(true);

  await shareDocument("letter.pdf", createLetterPdf("Engagement", ["From April"]));
  await button("letter.pdf").click();
  await expect.poll(getRedLevels).toEqual([255, 255]);
  await button("Close").click();

  await shareDocument("stamp.png", RED_AND_BLUE_PNG);
  await button("stamp.png").click();
  const image = page.getByRole("img", { name: "stamp.png" });
  await expect.poll(() => image.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBe(2);
  await button("Close").click();

  await shareDocument("broken.pdf", "No PDF at all");
  await button("broken.pdf").click();
  await waitForText("Invalid PDF structure.");
  await button("Close").click();

  await shareDocument("Terms.docx", "Terms");
  await button("Download Terms.docx").dblclick();
  await waitForText("File saved");
  expect(readFileSync(join(dataFolder, "downloads/Terms.docx"), "utf8")).toBe("Terms");
  await button("Remove Terms.docx").click();
  await waitForText("Document removed");
  // The double click has saved the file only once.
  expect(await page.getByText("File saved", { exact: true }).count()).toBe(1);
  expect(await findAccessibilityProblems(page)).toEqual([]);
});

test("attachments can be added to a stored agreement, and its end date can be removed", async () => {
  const statuses = [{ label: "Signed", color: "#ffd24a" }];
  await firm.call("settings.set", { key: "sla_status", scope: "tenant", value: statuses });
  await getTab("Client Agreements").click();
  await button("+ Add agreement").click();
  await button("Add Attachments").click();
  await waitForText("Save the agreement first");
  const selectOption = async (field: string, option: string) => {
    await page.getByRole("combobox", { name: field }).click();
    await page.getByRole("option", { name: option, exact: true }).click();
  };
  await page.getByLabel("Name Of Document").fill("Retainer");
  await selectOption("Status", "Signed");
  await selectOption("Billing Frequency", "Monthly");
  await page.getByLabel("End Date").fill("2027-12-31");
  await page.getByLabel("Retainer Fee").fill("12000");
  await button("Save").click();
  await page.getByRole("row", { name: /Retainer .* 31 Dec 2027 Signed Monthly ₹12,000 —/ }).waitFor();

  await button("Retainer").click();
  await createAndChooseFile("signed.pdf", createScannedPdf());
  await button("Add Attachments").click();
  await button("Remove signed.pdf").waitFor();
  await page.getByLabel("End Date").fill("");
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await button("Save").click();
  await page.getByRole("row", { name: /Retainer .* — Signed Monthly ₹12,000 1/ }).waitFor();
  // The status has a light colour, which must be darkened to be readable.
  expect(await findAccessibilityProblems(page)).toEqual([]);

  await button("Delete agreement Retainer").click();
  await waitForText('Are you sure you want to delete "Retainer"? This can\'t be undone.');
  await button("Delete").click();
  await waitForText("No agreements");
});

test("the Add menu opens the text field for a note, and only its author can delete a note", async () => {
  await zoya.call("clientNotes.create", { clientId, body: "Calls after 4 pm." });
  await button("+ Add").click();
  await page.getByRole("menuitem", { name: "Note" }).click();
  const noteField = page.getByLabel("Write a note");
  await expect.poll(() => hasFocus(noteField)).toBe(true);
  await page.keyboard.type("  Moved");
  await page.keyboard.press("Enter");
  await page.keyboard.type("to Surat ");
  await page.keyboard.press("Control+Enter");
  await expect.poll(() => noteField.inputValue()).toBe("");
  await waitForText("Moved to Surat");
  await waitForText("Calls after 4 pm.");
  expect(await findAccessibilityProblems(page)).toEqual([]);

  // `button` would fail if Zoya's note had this button too.
  await button("Actions for this note").click();
  await page.getByRole("menuitem", { name: "Delete" }).click();
  await button("Delete").click();
  await page.getByText("Moved").waitFor({ state: "detached" });
  expect(await button("Actions for this note").count()).toBe(0);
});
