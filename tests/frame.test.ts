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
const isTextVisible = (text: string) => page.getByText(text, { exact: true }).isVisible();

test("Ctrl B opens the sidebar, whose buttons open the modules, and Alt Left returns to the previous screen", async () => {
  const sidebarWidth = () => sidebar().evaluate((element) => element.clientWidth);
  expect(await sidebarWidth()).toBe(88);
  await page.keyboard.press("Control+b");
  await expect.poll(sidebarWidth).toBe(248);

  await sidebar().getByRole("button", { name: "Leads" }).click();
  expect(await heading()).toBe("Leads");
  await sidebar().getByRole("button", { name: "Registers" }).hover();
  const flyout = page.getByRole("dialog", { name: "Registers" });
  // A module that is added later is shown after these.
  expect((await flyout.getByRole("button").allInnerTexts()).slice(0, 4)).toEqual([
    "Digital Signature",
    "License",
    "Passwords",
    "Document In / Out",
  ]);
  // Hovering has already opened the flyout, and a click doesn't close it.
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

test("with the keyboard, users can skip the frame, and the focus moves to a screen that they open", async () => {
  const focusedLabel = () => page.evaluate(() => document.activeElement!.ariaLabel);
  await page.reload();
  await sidebar().waitFor();
  await page.keyboard.press("Tab");
  await page.keyboard.press("Enter");
  await expect.poll(focusedLabel).toBe("Passwords");

  await sidebar().getByRole("button", { name: "Clients", exact: true }).press("Enter");
  await expect.poll(focusedLabel).toBe("Clients");
  await button("Tools").press("Enter");
  await page.keyboard.press("Enter");
  await expect.poll(focusedLabel).toBe("Activity Log");
  await page.keyboard.press("Control+k");
  await page.keyboard.type("leads");
  await page.keyboard.press("Enter");
  await expect.poll(focusedLabel).toBe("Leads");
});

test("the registers open when the pointer moves onto their button, but not when a dialog above a resting pointer closes", async () => {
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

test("in a narrow window, the open sidebar covers the page until the user selects a module or clicks outside", async () => {
  await page.setViewportSize({ width: 1100, height: 700 });
  const pageLeft = () => page.locator("main").evaluate((main) => main.getBoundingClientRect().left);
  const expandedSidebar = page.getByRole("dialog", { name: "Workspace" });
  await button("Toggle sidebar").click();
  expect(await expandedSidebar.getByRole("navigation").evaluate((nav) => nav.clientWidth)).toBe(248);
  expect(await pageLeft()).toBe(88);

  await expandedSidebar.getByRole("button", { name: "Leads" }).click();
  await expect.poll(() => expandedSidebar.count()).toBe(0);
  expect(await heading()).toBe("Leads");
  await button("Toggle sidebar").press("Enter");
  await clickOutside(page, 900, 400);
  await expect.poll(() => expandedSidebar.count()).toBe(0);
  await expect.poll(() => page.evaluate(() => document.activeElement!.ariaLabel)).toBe("Toggle sidebar");

  // An open sidebar collapses when the window becomes narrow, so that it doesn't cover the page.
  await page.setViewportSize({ width: 1600, height: 1000 });
  await page.keyboard.press("Control+b");
  await expect.poll(pageLeft).toBe(248);
  await page.setViewportSize({ width: 1100, height: 700 });
  await expect.poll(pageLeft).toBe(88);
  expect(await expandedSidebar.count()).toBe(0);
  await page.setViewportSize({ width: 1600, height: 1000 });
});

test("the command palette finds commands by a part of their name, and runs them with Enter", async () => {
  await page.keyboard.press("Control+k");
  const listCommands = () => page.getByRole("option").locator("span:first-child").allInnerTexts();
  await expect.poll(async () => (await listCommands()).length).toBe(COMMAND_MODULES.length + 1);
  await page.keyboard.type("OUT");
  await expect.poll(listCommands).toEqual(["Go to Document In / Out", "Sign out"]);
  await page.keyboard.type("x");
  await expect.poll(() => isTextVisible("No commands match “OUTx”.")).toBe(true);
  await page.getByRole("combobox").fill("go to t");
  await page.keyboard.press("ArrowDown");
  await page.keyboard.press("Enter");
  await expect.poll(heading).toBe("Team");
  expect(await page.getByRole("dialog").count()).toBe(0);
});

test("while a dialog is open, the window's buttons still work, and dragging the dialog doesn't move the window", async () => {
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

test("the bell's list shows an urgent notice in red, or an error if the notices couldn't be loaded", async () => {
  const list = handlers["notices.list"];
  let failedRequests = 0;
  handlers["notices.list"] = {
    right: "anyStaff",
    run: () => {
      failedRequests += 1;
      throw new Refusal("server_error", "The disk is full.");
    },
  };
  await owner.call("notices.create", notice);
  await expect.poll(() => failedRequests).toBe(1);
  await page.reload();
  // The request has already failed before the user opens the list.
  await expect.poll(() => failedRequests).toBeGreaterThan(1);
  await button("Notifications").click();
  const notices = page.getByRole("dialog", { name: "Notifications" });
  await notices.getByText("Couldn't load notices").waitFor();
  handlers["notices.list"] = list;
  await notices.getByRole("button", { name: "Try again" }).click();
  await expect.poll(() => isTextVisible("1 new")).toBe(true);
  const badgeColor = await notices
    .getByText("Urgent", { exact: true })
    .evaluate((pill) => getComputedStyle(pill).color);
  expect(badgeColor).toBe("rgb(191, 42, 42)");
  await page.keyboard.press("Escape");
});

test("a list that is too long for a single message to the renderer is loaded completely", async () => {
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
  { width: 1600, height: 1000, showsLabels: true },
  { width: 1366, height: 768, showsLabels: true },
  { width: 960, height: 560, showsLabels: false },
])("at $width × $height, nothing overlaps, and there are no accessibility problems", async (size) => {
  const { showsLabels, ...viewport } = size;
  await page.setViewportSize(viewport);
  const apps = page.getByRole("navigation", { name: "Apps" });
  const appModules = await apps.evaluate((nav) => ({
    showsLabels: [...nav.querySelectorAll("span")].every((label) => label.offsetWidth > 1),
    isCut: nav.scrollWidth > nav.clientWidth,
  }));
  expect(appModules).toEqual({ showsLabels, isCut: false });
  for (const isSidebarOpen of [false, true]) {
    // Elements of the title bar and the top bar that overlap their neighbour or are cut off at the window's edge.
    const overlaps = await page.evaluate(() =>
      [document.querySelector("header")!, document.querySelector("main")!.previousElementSibling!]
        .flatMap((bar) => [...bar.children].map((item) => item.getBoundingClientRect()))
        .filter(({ left, right, top }, index, boxes) => {
          const nextBox = boxes[index + 1];
          return (
            right > innerWidth ||
            (nextBox && nextBox.top < top + 30 && nextBox.left > left && nextBox.left < right)
          );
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

test("the user is asked before an unsaved form is lost, and a reload keeps its text", async () => {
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

  // Closes the minimised window in the same way as the taskbar does.
  const isMinimized = await electron.evaluate(async ({ BrowserWindow }) => {
    const [window] = BrowserWindow.getAllWindows();
    window.minimize();
    await window.close();
    return window.isMinimized();
  });
  expect(isMinimized).toBe(false);
  expect(await isTextVisible('What you typed in "Add Client" would be lost.')).toBe(true);
  await button("Stay").press("Enter");
  await signOut(page);
  await button("Stay").press("Enter");
  await button("Cancel").press("Enter");

  // The user isn't asked about text that they have deleted again.
  await page.getByRole("button", { name: "Add client" }).first().press("Enter");
  await page.getByLabel("Email").fill("a");
  await page.getByLabel("Email").fill("");
  await button("Back to Clients").press("Enter");
  await page.getByRole("heading", { name: "Clients", exact: true }).waitFor();
});

test("desktop notifications that were switched off stay off after a restart", async () => {
  await button("AR Account of Asha Rao").click();
  await page.getByRole("menuitem", { name: "Desktop notifications: On" }).click();
  await electron.close();
  const restartedApp = await startApp({ dataFolder, env: { KAVLO_API_URL: server.address } });
  await restartedApp.page.getByRole("button", { name: "Account of Asha Rao" }).click();
  await restartedApp.page.getByRole("menuitem", { name: "Desktop notifications: Off" }).waitFor();
});
