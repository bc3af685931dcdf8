import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import { TOGGLEABLE_MODULES } from "@/contract/constants/permissions";
import { startSignedIn } from "./app";
import { findAccessibilityProblems } from "./findAccessibilityProblems";

const server = await startTestServer();
const owner = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const bina = await server.hire(owner.user, "Employee", "Bina Shah");
const { electron, page } = await startSignedIn(server, owner.email);
const { page: colleague } = await startSignedIn(server, bina.email);

const button = (name: string) => page.getByRole("button", { name, exact: true });
async function openSettings(entry: string) {
  await page.getByRole("button", { name: "Account of" }).click();
  await page.getByRole("menuitem", { name: "Settings" }).click();
  await button(entry).click();
}
const stored = async (key: string) => (await owner.call("settings.list", {}))[key];

test("a module that is switched off leaves a colleague's sidebar at once, and he is greeted by his new name", async () => {
  const sidebar = colleague.getByRole("navigation", { name: "Workspace" });
  await sidebar.getByText("Leads", { exact: true }).waitFor();
  await openSettings("Modules");
  await page.getByLabel("Leads").click();
  await page.getByText(`${TOGGLEABLE_MODULES.length - 1} of ${TOGGLEABLE_MODULES.length} on`).waitFor();
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await expect.poll(() => stored("modules.enabled")).toEqual({ leads: false });
  await sidebar.getByText("Leads", { exact: true }).waitFor({ state: "detached" });
  await owner.call("team.update", { id: bina.user.id, displayName: "Bina Iyer" });
  await colleague.getByText("Bina Iyer!").waitFor();

  await openSettings("Client Portal Access");
  await page.getByLabel("Notes").click();
  await expect
    .poll(() => stored("client_portal.access"))
    .toMatchObject({ notes: true, chat: true, sla: false });
  expect(await findAccessibilityProblems(page)).toEqual([]);
});

test("a switch that waits for the one before it to be saved stays as it was put", async () => {
  await openSettings("Client Portal Access");
  // Changes reach the server, and what is read there the page, one by one.
  const line = await electron.evaluateHandle(({ net }) => {
    const { fetch } = net;
    const held = { GET: [] as (() => void)[], POST: [] as (() => void)[] };
    let isOpen = false;
    net.fetch = async (address, request) => {
      const method = request?.method === "POST" ? "POST" : "GET";
      const send = () => fetch.call(net, address, request);
      if (!String(address).endsWith("/v1/settings")) return send();
      const read = method === "GET" ? await send() : undefined;
      if (!isOpen) await new Promise<void>((resolve) => held[method].push(resolve));
      return read ?? send();
    };
    return {
      held,
      open() {
        isOpen = true;
        for (const pass of [...held.GET, ...held.POST]) pass();
      },
    };
  });
  for (const [at, order] of [["POST", "GET", "POST"] as const, ["POST", "POST", "GET"] as const].entries()) {
    await page.getByLabel("Chat").click();
    await page.getByLabel("Notes").click();
    for (const method of order) {
      await expect
        .poll(() => line.evaluate(({ held }, kind) => held[kind].length, method))
        .toBeGreaterThan(0);
      await line.evaluate(({ held }, kind) => held[kind].shift()!(), method);
      await page.waitForTimeout(300);
      expect(await page.getByLabel("Notes").isChecked()).toBe(at === 1);
    }
  }
  await line.evaluate((each) => each.open());
  await expect.poll(() => stored("client_portal.access")).toMatchObject({ notes: true, chat: true });
});

test("clients that are only for who is assigned leave a colleague's open list", async () => {
  const own = await owner.client("Silk House");
  await owner.client("Teak & Co.");
  await owner.call("clientAssignees.add", { clientId: own.id, userId: bina.user.id, role: "Assignee" });
  await colleague
    .getByRole("navigation", { name: "Workspace" })
    .getByText("Clients", { exact: true })
    .click();
  await colleague.getByText("Teak & Co.").waitFor();
  await openSettings("Access Controls");
  await page.getByRole("radiogroup", { name: "Client Access" }).getByText("Only assigned users").click();
  await colleague.getByText("Teak & Co.").waitFor({ state: "detached" });
  await colleague.getByText("Silk House").first().waitFor();
  expect(await findAccessibilityProblems(page)).toEqual([]);

  await openSettings("Recurring Tasks");
  await page.getByLabel("Create this month's tasks").click();
  await expect.poll(() => stored("compliance_auto_tasks")).toEqual({ enabled: true });
  expect(await findAccessibilityProblems(page)).toEqual([]);
});

test("a switch is saved though its window closes at once, beside what a colleague has just chosen there", async () => {
  await openSettings("Access Controls");
  const masks = page.getByRole("switch", { name: "Password Masking" });
  await masks.waitFor();
  const byColleague = { ...((await stored("access_controls")) as object), taskAccessRestriction: "all" };
  await owner.call("settings.set", { scope: "tenant", key: "access_controls", value: byColleague });
  const closed = page.waitForEvent("close");
  await masks.evaluate((element: HTMLElement) => {
    element.click();
    window.api.window.close();
  });
  await closed;
  expect(await stored("access_controls")).toEqual({ ...byColleague, passwordMasking: false });
});
