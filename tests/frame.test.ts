import { randomUUID } from "node:crypto";
import { handlers } from "@server/handlers";
import { Refusal } from "@server/store/refusal";
import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import { COMMAND_MODULES } from "@/contract/constants/permissions";
import { startApp, startSignedIn } from "./app";
import { clickOutside } from "./clickOutside";
import { findAccessibilityProblems } from "./findAccessibilityProblems";
import { signOut } from "./signIn";

const server = await startTestServer();
const owner = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const { electron, page, dataFolder } = await startSignedIn(server, owner.email);

const button = (name: string) => page.getByRole("button", { name, exact: true });
const sidebar = () => page.getByRole("navigation", { name: "Workspace" });
const heading = () => page.getByRole("heading", { level: 1 }).innerText();
const isSeen = (text: string) => page.getByText(text, { exact: true }).isVisible();

test("the sidebar opens by its key, leads to every module, and back goes the way one came", async () => {
  const width = () => sidebar().evaluate((element) => element.clientWidth);
  expect(await width()).toBe(88);
  await page.keyboard.press("Control+b");
  await expect.poll(width).toBe(248);

  await sidebar().getByRole("button", { name: "Leads" }).click();
  expect(await heading()).toBe("Leads");
  await sidebar().getByRole("button", { name: "Registers" }).hover();
  const flyout = page.getByRole("dialog", { name: "Registers" });
  // A new one comes last.
  expect((await flyout.getByRole("button").allInnerTexts()).slice(0, 4)).toEqual([
    "Digital Signature",
    "License",
    "Passwords",
    "Document In / Out",
  ]);
  // One who presses the entry instead of waiting still finds the flyout open.
  await sidebar().getByRole("button", { name: "Registers" }).click();
  await flyout.getByRole("button", { name: "Passwords" }).click();
  expect(await heading()).toBe("Passwords");

  await page.reload();
  await expect.poll(heading).toBe("Passwords");

  await sidebar().getByRole("button", { name: "Clients", exact: true }).click();
  await page.getByPlaceholder("Search clients…").focus();
  await page.keyboard.press("Alt+ArrowLeft");
  expect(await heading()).toBe("Clients");
  await page.getByRole("heading", { level: 1 }).click();
  await page.keyboard.press("Alt+ArrowLeft");
  await expect.poll(heading).toBe("Passwords");
});

test("one Tab leads past the frame, and whoever goes elsewhere by keyboard goes on there", async () => {
  const focused = () => page.evaluate(() => document.activeElement!.ariaLabel);
  await page.reload();
  await sidebar().waitFor();
  await page.keyboard.press("Tab");
  await page.keyboard.press("Enter");
  await expect.poll(focused).toBe("Passwords");

  await sidebar().getByRole("button", { name: "Clients", exact: true }).press("Enter");
  await expect.poll(focused).toBe("Clients");
  await button("Tools").press("Enter");
  await page.keyboard.press("Enter");
  await expect.poll(focused).toBe("Activity Log");
  await page.keyboard.press("Control+k");
  await page.keyboard.type("leads");
  await page.keyboard.press("Enter");
  await expect.poll(focused).toBe("Leads");
});

test("the registers open by the pointer's movement, not when something closes above it", async () => {
  const flyout = page.getByRole("dialog", { name: "Registers" });
  const { x, y } = (await sidebar().getByRole("button", { name: "Registers" }).boundingBox())!;
  await page.keyboard.press("Control+k");
  await page.mouse.move(x + 9, y + 9);
  await page.keyboard.press("Escape");
  await page.waitForTimeout(300);
  expect(await flyout.count()).toBe(0);
  await page.mouse.move(x + 10, y + 9);
  await flyout.waitFor();
  await page.mouse.move(600, 400);
  await expect.poll(() => flyout.count()).toBe(0);
});

