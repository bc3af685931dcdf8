import { endUserSessions } from "@server/api/sessions";
import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import { type RunningApp, startApp } from "./app";
import { findAccessibilityProblems } from "./findAccessibilityProblems";
import { signIn, signOut } from "./signIn";

const FIRM = "Iyer Qureshi & Co.";
const OWNER = "asha@iyerqureshi.example";

const server = await startTestServer({ codesInTenMinutes: 100 });
const { user } = await server.openFirm(FIRM, OWNER);
let app: RunningApp = await startApp({ env: { KAVLO_API_URL: server.address } });
const { dataFolder } = app;

/** Restarts the app with the same data folder. */
async function restart() {
  await app.electron.close();
  app = await startApp({ dataFolder, env: { KAVLO_API_URL: server.address } });
}
const firmInTitleBar = () => app.page.getByRole("banner").getByText(FIRM).first();

test("a wrong code is refused with the server's error message, and the right one signs the user in", async () => {
  const { page } = app;
  const button = (name: string) => page.getByRole("button", { name, exact: true });
  const email = page.getByLabel("Work email");
  expect(await findAccessibilityProblems(page)).toEqual([]);

  await email.fill("abc");
  expect(await button("Send one-time password").isDisabled()).toBe(true);
  await email.fill("a@bc");
  await button("Send one-time password").click();
  await page.getByText("Could not send code").waitFor();
  // The button was disabled while the request was running, and then gets the focus back.
  await expect
    .poll(() => button("Send one-time password").evaluate((it) => it === document.activeElement))
    .toBe(true);

  await email.fill(OWNER);
  await button("Mobile").click();
  await page.getByLabel("Mobile number").fill("98765 4");
  expect(await button("Send one-time password").isDisabled()).toBe(true);
  await button("Email").click();
  await button("Send one-time password").click();

  const codeField = page.getByLabel("One-time code");
  await page.getByText("Resend available in 4").waitFor();
  expect(await findAccessibilityProblems(page)).toEqual([]);
  const code = server.lastCode();
  const wrongCode = code === "111111" ? "222222" : "111111";
  await codeField.fill(wrongCode);
  await button("Verify & Sign In").click();
  await page.getByText("That code isn't right. Check it and try again.").waitFor();
  await expect.poll(() => codeField.inputValue()).toBe("");
  expect(await button("Verify & Sign In").isDisabled()).toBe(true);

  // The user pastes the code from a message that groups the digits.
  await page.keyboard.insertText(`${code.slice(0, 3)} ${code.slice(3)}`);
  expect(await codeField.inputValue()).toBe(code);
  await button("Verify & Sign In").click();
  await firmInTitleBar().waitFor();
});

test("the user stays signed in after a restart, and an expired access token is renewed only once", async () => {
  await restart();
  await firmInTitleBar().waitFor();

  const requestPaths: (string | undefined)[] = [];
  server.http.server.on("request", ({ url }) => requestPaths.push(url));
  server.advanceClock(16 * 60);
  const answers = await app.page.evaluate(() =>
    Promise.all(["settings.list", "roles.list", "settings.list"].map((op) => window.api.rpc(op, {}))),
  );
  expect(answers.map(({ ok }) => ok)).toEqual([true, true, true]);
  expect(requestPaths.filter((path) => path === "/v1/auth/refresh")).toHaveLength(1);
});

test("without the server, the app starts with the cached user, and it connects when the server is back", async () => {
  await server.restart(async () => {
    await restart();
    await firmInTitleBar().waitFor();
  });
  // The user's name has changed since then. The app shows the new one as soon as it is connected.
  const { store, clock } = server.context;
  const firm = store.firm(user.tenantId!, { id: user.id, now: clock.now });
  firm.write("staff", { ...firm.getOrThrow("staff", user.id), displayName: "Asha Iyer" });
  await expect.poll(() => server.context.live.isOnline(user.id), { timeout: 20_000 }).toBe(true);
  await app.page.getByText("Asha Iyer!").waitFor();
}, 40_000);

test("a user who quits the app immediately after signing out stays signed out", async () => {
  await signOut(app.page);
  await restart();
  await app.page.getByRole("heading", { name: "Welcome back" }).waitFor();
  await signIn(app.page, server, OWNER);
  await firmInTitleBar().waitFor();
});

test("a user who doesn't want to stay signed in is signed out by a restart, but not by a reload", async () => {
  await signOut(app.page);
  await app.page.getByLabel("Keep me signed in on this device").uncheck();
  await signIn(app.page, server, OWNER);
  await app.page.reload();
  await firmInTitleBar().waitFor();
  await restart();
  await signIn(app.page, server, OWNER);
  await firmInTitleBar().waitFor();
});

test("unsaved text is restored after the session has ended, but only for the same user", async () => {
  const { page } = app;
  const name = page.getByLabel("Business Name");
  const openTodo = async () => {
    await page.getByRole("navigation", { name: "Apps" }).getByTitle("To-Do").click();
    await page.getByRole("button", { name: "Add To-Do" }).first().click();
    return page.getByRole("dialog").getByLabel("Title");
  };
  await page.getByRole("navigation", { name: "Workspace" }).getByText("Clients", { exact: true }).click();
  await page.getByRole("button", { name: "Add client" }).first().click();
  await name.fill("Silk House");
  const colleague = await server.hire(user, "Admin", "Bina Shah");
  const signInAgain = async (email: string) => {
    endUserSessions(server.context, user.id);
    await page.getByText("You were signed out").first().waitFor();
    await signIn(page, server, email);
    await firmInTitleBar().waitFor();
  };
  await signInAgain(OWNER);
  expect(await name.inputValue()).toBe("Silk House");
  // The end of the session closes dialogs. Their text is only kept in memory, because some contain passwords.
  await (await openTodo()).fill("Ask for the challan");
  await signInAgain(OWNER);
  expect(await page.evaluate(() => JSON.stringify([sessionStorage, localStorage]))).not.toContain("challan");
  expect(await (await openTodo()).inputValue()).toBe("Ask for the challan");
  // Text that the user has discarded isn't restored.
  await page.keyboard.press("Escape");
  await page.getByRole("button", { name: "Leave" }).click();
  expect(await (await openTodo()).inputValue()).toBe("");
  await page.keyboard.press("Escape");
  // The question contains the form's name, so the end of the session must close it.
  await signOut(page);
  await page.getByText("Leave without saving?").waitFor();
  await signInAgain(colleague.email);
  await page.getByText("Bina Shah!").waitFor();
  await signOut(page);
  await signIn(page, server, OWNER);
  await page.getByText("Asha Iyer!").waitFor();
});

test("the first code for a mobile number is sent by email, and the screen says so", async () => {
  const { page } = app;
  const owner = server.callAs((await server.signIn(OWNER)).accessToken);
  await owner("team.update", { id: user.id, mobile: "98765 43210" });
  await signOut(page);
  await page.getByRole("button", { name: "Mobile" }).click();
  await page.getByLabel("Mobile number").fill("98765 43210");
  await page.getByRole("button", { name: "Send one-time password" }).click();
  await page.getByRole("heading", { name: "Check your email" }).waitFor();
  await page.getByText("a•••@iyerqureshi.example").waitFor();
  await page.getByLabel("One-time code").fill(server.lastCode());
  await page.getByRole("button", { name: "Verify & Sign In" }).click();
  await firmInTitleBar().waitFor();
});
