import { mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { ElectronStandIn } from "@stand-in/standIn";
import { expect, test } from "vitest";
import { startApp } from "./app";

const { electron, page, dataFolder } = await startApp();

const answerNextDialog = (...files: string[]) =>
  electron.evaluate(
    (electron, chosen) => (electron as ElectronStandIn).standIn.answerNextDialog(chosen),
    files,
  );

test("the user can pick a file, and save one", async () => {
  const report = join(dataFolder, "REPORT.PDF");
  writeFileSync(report, "नमस्ते");
  const base64Data = Buffer.from("नमस्ते").toString("base64");
  const pickFile = () => page.evaluate(() => window.api.pickFile());

  await answerNextDialog(report);
  const picked = { fileName: "REPORT.PDF", mimeType: "application/pdf", base64Data };
  expect(await pickFile()).toEqual(picked);
  await answerNextDialog();
  expect(await pickFile()).toBeNull();
  // While a file dialog is open, a second call opens no other one, and returns null.
  const chooser = page.waitForEvent("filechooser");
  const bothResults = page.evaluate(() => Promise.all([window.api.pickFile(), window.api.pickFile()]));
  await (await chooser).setFiles(report);
  expect(await bothResults).toEqual([picked, null]);

  const saveFile = () =>
    page.evaluate(
      (data) => window.api.saveFile({ suggestedName: "INV/7.pdf", base64Data: data }),
      base64Data,
    );
  expect(await saveFile()).toBe(true);
  expect(readFileSync(join(dataFolder, "downloads/INV_7.pdf"), "utf8")).toBe("नमस्ते");

  // Screens show the error's message, so it doesn't contain the prefix that Electron adds.
  const folder = join(dataFolder, "folder");
  mkdirSync(folder);
  await answerNextDialog(folder);
  await expect(saveFile()).rejects.toThrow(/evaluate: Error: EISDIR/);
});