test("in a narrow window the sidebar lies over the page until one has chosen, or pressed elsewhere", async () => {
  await page.setViewportSize({ width: 1100, height: 700 });
  const start = () => page.locator("main").evaluate((main) => main.getBoundingClientRect().left);
  const opened = page.getByRole("dialog", { name: "Workspace" });
  await button("Toggle sidebar").click();
  expect(await opened.getByRole("navigation").evaluate((nav) => nav.clientWidth)).toBe(248);
  expect(await start()).toBe(88);

  await opened.getByRole("button", { name: "Leads" }).click();
  await expect.poll(() => opened.count()).toBe(0);
  expect(await heading()).toBe("Leads");
  await button("Toggle sidebar").press("Enter");
  await clickOutside(page, 900, 400);
  await expect.poll(() => opened.count()).toBe(0);
  await expect.poll(() => page.evaluate(() => document.activeElement!.ariaLabel)).toBe("Toggle sidebar");

  // One that stands open beside the page doesn't come to lie over it by itself.
  await page.setViewportSize({ width: 1600, height: 1000 });
  await page.keyboard.press("Control+b");
  await expect.poll(start).toBe(248);
  await page.setViewportSize({ width: 1100, height: 700 });
  await expect.poll(start).toBe(88);
  expect(await opened.count()).toBe(0);
  await page.setViewportSize({ width: 1600, height: 1000 });
});

test("the palette finds commands by a part of their name, and runs them from the keyboard", async () => {
  await page.keyboard.press("Control+k");
  const found = () => page.getByRole("option").locator("span:first-child").allInnerTexts();
  await expect.poll(async () => (await found()).length).toBe(COMMAND_MODULES.length + 1);
  await page.keyboard.type("OUT");
  await expect.poll(found).toEqual(["Go to Document In / Out", "Sign out"]);
  await page.keyboard.type("x");
  await expect.poll(() => isSeen("No commands match “OUTx”.")).toBe(true);
  await page.getByRole("combobox").fill("go to t");
  await page.keyboard.press("ArrowDown");
  await page.keyboard.press("Enter");
  await expect.poll(heading).toBe("Team");
  expect(await page.getByRole("dialog").count()).toBe(0);
});

test("an open dialog leaves the window its buttons, and the title bar doesn't drag through it", async () => {
  await page.keyboard.press("Control+k");
  const dialog = page.getByRole("dialog");
  expect(await dialog.evaluate((panel) => getComputedStyle(panel).getPropertyValue("app-region"))).toBe(
    "no-drag",
  );
  await page.getByLabel("Minimize").click();
  const isMinimized = () =>
    electron.evaluate(({ BrowserWindow }) => BrowserWindow.getAllWindows()[0].isMinimized());
  await expect.poll(isMinimized).toBe(true);
  await electron.evaluate(({ BrowserWindow }) => BrowserWindow.getAllWindows()[0].restore());
  expect(await dialog.count()).toBe(1);
  await page.keyboard.press("Escape");
});

const notice = {
  title: "Office closed tomorrow",
  body: "The water supply fails.",
  priority: "Urgent" as const,
  audience: "all" as const,
  pinned: false,
  expiresOn: "2027-01-31",
};

test("an urgent notice stands in red under the bell, which says so when it couldn't be loaded", async () => {
  const list = handlers["notices.list"];
  let refusals = 0;
  handlers["notices.list"] = {
    right: "member",
    run: () => {
      refusals += 1;
      throw new Refusal("server_error", "The disk is full.");
    },
  };
  await owner.call("notices.create", notice);
  await expect.poll(() => refusals).toBe(1);
  await page.reload();
  // The page has been refused before anybody presses the bell.
  await expect.poll(() => refusals).toBeGreaterThan(1);
  await button("Notifications").click();
  const notices = page.getByRole("dialog", { name: "Notifications" });
  await notices.getByText("Couldn't load notices").waitFor();
  handlers["notices.list"] = list;
  await notices.getByRole("button", { name: "Try again" }).click();
  await expect.poll(() => isSeen("1 new")).toBe(true);
  const red = await notices
    .getByText("Urgent", { exact: true })
    .evaluate((pill) => getComputedStyle(pill).color);
  expect(red).toBe("rgb(191, 42, 42)");
  await page.keyboard.press("Escape");
});

test("a list too long for one message to the page arrives whole", async () => {
  const { store, clock } = server.context;
  const firm = store.firm(owner.user.tenantId!, { id: owner.user.id, now: clock.now });
  const posted = { posterId: owner.user.id, postedAt: clock.now() };
  firm.runInTransaction(() => {
    for (let count = 0; count < 1100; count++)
      firm.write("notices", { id: randomUUID(), ...notice, ...posted });
  });
  await button("Notifications").click();
  await page.getByText("1101 new").waitFor();
  await page.keyboard.press("Escape");
});

