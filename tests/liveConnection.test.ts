import { randomUUID } from "node:crypto";
import { startTestServer } from "@server/testing";
import type { Page } from "playwright";
import { expect, test } from "vitest";
import { startSignedIn } from "./app";

const server = await startTestServer();

test("users immediately see each other's changes, also after the server has restarted", async () => {
  const owner = await server.openFirm("Rao & Co.", "asha@rao.example");
  const bina = await server.hire(owner.user, "Employee", "Bina Shah");
  const pages: Page[] = [];
  for (const { email } of [owner, bina]) {
    const { page } = await startSignedIn(server, email);
    await page.getByRole("button", { name: "Notifications" }).click();
    await page.getByText("You're all caught up").waitFor();
    pages.push(page);
  }
  const areOnline = () => [owner, bina].map(({ user }) => server.context.live.isOnline(user.id));
  await expect.poll(areOnline).toEqual([true, true]);

  // Only the recipient's window counts the message as unread.
  const { id: conversationId } = await owner.call("chat.getOrCreateDirectConversation", {
    userId: bina.user.id,
  });
  const unreadBadge = (page: Page, count: number) =>
    page.getByRole("button", { name: `Chat ${count}`, includeHidden: true });
  await owner.call("chat.sendMessage", { conversationId, body: "Is the return filed?" });
  // The first message may take longer, because a window only counts unread messages after its first screen has loaded.
  await unreadBadge(pages[1], 1).waitFor();
  await owner.call("chat.sendMessage", { conversationId, body: "The client asks." });
  await unreadBadge(pages[1], 2).waitFor({ timeout: 2000 });
  expect(await pages[0].getByRole("button", { name: /^Chat \d/, includeHidden: true }).count()).toBe(0);

  // The access tokens of both users expire while the server is stopped.
  await server.restart(async () => {
    server.advanceClock(16 * 60);
    await pages[0].keyboard.press("F5");
    await pages[0].getByText("Couldn't refresh").waitFor();
    await pages[0].waitForTimeout(6000);
  });
  // The windows haven't reconnected yet, so they receive no events about the new notice and the new role.
  const title = "The office opens at ten";
  const { store, clock } = server.context;
  const firm = store.firm(owner.user.tenantId!, { id: owner.user.id, now: clock.now });
  firm.edit("staff", bina.user.id, { roleId: firm.getOrThrow("staff", owner.user.id).roleId });
  firm.write("notices", {
    id: randomUUID(),
    title,
    body: "Tomorrow only.",
    priority: "Normal",
    audience: "all",
    pinned: false,
    expiresOn: null,
    posterId: owner.user.id,
    postedAt: clock.now(),
  });
  expect(areOnline()).toEqual([false, false]);
  await expect.poll(areOnline, { timeout: 20_000 }).toEqual([true, true]);
  for (const page of pages) await page.getByRole("main").getByText(title).waitFor({ timeout: 2000 });
  await pages[1].getByRole("navigation", { name: "Workspace" }).getByText("Team", { exact: true }).waitFor();
}, 60_000);

test("without a live connection, a screen loads automatically after an error, and regularly checks for changes", async () => {
  const owner = await server.openFirm("Iyer & Co.", "ravi@iyer.example");
  const { id } = await owner.client("Silk House");
  await owner.call("leads.create", { contactPersonName: "Meera Pillai" });
  const { electron, page } = await startSignedIn(server, owner.email);
  await page.clock.install({ time: server.context.clock.now() });
  await electron.evaluate(({ net }) => {
    net.WebSocket = class {
      constructor() {
        throw new Error("The proxy refuses it.");
      }
    } as never;
  });
  await server.restart(async () => {
    await page.getByRole("navigation", { name: "Workspace" }).getByText("Leads", { exact: true }).click();
    await page.getByText("Couldn't load leads").waitFor();
  });
  await page.clock.fastForward(5000);
  await page.getByText("Meera Pillai").waitFor();

  await page.getByRole("navigation", { name: "Workspace" }).getByText("Clients", { exact: true }).click();
  await page.getByText("Silk House").waitFor();
  await owner.call("clients.update", { id, businessName: "Silk Exports" });
  await owner.call("settings.set", { key: "modules.enabled", scope: "tenant", value: { leads: false } });
  await page.clock.fastForward(30_000);
  await page.getByText("Silk Exports").waitFor();
  await page.clock.fastForward(1000);
  await page
    .getByRole("navigation", { name: "Workspace" })
    .getByText("Leads", { exact: true })
    .waitFor({ state: "detached" });
  await page.getByText("Changes show with a delay").waitFor();
}, 60_000);
