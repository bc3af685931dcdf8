import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { startTestServer } from "@server/testing";
import type { ElectronStandIn } from "@stand-in/standIn";
import { expect, test } from "vitest";
import { startSignedIn } from "./app";
import { findAccessibilityProblems } from "./findAccessibilityProblems";
import { readWordText } from "./readWordText";

const server = await startTestServer();
const firm = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const { id: companyId } = await firm.call("secretarial.companies.create", {
  name: "Silk House Private Limited",
  kind: "Private Limited",
  data: { address: "12 MG Road,\nPune" },
});
const director = {
  event: "Appointment",
  date: "2024-01-01",
  name: "Meera Pillai",
  designation: "Director",
  din: "06214478",
  address: "4 Hill Road, Pune",
};
await firm.call("secretarial.records.create", { companyId, register: "directors", data: director });
const { electron, page, dataFolder } = await startSignedIn(server, firm.email);

const button = (name: string) => page.getByRole("button", { name, exact: true });
const waitForText = (text: string | RegExp) => page.getByText(text, { exact: true }).first().waitFor();
const field = (name: string) => page.getByLabel(name, { exact: true });
const preview = page.getByRole("region", { name: "Preview" });
async function selectOption(name: string, option: string) {
  await page.getByRole("combobox", { name, exact: true }).click();
  await page.getByRole("option", { name: option, exact: true }).click();
}
const readDownload = (name: string) => readFileSync(join(dataFolder, "downloads", name));
const listCompanies = async () => (await firm.call("secretarial.companies.list", {})).items;

test("a resolution names its missing fields, and its draft stays while the user opens other screens", async () => {
  await button("Secretarial").click();
  await button("Resolutions").click();
  await field("Date of the board meeting").fill("2027-01-01");
  expect(await field("Day (filled in from the date)").inputValue()).toBe("Friday");
  await preview.getByText("[TIME]").waitFor();
  await button("Download PDF").click();
  await waitForText(
    "Time of the board meeting, State for GST registration, Authorised signatory, Designation and 5 more",
  );
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await page.getByRole("button", { name: /^Directors & KMP/ }).click();
  await waitForText("Meera Pillai");
  await button("Resolutions").click();

  await preview.click();
  await page.keyboard.press("Alt+ArrowLeft");
  await button("Stay").click();
  await field("Time of the board meeting").fill("11:00");
  await field("State for GST registration").fill("Maharashtra");
  await selectOption("Authorised signatory (select a director, or choose another person)", "Meera Pillai");
  await selectOption("Person signing the resolution (a director or the Company Secretary)", "Meera Pillai");
  await button("Download PDF").click();
  await waitForText("PDF saved");
  const name = "silk-house-private-limited-gst-resolution";
  expect(readDownload(`${name}.pdf`).toString("latin1", 0, 5)).toBe("%PDF-");
  await button("Download Word").click();
  await waitForText("Word file saved");
  const text = await readWordText(readDownload(`${name}.docx`), "word/document.xml");
  expect(text).toContain("FRIDAY, 1 JANUARY 2027");
  expect(text).not.toContain("w:highlight");
  expect(await readWordText(readDownload(`${name}.docx`), "word/header1.xml")).toContain(
    "Regd Office: 12 MG Road, Pune",
  );
});

test("a template's placeholders become fields of the form, and two users can change different parts of a template", async () => {
  await button("Add template").click();
  await field("Title *").fill("Bank account");
  await field("Resolution text *").fill("RESOLVED THAT an account be opened with {{bank_name}}.");
  expect(await field("Label").inputValue()).toBe("Bank name");
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await button("Add template").last().click();
  await waitForText("Template added");
  // The draft of the GST resolution is still there.
  expect(await field("State for GST registration").inputValue()).toBe("Maharashtra");
  await selectOption("Resolution", "Bank account");
  await preview.getByText("[Bank name]").waitFor();
  await field("Bank name").fill("Deccan Union Bank");
  await preview.getByText("Deccan Union Bank").waitFor();

  const [{ createdAt, updatedAt, ...template }] = (await firm.call("secretarial.templates.list", {})).items;
  await button("Edit template").click();
  await field("Subject").fill("A new account");
  await firm.call("secretarial.templates.update", { ...template, title: "Opening of an account" });
  await button("Save template").click();
  await waitForText("Template saved");
  const { items } = await firm.call("secretarial.templates.list", {});
  expect(items).toMatchObject([{ title: "Opening of an account", subject: "A new account" }]);
  await preview.getByText("Subject: A new account").waitFor();

  await firm.call("secretarial.templates.delete", { id: template.id });
  await button("Edit template").waitFor({ state: "detached" });
  await preview.getByText("Deccan Union Bank").waitFor();
});

test("a letterhead's banner can be dragged to its place, and resolutions use the default letterhead", async () => {
  const answerNextDialog = (file: string) =>
    electron.evaluate(
      (electron: unknown, file) => (electron as ElectronStandIn).standIn.answerNextDialog([file]),
      file,
    );
  const images = await page.evaluate(() =>
    ["image/webp", "image/png"].map((type) => {
      const canvas = document.createElement("canvas");
      Object.assign(canvas, { width: 2000, height: 300 });
      return canvas.toDataURL(type).split(",")[1];
    }),
  );
  const bannerFile = join(dataFolder, "banner.png");
  const upload = async (base64Image: string) => {
    writeFileSync(bannerFile, base64Image, "base64");
    await answerNextDialog(bannerFile);
    await button("Upload image").first().click();
  };

  await button("Letterhead").click();
  await button("Add letterhead").click();
  await field("Name *").fill("Head office");
  await upload(images[0]);
  await waitForText("Could not read that image");
  await upload(images[1]);
  const banner = page.getByTitle("Header: drag to move, drag the corner to resize");
  await banner.hover();
  await page.mouse.down();
  const { x, y, width, height } = (await banner.boundingBox())!;
  const tenMillimetres = (10 / 186) * width;
  await page.mouse.move(x + width / 2, y + height / 2 + tenMillimetres);
  await page.mouse.up();
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await button("Save letterhead").click();
  await waitForText("Letterhead added");
  await button("Set as default").click();
  await waitForText("Default letterhead set");
  const [{ data }] = await listCompanies();
  expect(data).toMatchObject({
    address: "12 MG Road,\nPune",
    letterheads: [{ name: "Head office", headerBox: { x: 12, y: 18, w: 186, h: 28 } }],
  });

  await button("Resolutions").click();
  expect(await page.getByRole("combobox", { name: "Letterhead" }).innerText()).toBe("Head office · default");
});

test("if another user deletes the company, its draft stays on the screen and isn't used for another company", async () => {
  await firm.call("secretarial.companies.create", { name: "Adarsh Mills", kind: "Public Limited" });
  await field("Venue of the meeting").fill("Hotel Lalit");
  await firm.call("secretarial.companies.delete", { id: companyId });
  await waitForText(/^This company was deleted/);
  expect(await field("Venue of the meeting").inputValue()).toBe("Hotel Lalit");
  await button("Overview").click();
  await page.getByRole("heading", { name: "Adarsh Mills" }).waitFor();
});
