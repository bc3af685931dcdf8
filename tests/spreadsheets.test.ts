import { spawn } from "node:child_process";
import { once } from "node:events";
import { copyFile, readFile, writeFile } from "node:fs/promises";
import { join } from "node:path";
import type { ElectronStandIn } from "@stand-in/standIn";
import { expect, test } from "vitest";
import { startApp } from "./app";

const { electron, page, dataFolder } = await startApp();

const answerNextDialog = (files: string[]) =>
  electron.evaluate(
    (electron, chosen) => (electron as ElectronStandIn).standIn.answerNextDialog(chosen),
    files,
  );
const savedFilePath = (name: string) => join(dataFolder, "downloads", name);

async function importFile(name: string, content: string | Uint8Array) {
  const path = join(dataFolder, name);
  await writeFile(path, content);
  const [chooser] = await Promise.all([
    page.waitForEvent("filechooser"),
    page.evaluate(() => {
      Object.assign(window, { parsed: window.api.pickAndParseSpreadsheet() });
    }),
  ]);
  await chooser.setFiles(path);
  return page.evaluate(() => (window as unknown as { parsed: unknown }).parsed);
}

test("a csv file with semicolons is parsed, and codes like 0042 and 12E3 stay text", async () => {
  expect(
    await importFile("clients.CSV", "\ufeffName;Code;Fee\r\nMehta, Rao;0042;1500\r\n;;\r\nसेठ;12E3;\r\n"),
  ).toEqual({
    fileName: join(dataFolder, "clients.CSV"),
    headers: ["Name", "Code", "Fee"],
    rows: [
      { Name: "Mehta, Rao", Code: "0042", Fee: 1500 },
      { Name: "सेठ", Code: "12E3" },
    ],
    rowNumbers: [2, 4],
  });
});

test("an exported list can be imported again", async () => {
  const rows = [
    { Name: "Mehta & Co", Mobile: 9820012345 },
    { Name: "Rao", PAN: "AAACR1234F" },
  ];
  const written = await page.evaluate(
    (rows) => window.api.pickAndWriteSpreadsheet({ suggestedName: "Clients 01/04.xlsx", rows }),
    rows,
  );
  expect(written).toBe(true);
  expect(await importFile("again.xlsx", await readFile(savedFilePath("Clients 01_04.xlsx")))).toMatchObject({
    rows,
  });
});

test("reports are saved unchanged, and attendance grids as workbooks", async () => {
  // The first rows of a long sheet are sent before the last ones.
  await page.evaluate(() => window.api.addSheetRows("april", [["Asha", "P"]]));
  await page.evaluate(() => window.api.addSheetRows("april", [["Dev", "A"]]));
  const written = await page.evaluate(async () => [
    await window.api.saveExportedFile({
      defaultFileName: "../dues.csv",
      filterName: "CSV",
      filterExtensions: ["csv"],
      base64Data: btoa("a,b\n"),
    }),
    await window.api.exportAttendanceGrid({
      defaultFileName: "april.xlsx",
      sheetName: "Attendance",
      title: "April",
      headers: ["Name", "1"],
      rows: [["Meera", "WK"]],
      sheetId: "april",
    }),
  ]);
  expect(written).toEqual([true, true]);
  expect(await readFile(savedFilePath(".._dues.csv"), "utf8")).toBe("a,b\n");
  expect(await importFile("april.xlsx", await readFile(savedFilePath("april.xlsx")))).toMatchObject({
    rows: [
      { April: "Name", "Column B": "1" },
      { April: "Asha", "Column B": "P" },
      { April: "Dev", "Column B": "A" },
      { April: "Meera", "Column B": "WK" },
    ],
  });
});

test.runIf(process.platform === "linux")(
  "if a file can't be saved, the error explains the reason",
  async () => {
    const save = async (path: string) => {
      await answerNextDialog([path]);
      return page.evaluate(() => window.api.saveFile({ suggestedName: "a.txt", base64Data: btoa("a") }));
    };
    await expect(save("/dev/full")).rejects.toThrow("The disk is full.");
    const runningProgram = join(dataFolder, "in use");
    await copyFile("/bin/sleep", runningProgram);
    const program = spawn(runningProgram, ["60"]);
    await once(program, "spawn");
    await expect(save(runningProgram)).rejects.toThrow("This file is open in another program.");
    program.kill();
  },
);

/** The longest time for which the main process didn't answer while `work` was running, as a fraction of the total time. */
async function measureLongestWait(work: Promise<unknown>): Promise<number> {
  let isDone = false;
  const markAsDone = () => {
    isDone = true;
  };
  work.then(markAsDone, markAsDone);
  const answerTimes = [performance.now()];
  while (!isDone) {
    await page.evaluate(() => window.api.window.isMaximized());
    answerTimes.push(performance.now());
  }
  const waits = answerTimes.slice(1).map((time, index) => time - answerTimes[index]);
  return Math.max(...waits) / (answerTimes.at(-1)! - answerTimes[0]);
}

test("the app stays responsive while it reads a long file, and refuses a file that is too large", async () => {
  const reading = importFile("long.csv", `Name\n${",\n".repeat(3_000_000)}Rao\n`);
  expect(await measureLongestWait(reading)).toBeLessThan(0.5);
  expect(await reading).toMatchObject({ rows: [{ Name: "Rao" }] });
  await expect(importFile("endless.csv", "Rao\n".repeat(30_000))).rejects.toThrow("This file is too large.");
});

test("the app stays responsive while it writes a long report", async () => {
  const writing = page.evaluate(() =>
    window.api.exportAttendanceGrid({
      defaultFileName: "long.xlsx",
      sheetName: "Certificates",
      headers: ["No.", "Holder"],
      rows: Array.from({ length: 30_000 }, (_, row) => [row, "Asha Rao"]),
    }),
  );
  expect(await measureLongestWait(writing)).toBeLessThan(0.5);
  expect(await writing).toBe(true);
});

test("cancelling a file dialog writes no file, and errors explain what is wrong with the file or folder", async () => {
  await answerNextDialog([]);
  expect(await page.evaluate(() => window.api.pickAndParseSpreadsheet())).toBeNull();
  await answerNextDialog([]);
  const save = () =>
    page.evaluate(() => window.api.pickAndWriteSpreadsheet({ suggestedName: "none.xlsx", rows: [] }));
  expect(await save()).toBe(false);
  await expect(readFile(savedFilePath("none.xlsx"))).rejects.toThrow("ENOENT");

  await answerNextDialog([join(dataFolder, "missing", "none.xlsx")]);
  await expect(save()).rejects.toThrow("This folder doesn't exist any more.");
  await expect(importFile("old.xls", "no workbook")).rejects.toThrow(
    /^page.evaluate: Error: This isn't an Excel workbook/,
  );
});
