import { execFile } from "node:child_process";
import { once } from "node:events";
import { readFileSync } from "node:fs";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { promisify } from "node:util";
import type { ElectronStandIn } from "@stand-in/standIn";
import { expect, test } from "vitest";
import { startApp } from "./app";

test.each([
  { screen: "1920x1040", size: [1600, 1000], minimumSize: [960, 560], maximized: false },
  { screen: "1366x728", size: [1366, 728], minimumSize: [960, 560], maximized: true },
  { screen: "1024x540", size: [1024, 540], minimumSize: [960, 540], maximized: true },
])("the window fits a work area of $screen", async ({ screen, size, minimumSize, maximized }) => {
  const { electron, page } = await startApp({ env: { SCREEN_SIZE: screen } });
  await expect
    .poll(() => electron.evaluate(({ BrowserWindow }) => BrowserWindow.getAllWindows()[0].isVisible()))
    .toBe(true);
  const state = await electron.evaluate(({ BrowserWindow }) => {
    const [first] = BrowserWindow.getAllWindows();
    return { size: first.getSize(), minimumSize: first.getMinimumSize(), maximized: first.isMaximized() };
  });
  expect(state).toEqual({ size, minimumSize, maximized });
  expect(await page.evaluate(() => window.api.window.isMaximized())).toBe(maximized);
  await electron.close();
});

const startSecondInstance = (dataFolder: string) =>
  promisify(execFile)(process.execPath, [
    "node_modules/electron/cli.js",
    ".",
    `--user-data-dir=${dataFolder}`,
  ]);

test("a user who starts the app again while its last change is still being sent gets a new window", async () => {
  const server = createServer().listen(0, "127.0.0.1");
  await once(server, "listening");
  const { port } = server.address() as AddressInfo;
  const { electron, page, dataFolder } = await startApp({
    env: { KAVLO_API_URL: `http://127.0.0.1:${port}` },
  });
  // Listens from now on, because the request may arrive before `evaluate` returns.
  const request = once(server, "request");
  await page.evaluate(() => {
    window.api.rpc("auth.requestOtp", { identifierKind: "email", identifier: "asha@rao.example" });
    window.api.window.close();
  });
  const [, response] = await request;
  const countWindows = () => electron.evaluate(({ BrowserWindow }) => BrowserWindow.getAllWindows().length);
  await expect.poll(countWindows).toBe(0);

  await startSecondInstance(dataFolder);
  expect(await countWindows()).toBe(1);
  response.end();
  await new Promise((resolve) => setTimeout(resolve, 200));
  expect(await countWindows()).toBe(1);
  server.close();
});

test("the app has only one window, which is isolated from other pages and scripts", async () => {
  const { electron, page, dataFolder } = await startApp();

  // A second start restores the first window instead of opening another one.
  await page.evaluate(() => window.api.window.minimize());
  await startSecondInstance(dataFolder);
  const minimizedStates = () =>
    electron.evaluate(({ BrowserWindow }) =>
      BrowserWindow.getAllWindows().map((window) => window.isMinimized()),
    );
  await expect.poll(minimizedStates).toEqual([false]);

  // Apart from zooming, the renderer can only call these 33 functions of the main process.
  const api = await page.evaluate(() => {
    const members = (value: object): string[] =>
      Object.entries(value).flatMap(([name, member]) =>
        typeof member === "object" ? members(member).map((inner) => `${name}.${inner}`) : name,
      );
    return members(window.api);
  });
  expect(api.filter((name) => !name.startsWith("view.") && name !== "platform")).toHaveLength(33);
  expect(await page.evaluate(() => window.api.getAppVersion())).toBe(
    JSON.parse(readFileSync("package.json", "utf8")).version,
  );

  // Zooming in ends at level 6, and zooming out at level -4.
  const zoomFactor = () =>
    electron.evaluate(({ BrowserWindow }) => BrowserWindow.getAllWindows()[0].webContents.getZoomFactor());
  const steps = { zoomIn: 1.2 ** 6, zoomOut: 1.2 ** -4, resetZoom: 1 };
  for (const [step, factor] of Object.entries(steps)) {
    await page.evaluate((name) => {
      for (let i = 0; i < 12; i++) window.api.view[name as "zoomIn"]();
    }, step);
    await expect.poll(zoomFactor).toBeCloseTo(factor);
  }
  await page.evaluate(() => window.api.view.zoomIn());
  await page.reload();
  await expect.poll(zoomFactor).toBeCloseTo(1.2);
  await page.evaluate(() => window.api.view.resetZoom());

  // Web links open in the default browser, other links do nothing, and the window's own page can't be left.
  const address = page.url();
  await page.evaluate(() => {
    for (const url of ["https://example.com/help", "mailto:someone@example.com", "file:///etc/hosts"])
      window.open(url);
  });
  const openedLinks = () =>
    electron.evaluate((electron) => (electron as ElectronStandIn).standIn.openedLinks);
  await expect.poll(openedLinks).toEqual(["https://example.com/help"]);
  await page.evaluate(() => {
    location.href = "https://example.com/";
  });
  await page.waitForTimeout(200);
  expect(page.url()).toBe(address);
  expect(await openedLinks()).toHaveLength(1);

  // Scripts that are added to the page don't run, neither from an address nor from text.
  const hasScriptRun = await page.evaluate(async () => {
    const attempts = [
      { src: "data:text/javascript,window.intruder = true" },
      { textContent: "window.intruder = true" },
    ];
    for (const attempt of attempts)
      document.head.append(Object.assign(document.createElement("script"), attempt));
    await new Promise((resolve) => setTimeout(resolve, 200));
    return "intruder" in window;
  });
  expect(hasScriptRun).toBe(false);
});
