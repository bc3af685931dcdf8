import { endUserSessions } from "@server/api/sessions";
import { startTestServer } from "@server/testing";
import type { Page } from "playwright";
import { expect, test } from "vitest";
import { startApp, startSignedIn } from "./app";
import { findBarriers } from "./findBarriers";
import { signIn, signOut } from "./signIn";

const server = await startTestServer();
const { email, call, user } = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const app = await startSignedIn(server, email);

const openTab = (page: Page, name: string) => page.getByRole("tab", { name, exact: true }).click();
const lines = (page: Page) => page.getByRole("list").locator("textarea");
const shown = (page: Page) =>
  lines(page).evaluateAll((texts) => texts.map((text) => (text as HTMLTextAreaElement).value));
const stored = async () => (await call("notes.get", {})).blocks.map(({ text }) => text);

test("lines are typed, turned, ticked, moved and removed in their places", async () => {
  const { page } = app;
  await openTab(page, "Notes");
  await page.getByPlaceholder("Start typing your notes…").fill("Calls");
  const turn = async (line: string, entry: string) => {
    const row = page.getByRole("listitem").filter({ has: page.locator(`text="${line}"`) });
    await row.hover();
    await row.getByRole("button", { name: "Block actions" }).click();
    await page.getByRole("menuitem", { name: entry }).click();
  };
  await turn("Calls", "Checklist");
  // One types on: in the menu Enter would choose again.
  await expect.poll(() => lines(page).evaluate((text) => text === document.activeElement)).toBe(true);
  await page.keyboard.press("Enter");
  await page.keyboard.type("Bank");
  await page.keyboard.press("Enter");
  await page.keyboard.press("Backspace");
  // Back in the line above, whose text is whole.
  await page.keyboard.type("er");
  await page.getByRole("checkbox", { name: "Banker" }).click();
  await turn("Banker", "Move up");
  await page.getByText("All changes saved").waitFor();
  expect((await call("notes.get", {})).blocks).toMatchObject([
    { type: "checklist", text: "Banker", checked: true },
    { type: "checklist", text: "Calls", checked: false },
  ]);
  expect(await findBarriers(page)).toEqual([]);
  await turn("Calls", "Delete");
});

test("what was typed while the server was away is saved once it is back", async () => {
  const { page } = app;
  await server.restart(async () => {
    await lines(page).fill("Without the server");
    await page.getByText("Could not save notes").waitFor();
    await page.getByText("Unsaved changes").waitFor();
    await page.getByRole("button", { name: "Refresh" }).click();
    await page.getByText('What you typed in "Quick Notes" would be lost.').waitFor();
    await page.getByRole("button", { name: "Stay" }).press("Enter");
  });
  await expect.poll(stored, { timeout: 10_000 }).toEqual(["Without the server"]);
  await page.getByText("All changes saved").waitFor();
});

test("what was typed last is kept when one goes elsewhere, signs out or closes the window", async () => {
  const { page, electron, dataFolder } = app;
  await lines(page).fill("Before the other tab");
  await openTab(page, "Timesheet");
  await openTab(page, "Notes");
  await expect.poll(() => shown(page)).toEqual(["Before the other tab"]);

  await lines(page).fill("Before signing out");
  await signOut(page);
  await expect.poll(stored).toEqual(["Before signing out"]);
  await signIn(page, server, email);
  await openTab(page, "Notes");
  await expect.poll(() => shown(page)).toEqual(["Before signing out"]);

  await lines(page).fill("Before the end");
  await electron.close();
  expect(await stored()).toEqual(["Before the end"]);
  const next = await startApp({ dataFolder, env: { KAVLO_API_URL: server.address } });
  await openTab(next.page, "Notes");
  await expect.poll(() => shown(next.page)).toEqual(["Before the end"]);

  // From another machine, while nobody types here.
  await call("notes.save", { blocks: [{ id: "1", type: "paragraph", text: "From home" }] });
  await expect.poll(() => shown(next.page)).toEqual(["From home"]);
});

test("what was typed as the session ended is saved once the same user is back, beside what he wrote elsewhere", async () => {
  const bina = await server.hire(user, "Employee", "Bina Shah");
  const { page } = await startSignedIn(server, bina.email);
  await openTab(page, "Notes");
  await lines(page).fill("Half a thought");
  endUserSessions(server.context, bina.user.id);
  await page.getByText("You were signed out").first().waitFor();
  const atHome = server.callAs((await server.signIn(bina.email)).accessToken);
  await atHome("notes.save", { blocks: [{ id: "1", type: "paragraph", text: "From home" }] });
  await signIn(page, server, bina.email);
  await expect
    .poll(async () => (await atHome("notes.get", {})).blocks, { timeout: 10_000 })
    .toMatchObject([{ text: "From home" }, { text: "Half a thought" }]);
});
