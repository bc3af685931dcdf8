import { startTestServer } from "@server/testing";
import type { ElectronStandIn } from "@stand-in/standIn";
import type { WebContentsView } from "electron";
import { expect, test } from "vitest";
import { startSignedIn } from "./app";
import { findAccessibilityProblems } from "./findAccessibilityProblems";
import { signIn, signOut } from "./signIn";

const server = await startTestServer();
const owner = await server.openFirm("Rao & Co.", "asha@rao.example");
const { electron, page } = await startSignedIn(server, owner.email);

const openWhatsApp = () => page.getByRole("button", { name: /^WhatsApp/ }).click();
const button = (name: string) => page.getByRole("button", { name });

await openWhatsApp();

/** The views that the main process shows over the page. */
const readViews = () =>
  electron.evaluate(({ BrowserWindow }) =>
    BrowserWindow.getAllWindows()[0].contentView.children.map((child) => {
      const view = child as WebContentsView;
      return { isVisible: view.getVisible(), url: view.webContents.getURL(), bounds: view.getBounds() };
    }),
  );
const readVisibility = async () => (await readViews()).map((view) => view.isVisible);

/** Whether the view uses this user's storage. */
const isStoredFor = (userId: string) =>
  electron.evaluate(({ BrowserWindow, session }, userId) => {
    const [view] = BrowserWindow.getAllWindows()[0].contentView.children as WebContentsView[];
    return view.webContents.session === session.fromPartition(`persist:whatsapp-${userId}`);
  }, userId);

test("WhatsApp fills the area below its toolbar at every zoom level", async () => {
  await expect.poll(readViews).toMatchObject([{ isVisible: true, url: "https://web.whatsapp.com/" }]);
  await page.evaluate(() => {
    for (let level = 0; level > -4; level--) window.api.view.zoomOut();
  });
  for (let level = -4; level <= 6; level++) {
    const measureExpectedBounds = async () => {
      const { x, y, width, height } = (await button("Reload WhatsApp").locator("..").boundingBox())!;
      const remainingHeight = (await page.evaluate(() => innerHeight)) - y - height;
      const factor = 1.2 ** level;
      return [x, y + height, width, remainingHeight].map((length) => Math.round(length * factor));
    };
    await expect
      .poll(
        async () => {
          const [{ bounds }] = await readViews();
          const expectedBounds = await measureExpectedBounds();
          return [bounds.x, bounds.y, bounds.width, bounds.height].map(
            (length, i) => length - expectedBounds[i],
          );
        },
        { message: `level ${level}` },
      )
      .toEqual([0, 0, 0, 0]);
    await page.evaluate(() => window.api.view.zoomIn());
  }
  await page.evaluate(() => window.api.view.resetZoom());
});

test("WhatsApp is hidden while a menu, a dialog or another screen is open", async () => {
  const openers = {
    menu: () => button("Account of").click(),
    flyout: () => button("Registers").hover(),
    palette: () => page.keyboard.press("Control+k"),
    dialog: () => button("Unlink this computer").click(),
  };
  for (const [name, open] of Object.entries(openers)) {
    await open();
    await expect.poll(readVisibility, { message: name }).toEqual([false]);
    await page.keyboard.press("Escape");
    await expect.poll(readVisibility, { message: name }).toEqual([true]);
  }
  await button("Chat").click();
  await expect.poll(readVisibility).toEqual([false]);
  // It also stays hidden when another screen is reloaded.
  await page.reload();
  await button("Chat").waitFor();
  expect(await readVisibility()).toEqual([false]);
  await openWhatsApp();
  await expect.poll(readVisibility).toEqual([true]);
  expect(await findAccessibilityProblems(page)).toEqual([]);
});

test("WhatsApp may only record audio and show notifications, and its links open in the system's browser", async () => {
  const answers = await electron.evaluate(async (electron) => {
    const [view] = electron.BrowserWindow.getAllWindows()[0].contentView.children as WebContentsView[];
    const contents = view.webContents as never as {
      session: { allows: (page: unknown, ...request: string[]) => Promise<boolean> };
      handleWindowRequest: (url: string) => void;
    };
    contents.handleWindowRequest("https://example.com/offer");
    contents.handleWindowRequest("file:///etc/hosts");
    const whatsAppPage = "https://web.whatsapp.com/";
    const permissionRequests = [
      ["media", whatsAppPage, "audio"],
      ["notifications", whatsAppPage],
      ["media", whatsAppPage, "video"],
      ["geolocation", whatsAppPage],
      ["notifications", "https://web.whatsapp.com.example/"],
    ];
    return {
      allowed: await Promise.all(
        permissionRequests.map((request) => contents.session.allows(contents, ...request)),
      ),
      opened: (electron as ElectronStandIn).standIn.openedLinks,
      userAgent: view.webContents.getUserAgent(),
    };
  });
  expect(answers).toEqual({
    allowed: [true, true, false, false, false],
    opened: ["https://example.com/offer"],
    userAgent: expect.stringMatching(/^Mozilla\/5\.0 \(.+\) .+ Chrome\/\d+\.0\.0\.0 Safari\/537\.36$/),
  });
});

test("unlinking clears the storage while no page is open that could write to it", async () => {
  const urlDuringClearing = electron.evaluate(
    ({ BrowserWindow, session }, userId) =>
      new Promise<string>((resolve) => {
        const [view] = BrowserWindow.getAllWindows()[0].contentView.children as WebContentsView[];
        session.fromPartition(`persist:whatsapp-${userId}`).clearStorageData = async () =>
          resolve(view.webContents.getURL());
      }),
    owner.user.id,
  );
  await button("Unlink this computer").click();
  await page.getByRole("button", { name: "Unlink", exact: true }).click();
  expect(await urlDuringClearing).toBe("about:blank");
  await expect.poll(readViews).toMatchObject([{ isVisible: true, url: "https://web.whatsapp.com/" }]);
});

test("each user has their own WhatsApp, which closes when they sign out", async () => {
  expect(await isStoredFor(owner.user.id)).toBe(true);
  await electron.evaluate(({ BrowserWindow }) => {
    const [view] = BrowserWindow.getAllWindows()[0].contentView.children as WebContentsView[];
    view.webContents.emit("page-title-updated", {}, "(12) WhatsApp");
  });
  await button("WhatsApp 12").waitFor();

  const bina = await server.hire(owner.user, "Manager", "Bina Shah");
  await signOut(page);
  await expect.poll(readViews).toEqual([]);
  await signIn(page, server, bina.email);
  await page.getByRole("button", { name: "WhatsApp", exact: true }).click();
  await expect.poll(readVisibility).toEqual([true]);
  expect(await isStoredFor(bina.user.id)).toBe(true);
});
