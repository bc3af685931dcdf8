import { startTestServer } from "@server/testing";
import type { ElectronStandIn } from "@stand-in/standIn";
import { expect, test } from "vitest";
import { startSignedIn } from "./app";

const server = await startTestServer();

test("a new chat message is counted immediately, and notifies the user if the window is in the background", async () => {
  const asha = await server.openFirm("Rao & Co", "asha@rao.example");
  const meera = await server.hire(asha.user, "Employee", "Meera Iyer");
  const { electron, page } = await startSignedIn(server, asha.email);

  const { id: conversationId } = await meera.call("chat.getOrCreateDirectConversation", {
    userId: asha.user.id,
  });
  const sendMessage = (body: string) => meera.call("chat.sendMessage", { conversationId, body });
  const readDesktopState = () =>
    electron.evaluate((electron) => {
      const { app, standIn } = electron as ElectronStandIn;
      const notifications = standIn.notifications.map(({ title, body }) => ({ title, body }));
      return { badge: app.getBadgeCount(), isFlashing: standIn.isFlashing(), notifications };
    });

  await sendMessage("The board papers are ready.");
  await page.getByRole("button", { name: "Chat 1" }).waitFor();
  expect(await readDesktopState()).toEqual({ badge: 1, isFlashing: false, notifications: [] });

  await page.evaluate(() => window.api.window.minimize());
  await sendMessage("Dear Asha, ".repeat(30));
  const body = `${"Dear Asha, ".repeat(30).slice(0, 299)}…`;
  await expect
    .poll(readDesktopState)
    .toEqual({ badge: 2, isFlashing: true, notifications: [{ title: "Meera Iyer", body }] });

  // Text in an open dialog is only discarded after the user has confirmed it.
  const runCommand = async (name: string) => {
    await page.keyboard.press("Control+k");
    await page.keyboard.type(name);
    await page.keyboard.press("Enter");
  };
  await runCommand("Go to Invoices");
  await page.getByRole("button", { name: "Record payment" }).click();
  const notes = page.getByLabel("Notes");
  await notes.fill("By hand");
  await runCommand("Go to Home");
  await page.getByRole("button", { name: "Stay" }).click();
  expect(await notes.inputValue()).toBe("By hand");
  await expect.poll(() => notes.evaluate((field) => field === document.activeElement)).toBe(true);
  // The first "Close" button is that of the title bar.
  await page.getByLabel("Close").first().click();
  await page.getByRole("button", { name: "Stay" }).click();
  expect(await notes.inputValue()).toBe("By hand");
  await electron.evaluate((electron) => {
    (electron as ElectronStandIn).standIn.notifications[0].emit("click");
  });
  await page.getByRole("button", { name: "Leave" }).click();
  await page.locator("button[aria-current=page]", { hasText: "Chat" }).waitFor();
  expect(await page.getByRole("dialog").count()).toBe(0);
  // The notification has opened the conversation, so its messages are read.
  await expect.poll(readDesktopState).toMatchObject({ badge: 0, isFlashing: false });

  // If desktop notifications are switched off, new messages are still counted.
  await expect.poll(readDesktopState).toMatchObject({ badge: 0 });
  await runCommand("Go to Home");
  await page.getByRole("button", { name: "Asha Rao" }).click();
  await page.getByRole("menuitem", { name: "Desktop notifications: On" }).click();
  await page.evaluate(() => {
    // A page that is controlled by a test is always "visible", even if its window is minimised.
    Object.defineProperty(document, "visibilityState", { value: "hidden" });
    document.dispatchEvent(new Event("visibilitychange"));
    return window.api.window.minimize();
  });
  await sendMessage("Are you there?");
  await expect
    .poll(readDesktopState)
    .toMatchObject({ badge: 1, isFlashing: false, notifications: [{ body }] });
});
