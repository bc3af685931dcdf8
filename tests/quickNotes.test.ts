import { endUserSessions } from "@server/api/sessions";
import { startTestServer } from "@server/testing";
import type { Page } from "playwright";
import { expect, test } from "vitest";
import { startApp, startSignedIn } from "./app";
import { findAccessibilityProblems } from "./findAccessibilityProblems";
import { signIn, signOut } from "./signIn";

const server = await startTestServer();
const { email, call, user } = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const app = await startSignedIn(server, email);

const openTab = (page: Page, name: string) => page.getByRole("tab", { name, exact: true }).click();
const noteFields = (page: Page) => page.getByRole("list").locator("textarea");
const readShownNotes = (page: Page) =>
  noteFields(page).evaluateAll((texts) => texts.map((text) => (text as HTMLTextAreaElement).value));
const readStoredNotes = async () => (await call("notes.get", {})).blocks.map(({ text }) => text);

test("blocks can be added, converted, ticked, moved and deleted", async () => {
  const { page } = app;
  await openTab(page, "Notes");
  await page.getByPlaceholder("Start typing your notes…").fill("Calls");
  const selectBlockAction = async (text: string, action: string) => {
    const row = page.getByRole("listitem").filter({ has: page.locator(`text="${text}"`) });
    await row.hover();
    await row.getByRole("button", { name: "Block actions" }).click();
    await page.getByRole("menuitem", { name: action }).click();
  };
  await selectBlockAction("Calls", "Checklist");
  // The focus must be back in the text, because Enter would select the menu item again.
  await expect.poll(() => noteFields(page).evaluate((text) => text === document.activeElement)).toBe(true);
  await page.keyboard.press("Enter");
  await page.keyboard.type("Bank");
  await page.keyboard.press("Enter");
  await page.keyboard.press("Backspace");
  // Backspace has deleted the empty block, and the cursor is after "Bank" now.
  await page.keyboard.type("er");
  await page.getByRole("checkbox", { name: "Banker" }).click();
  await selectBlockAction("Banker", "Move up");
  await page.getByText("All changes saved").waitFor();
  expect((await call("notes.get", {})).blocks).toMatchObject([
    { type: "checklist", text: "Banker", checked: true },
    { type: "checklist", text: "Calls", checked: false },
  ]);
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await selectBlockAction("Calls", "Delete");
});

test("notes that were typed offline are saved as soon as the server can be reached again", async () => {
  const { page } = app;
  await server.restart(async () => {
    await noteFields(page).fill("Without the server");
    await page.getByText("Could not save notes").waitFor();
    await page.getByText("Unsaved changes").waitFor();
    await page.getByRole("button", { name: "Refresh" }).click();
    await page.getByText('What you typed in "Quick Notes" would be lost.').waitFor();
    await page.getByRole("button", { name: "Stay" }).press("Enter");
  });
  await expect.poll(readStoredNotes, { timeout: 10_000 }).toEqual(["Without the server"]);
  await page.getByText("All changes saved").waitFor();
});

test("a text that was too long to be saved is saved once the user has shortened it", async () => {
  const { page } = app;
  await noteFields(page).fill("x".repeat(10_001));
  await page.getByText("Use at most 10000 characters.").waitFor();
  await noteFields(page).fill("Shorter");
  await expect.poll(readStoredNotes, { timeout: 5000 }).toEqual(["Shorter"]);
});

test("the latest changes are saved when the user switches tabs, signs out or closes the window", async () => {
  const { page, electron, dataFolder } = app;
  await noteFields(page).fill("Before the other tab");
  await openTab(page, "Timesheet");
  await openTab(page, "Notes");
  await expect.poll(() => readShownNotes(page)).toEqual(["Before the other tab"]);

  await noteFields(page).fill("Before signing out");
  await signOut(page);
  await expect.poll(readStoredNotes).toEqual(["Before signing out"]);
  await signIn(page, server, email);
  await openTab(page, "Notes");
  await expect.poll(() => readShownNotes(page)).toEqual(["Before signing out"]);

  await noteFields(page).fill("Before the end");
  await electron.close();
  expect(await readStoredNotes()).toEqual(["Before the end"]);
  const restartedApp = await startApp({ dataFolder, env: { KAVLO_API_URL: server.address } });
  await openTab(restartedApp.page, "Notes");
  await expect.poll(() => readShownNotes(restartedApp.page)).toEqual(["Before the end"]);

  // Notes that were changed on another device appear here.
  await call("notes.save", { blocks: [{ id: "1", type: "paragraph", text: "From home" }] });
  await expect.poll(() => readShownNotes(restartedApp.page)).toEqual(["From home"]);
});

test("unsaved notes of an ended session are merged with changes from another device after signing in again", async () => {
  const bina = await server.hire(user, "Employee", "Bina Shah");
  const { page } = await startSignedIn(server, bina.email);
  await openTab(page, "Notes");
  await noteFields(page).fill("Half a thought");
  endUserSessions(server.context, bina.user.id);
  await page.getByText("You were signed out").first().waitFor();
  const callFromHome = server.callAs((await server.signIn(bina.email)).accessToken);
  await callFromHome("notes.save", { blocks: [{ id: "1", type: "paragraph", text: "From home" }] });
  await signIn(page, server, bina.email);
  await expect
    .poll(async () => (await callFromHome("notes.get", {})).blocks, { timeout: 10_000 })
    .toMatchObject([{ text: "From home" }, { text: "Half a thought" }]);
});
