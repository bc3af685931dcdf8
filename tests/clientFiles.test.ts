import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { createLetterPdf } from "@server/demo/plainPdf";
import { startTestServer } from "@server/testing";
import type { ElectronStandIn } from "@stand-in/standIn";
import type { Locator } from "playwright";
import { expect, test } from "vitest";
import { startSignedIn } from "./app";
import { findBarriers } from "./findBarriers";
import { scannedPdf } from "./scannedPdf";

const server = await startTestServer();
const firm = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const zoya = await server.hire(firm.user, "Employee", "Zoya Khan");
const { id: clientId } = await firm.client("Aarohan Textiles");
const { electron, page, dataFolder } = await startSignedIn(server, firm.email);

const button = (name: string) => page.getByRole("button", { name, exact: true });
const sees = (text: string) => page.getByText(text, { exact: true }).first().waitFor();
const tab = (name: string) =>
  page.getByRole("tablist", { name: "Client", exact: true }).getByRole("tab", { name, exact: true });
const hasFocus = (element: Locator) => element.evaluate((element) => element === document.activeElement);

/** Answers the next file dialog with a new file. */
async function choose(name: string, content: Buffer | string) {
  const path = join(dataFolder, name);
  writeFileSync(path, content);
  const answer = (electron: unknown, path: string) =>
    (electron as ElectronStandIn).standIn.answerNextDialog([path]);
  await electron.evaluate(answer, path);
}

await button("Clients").first().click();
await page.getByRole("row", { name: "Aarohan Textiles" }).click();

/** Red on the left, blue on the right. */
const PICTURE = Buffer.from(
  "iVBORw0KGgoAAAANSUhEUgAAAAIAAAABCAIAAAB7QOjdAAAAD0lEQVR4nGP4z8AARP8BAAoAAf/Kr3ZkAAAAAElFTkSuQmCC",
  "base64",
);

test("shared pictures and PDFs are shown, scanned ones too, and other files are saved", async () => {
  await tab("Documents").click();
  await sees("No documents shared");
  const share = async (name: string, content: Buffer | string) => {
    await choose(name, content);
    await button("+ Share document").click();
    await button(name).waitFor();
  };
  /** How light the page is at its left and at its right. */
  const halves = () =>
    page.locator("canvas").evaluate((canvas: HTMLCanvasElement) => {
      const lightAt = (part: number) =>
        canvas.getContext("2d")!.getImageData(canvas.width * part, canvas.height / 2, 1, 1).data[0];
      return [lightAt(0.2), lightAt(0.8)];
    });

  await share("scan.pdf", scannedPdf());
  await button("scan.pdf").click();
  await expect.poll(halves).toEqual([255, 0]);
  expect(await findBarriers(page)).toEqual([]);
  await page.keyboard.press("Escape");
  await expect.poll(() => hasFocus(button("scan.pdf"))).toBe(true);

  await share("letter.pdf", createLetterPdf("Engagement", ["From April"]));
  await button("letter.pdf").click();
  await expect.poll(halves).toEqual([255, 255]);
  await button("Close").click();

  await share("stamp.png", PICTURE);
  await button("stamp.png").click();
  const picture = page.getByRole("img", { name: "stamp.png" });
  await expect.poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBe(2);
  await button("Close").click();

  await share("broken.pdf", "No PDF at all");
  await button("broken.pdf").click();
  await sees("Invalid PDF structure.");
  await button("Close").click();

  await share("Terms.docx", "Terms");
  await button("Download Terms.docx").dblclick();
  await sees("File saved");
  expect(readFileSync(join(dataFolder, "downloads/Terms.docx"), "utf8")).toBe("Terms");
  await button("Remove Terms.docx").click();
  await sees("Document removed");
  // He was asked once where to save it.
  expect(await page.getByText("File saved", { exact: true }).count()).toBe(1);
  expect(await findBarriers(page)).toEqual([]);
});

test("an agreement gets its files once it is saved, and its end can be taken back", async () => {
  const statuses = [{ label: "Signed", color: "#ffd24a" }];
  await firm.call("settings.set", { key: "sla_status", scope: "tenant", value: statuses });
  await tab("Client Agreements").click();
  await button("+ Add agreement").click();
  await button("Add Attachments").click();
  await sees("Save the agreement first");
  const pick = async (field: string, option: string) => {
    await page.getByRole("combobox", { name: field }).click();
    await page.getByRole("option", { name: option, exact: true }).click();
  };
  await page.getByLabel("Name Of Document").fill("Retainer");
  await pick("Status", "Signed");
  await pick("Billing Frequency", "Monthly");
  await page.getByLabel("End Date").fill("2027-12-31");
  await page.getByLabel("Retainer Fee").fill("12000");
  await button("Save").click();
  await page.getByRole("row", { name: /Retainer .* 31 Dec 2027 Signed Monthly ₹12,000 —/ }).waitFor();

  await button("Retainer").click();
  await choose("signed.pdf", scannedPdf());
  await button("Add Attachments").click();
  await button("Remove signed.pdf").waitFor();
  await page.getByLabel("End Date").fill("");
  expect(await findBarriers(page)).toEqual([]);
  await button("Save").click();
  await page.getByRole("row", { name: /Retainer .* — Signed Monthly ₹12,000 1/ }).waitFor();
  // The firm's colours are lighter than one can read.
  expect(await findBarriers(page)).toEqual([]);

  await button("Delete agreement Retainer").click();
  await sees('Are you sure you want to delete "Retainer"? This can\'t be undone.');
  await button("Delete").click();
  await sees("No agreements");
});

test("a note is written from anywhere on the page, and only its author can delete it", async () => {
  await zoya.call("clientNotes.create", { clientId, body: "Calls after 4 pm." });
  await button("+ Add").click();
  await page.getByRole("menuitem", { name: "Note" }).click();
  const composer = page.getByLabel("Write a note");
  await expect.poll(() => hasFocus(composer)).toBe(true);
  await page.keyboard.type("  Moved");
  await page.keyboard.press("Enter");
  await page.keyboard.type("to Surat ");
  await page.keyboard.press("Control+Enter");
  await expect.poll(() => composer.inputValue()).toBe("");
  await sees("Moved to Surat");
  await sees("Calls after 4 pm.");
  expect(await findBarriers(page)).toEqual([]);

  // Zoya's note has no such button: there is but one.
  await button("Actions for this note").click();
  await page.getByRole("menuitem", { name: "Delete" }).click();
  await button("Delete").click();
  await page.getByText("Moved").waitFor({ state: "detached" });
  expect(await button("Actions for this note").count()).toBe(0);
});
