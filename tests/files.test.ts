import { mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { ElectronStandIn } from "@stand-in/standIn";
import { expect, test } from "vitest";
import { startApp } from "./app";

const { electron, page, dataFolder } = await startApp();

const choose = (...files: string[]) =>
  electron.evaluate(
    (electron, chosen) => (electron as ElectronStandIn).standIn.answerNextDialog(chosen),
    files,
  );

test("the user attaches a file and saves one", async () => {
  const report = join(dataFolder, "REPORT.PDF");
  writeFileSync(report, "नमस्ते");
  const base64Data = Buffer.from("नमस्ते").toString("base64");
  const pickFile = () => page.evaluate(() => window.api.pickFile());

  await choose(report);
  const picked = { fileName: "REPORT.PDF", mimeType: "application/pdf", base64Data };
  expect(await pickFile()).toEqual(picked);
  await choose();
  expect(await pickFile()).toBeNull();
  // A double click asks him once.
  const chooser = page.waitForEvent("filechooser");
  const both = page.evaluate(() => Promise.all([window.api.pickFile(), window.api.pickFile()]));
  await (await chooser).setFiles(report);
  expect(await both).toEqual([picked, null]);

  const saveFile = () =>
    page.evaluate(
      (data) => window.api.saveFile({ suggestedName: "INV/7.pdf", base64Data: data }),
      base64Data,
    );
  expect(await saveFile()).toBe(true);
  expect(readFileSync(join(dataFolder, "downloads/INV_7.pdf"), "utf8")).toBe("नमस्ते");

  // What the user reads of a failure is the failure's own text.
  const folder = join(dataFolder, "folder");
  mkdirSync(folder);
  await choose(folder);
  await expect(saveFile()).rejects.toThrow(/evaluate: Error: EISDIR/);
});
