import { startTestServer } from "@server/testing";
import type { ElectronStandIn } from "@stand-in/standIn";
import { expect, test } from "vitest";
import { startSignedIn } from "./app";

const server = await startTestServer();

test("a colleague's message shows at once, and from the background it calls the user", async () => {
  const asha = await server.openFirm("Rao & Co", "asha@rao.example");
  const meera = await server.hire(asha.user, "Employee", "Meera Iyer");
  const { electron, page } = await startSignedIn(server, asha.email);

  const { id: conversationId } = await meera.call("chat.getOrCreateDirectConversation", {
    userId: asha.user.id,
  });
  const write = (body: string) => meera.call("chat.sendMessage", { conversationId, body });
  const desktop = () =>
    electron.evaluate((electron) => {
      const { app, standIn } = electron as ElectronStandIn;
      const notifications = standIn.notifications.map(({ title, body }) => ({ title, body }));
      return { badge: app.getBadgeCount(), isFlashing: standIn.isFlashing(), notifications };
    });

  await write("The board papers are ready.");
  await page.getByRole("button", { name: "Chat 1" }).waitFor();
  expect(await desktop()).toEqual({ badge: 1, isFlashing: false, notifications: [] });

  await page.evaluate(() => window.api.window.minimize());
  await write("Dear Asha, ".repeat(30));
  const body = `${"Dear Asha, ".repeat(30).slice(0, 299)}…`;
  await expect
    .poll(desktop)
    .toEqual({ badge: 2, isFlashing: true, notifications: [{ title: "Meera Iyer", body }] });

  // What is typed in a dialog is given up only by who says so.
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
  // The title bar's.
  await page.getByLabel("Close").first().click();
  await page.getByRole("button", { name: "Stay" }).click();
  expect(await notes.inputValue()).toBe("By hand");
  await electron.evaluate((electron) => {
    (electron as ElectronStandIn).standIn.notifications[0].emit("click");
  });
  await page.getByRole("button", { name: "Leave" }).click();
  await page.locator("button[aria-current=page]", { hasText: "Chat" }).waitFor();
  expect(await page.getByRole("dialog").count()).toBe(0);
  // What it told of is open now, and read.
  await expect.poll(desktop).toMatchObject({ badge: 0, isFlashing: false });

  // He has read both there. Whoever wants to be left alone still finds the count of what comes.
  await expect.poll(desktop).toMatchObject({ badge: 0 });
  await runCommand("Go to Home");
  await page.getByRole("button", { name: "Asha Rao" }).click();
  await page.getByRole("menuitem", { name: "Desktop notifications: On" }).click();
  await page.evaluate(() => {
    // A page that is driven by a test always counts as seen.
    Object.defineProperty(document, "visibilityState", { value: "hidden" });
    document.dispatchEvent(new Event("visibilitychange"));
    return window.api.window.minimize();
  });
  await write("Are you there?");
  await expect.poll(desktop).toMatchObject({ badge: 1, isFlashing: false, notifications: [{ body }] });
});
