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

/** Quits, and starts again on the same data. */
async function restart() {
  await app.electron.close();
  app = await startApp({ dataFolder, env: { KAVLO_API_URL: server.address } });
}
const firmInTitleBar = () => app.page.getByRole("banner").getByText(FIRM).first();

test("a wrong code is refused with the server's sentence, the right one opens the firm", async () => {
  const { page } = app;
  const button = (name: string) => page.getByRole("button", { name, exact: true });
  const email = page.getByLabel("Work email");
  expect(await findAccessibilityProblems(page)).toEqual([]);

  await email.fill("abc");
  expect(await button("Send one-time password").isDisabled()).toBe(true);
  await email.fill("a@bc");
  await button("Send one-time password").click();
  await page.getByText("Could not send code").waitFor();
  // It was disabled meanwhile.
  await expect
    .poll(() => button("Send one-time password").evaluate((it) => it === document.activeElement))
    .toBe(true);

  await email.fill(OWNER);
  await button("Mobile").click();
  await page.getByLabel("Mobile number").fill("98765 4");
  expect(await button("Send one-time password").isDisabled()).toBe(true);
  await button("Email").click();
  await button("Send one-time password").click();

  const box = page.getByLabel("One-time code");
  await page.getByText("Resend available in 4").waitFor();
  expect(await findAccessibilityProblems(page)).toEqual([]);
  const code = server.lastCode();
  const wrong = code === "111111" ? "222222" : "111111";
  await box.fill(wrong);
  await button("Verify & Sign In").click();
  await page.getByText("That code isn't right. Check it and try again.").waitFor();
  await expect.poll(() => box.inputValue()).toBe("");
  expect(await button("Verify & Sign In").isDisabled()).toBe(true);

  // As it is pasted from a message that groups the digits.
  await page.keyboard.insertText(`${code.slice(0, 3)} ${code.slice(3)}`);
  expect(await box.inputValue()).toBe(code);
  await button("Verify & Sign In").click();
  await firmInTitleBar().waitFor();
});

test("the next start is signed in without a code, and goes on when its access token ends", async () => {
  await restart();
  await firmInTitleBar().waitFor();

  const paths: (string | undefined)[] = [];
  server.http.server.on("request", ({ url }) => paths.push(url));
  server.advanceClock(16 * 60);
  const answers = await app.page.evaluate(() =>
    Promise.all(["settings.list", "roles.list", "settings.list"].map((op) => window.api.rpc(op, {}))),
  );
  expect(answers.map(({ ok }) => ok)).toEqual([true, true, true]);
  expect(paths.filter((path) => path === "/v1/auth/refresh")).toHaveLength(1);
});

test("without a server the firm is known from the last time, and the live connection comes with the server", async () => {
  await server.restart(async () => {
    await restart();
    await firmInTitleBar().waitFor();
  });
  // He is called something else since, and hears of it as soon as the server is back.
  const { store, clock } = server.context;
  const firm = store.firm(user.tenantId!, { id: user.id, now: clock.now });
  firm.write("staff", { ...firm.getOrThrow("staff", user.id), displayName: "Asha Iyer" });
  await expect.poll(() => server.context.live.isOnline(user.id), { timeout: 20_000 }).toBe(true);
  await app.page.getByText("Asha Iyer!").waitFor();
}, 40_000);

test("who signs out and quits at once is signed out", async () => {
  await signOut(app.page);
  await restart();
  await app.page.getByRole("heading", { name: "Welcome back" }).waitFor();
  await signIn(app.page, server, OWNER);
  await firmInTitleBar().waitFor();
});

test("who isn't kept signed in is out at the next start, and a reload doesn't ask him again", async () => {
  await signOut(app.page);
  await app.page.getByLabel("Keep me signed in on this device").uncheck();
  await signIn(app.page, server, OWNER);
  await app.page.reload();
  await firmInTitleBar().waitFor();
  await restart();
  await signIn(app.page, server, OWNER);
  await firmInTitleBar().waitFor();
});

test("whose session ends while he types finds it when he signs in again, and nobody else does", async () => {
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
  // A dialog is closed by then. It waits in memory alone, since others hold passwords.
  await (await openTodo()).fill("Ask for the challan");
  await signInAgain(OWNER);
  expect(await page.evaluate(() => JSON.stringify([sessionStorage, localStorage]))).not.toContain("challan");
  expect(await (await openTodo()).inputValue()).toBe("Ask for the challan");
  // Whoever leaves it has given it up.
  await page.keyboard.press("Escape");
  await page.getByRole("button", { name: "Leave" }).click();
  expect(await (await openTodo()).inputValue()).toBe("");
  await page.keyboard.press("Escape");
  // The question names what he types.
  await signOut(page);
  await page.getByText("Leave without saving?").waitFor();
  await signInAgain(colleague.email);
  await page.getByText("Bina Shah!").waitFor();
  await signOut(page);
  await signIn(page, server, OWNER);
  await page.getByText("Asha Iyer!").waitFor();
});

test("the first code for a mobile number comes by mail, and the screen says so", async () => {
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