test.each([
  { width: 1600, height: 1000, hasWords: true },
  { width: 1366, height: 768, hasWords: true },
  { width: 960, height: 560, hasWords: false },
])("at $width × $height nothing overlaps, and an accessibility checker finds nothing", async (size) => {
  const { hasWords, ...viewport } = size;
  await page.setViewportSize(viewport);
  const apps = page.getByRole("navigation", { name: "Apps" });
  const strip = await apps.evaluate((nav) => ({
    hasWords: [...nav.querySelectorAll("span")].every((word) => word.offsetWidth > 1),
    isCut: nav.scrollWidth > nav.clientWidth,
  }));
  expect(strip).toEqual({ hasWords, isCut: false });
  for (const isSidebarOpen of [false, true]) {
    // What stands side by side in the title bar and in the top bar.
    const overlaps = await page.evaluate(() =>
      [document.querySelector("header")!, document.querySelector("main")!.previousElementSibling!]
        .flatMap((bar) => [...bar.children].map((item) => item.getBoundingClientRect()))
        .filter(({ left, right, top }, index, boxes) => {
          const next = boxes[index + 1];
          return right > innerWidth || (next && next.top < top + 30 && next.left > left && next.left < right);
        }),
    );
    expect(overlaps).toEqual([]);
    expect(await findAccessibilityProblems(page), `sidebar open: ${isSidebarOpen}`).toEqual([]);
    await page.keyboard.press("Control+b");
  }
  await sidebar().getByRole("button", { name: "Registers" }).hover();
  await page.getByRole("dialog").waitFor();
  expect(await findAccessibilityProblems(page)).toEqual([]);
  for (const name of ["Notifications", "View", "AR Account of Asha Rao"]) {
    await button(name).click();
    expect(await findAccessibilityProblems(page), name).toEqual([]);
    await page.keyboard.press("Escape");
  }
  await page.keyboard.press("Control+k");
  await page.getByRole("combobox").waitFor();
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await page.keyboard.press("Escape");
});

test("the window closes over a half-filled form only when the user says so, and loads anew with it", async () => {
  await sidebar().getByRole("button", { name: "Clients", exact: true }).press("Enter");
  await page.getByRole("button", { name: "Add client" }).first().press("Enter");
  const name = page.getByLabel("Business Name");
  await name.fill("Aarohan Textiles");
  await Promise.all([page.waitForEvent("load"), button("Refresh").press("Enter")]);
  await expect.poll(() => name.inputValue()).toBe("Aarohan Textiles");
  await page.getByRole("heading", { level: 1 }).click();
  await page.keyboard.press("Alt+ArrowLeft");
  await button("Stay").press("Enter");
  await button("Back to Clients").press("Enter");
  await button("Stay").press("Enter");

  // As the taskbar does it.
  const isMinimized = await electron.evaluate(async ({ BrowserWindow }) => {
    const [window] = BrowserWindow.getAllWindows();
    window.minimize();
    await window.close();
    return window.isMinimized();
  });
  expect(isMinimized).toBe(false);
  expect(await isSeen('What you typed in "Add Client" would be lost.')).toBe(true);
  await button("Stay").press("Enter");
  await signOut(page);
  await button("Stay").press("Enter");
  await button("Cancel").press("Enter");

  // What was taken out again isn't asked about.
  await page.getByRole("button", { name: "Add client" }).first().press("Enter");
  await page.getByLabel("Email").fill("a");
  await page.getByLabel("Email").fill("");
  await button("Back to Clients").press("Enter");
  await page.getByRole("heading", { name: "Clients", exact: true }).waitFor();
});

test("notifications that were switched off stay off after a restart", async () => {
  await button("AR Account of Asha Rao").click();
  await page.getByRole("menuitem", { name: "Desktop notifications: On" }).click();
  await electron.close();
  const next = await startApp({ dataFolder, env: { KAVLO_API_URL: server.address } });
  await next.page.getByRole("button", { name: "Account of Asha Rao" }).click();
  await next.page.getByRole("menuitem", { name: "Desktop notifications: Off" }).waitFor();
});
