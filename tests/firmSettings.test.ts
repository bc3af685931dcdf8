import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import { TOGGLEABLE_MODULES } from "@/contract/constants/permissions";
import { startSignedIn } from "./app";
import { findAccessibilityProblems } from "./findAccessibilityProblems";

const server = await startTestServer();
const owner = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const bina = await server.hire(owner.user, "Employee", "Bina Shah");
const { electron, page } = await startSignedIn(server, owner.email);
const { page: colleaguePage } = await startSignedIn(server, bina.email);

const button = (name: string) => page.getByRole("button", { name, exact: true });
async function openSettings(entry: string) {
  await page.getByRole("button", { name: "Account of" }).click();
  await page.getByRole("menuitem", { name: "Settings" }).click();
  await button(entry).click();
}
const readSetting = async (key: string) => (await owner.call("settings.list", {}))[key];

test("another user's sidebar immediately hides a module that is switched off, and their greeting has their new name", async () => {
  const sidebar = colleaguePage.getByRole("navigation", { name: "Workspace" });
  await sidebar.getByText("Leads", { exact: true }).waitFor();
  await openSettings("Modules");
  await page.getByLabel("Leads").click();
  await page.getByText(`${TOGGLEABLE_MODULES.length - 1} of ${TOGGLEABLE_MODULES.length} on`).waitFor();
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await expect.poll(() => readSetting("modules.enabled")).toEqual({ leads: false });
  await sidebar.getByText("Leads", { exact: true }).waitFor({ state: "detached" });
  await owner.call("team.update", { id: bina.user.id, displayName: "Bina Iyer" });
  await colleaguePage.getByText("Bina Iyer!").waitFor();

  await openSettings("Client Portal Access");
  await page.getByLabel("Notes").click();
  await expect
    .poll(() => readSetting("client_portal.access"))
    .toMatchObject({ notes: true, chat: true, sla: false });
  expect(await findAccessibilityProblems(page)).toEqual([]);
});

test("a switch keeps its new state while an earlier change is still being saved", async () => {
  await openSettings("Client Portal Access");
  // Holds back every request that changes the settings, and every answer with the settings, until the test lets it pass.
  const requestGate = await electron.evaluateHandle(({ net }) => {
    const { fetch } = net;
    const waiting = { GET: [] as (() => void)[], POST: [] as (() => void)[] };
    let isOpen = false;
    net.fetch = async (address, request) => {
      const method = request?.method === "POST" ? "POST" : "GET";
      const send = () => fetch.call(net, address, request);
      if (!String(address).endsWith("/v1/settings")) return send();
      const answer = method === "GET" ? await send() : undefined;
      if (!isOpen) await new Promise<void>((resolve) => waiting[method].push(resolve));
      return answer ?? send();
    };
    return {
      waiting,
      open() {
        isOpen = true;
        for (const letPass of [...waiting.GET, ...waiting.POST]) letPass();
      },
    };
  });
  for (const [round, order] of [
    ["POST", "GET", "POST"] as const,
    ["POST", "POST", "GET"] as const,
  ].entries()) {
    await page.getByLabel("Chat").click();
    await page.getByLabel("Notes").click();
    for (const method of order) {
      await expect
        .poll(() => requestGate.evaluate(({ waiting }, kind) => waiting[kind].length, method))
        .toBeGreaterThan(0);
      await requestGate.evaluate(({ waiting }, kind) => waiting[kind].shift()!(), method);
      await page.waitForTimeout(300);
      expect(await page.getByLabel("Notes").isChecked()).toBe(round === 1);
    }
  }
  await requestGate.evaluate((gate) => gate.open());
  await expect.poll(() => readSetting("client_portal.access")).toMatchObject({ notes: true, chat: true });
});

test("restricting clients to assigned users immediately hides the others in another user's list", async () => {
  const binasClient = await owner.client("Silk House");
  await owner.client("Teak & Co.");
  await owner.call("clientAssignees.add", {
    clientId: binasClient.id,
    userId: bina.user.id,
    role: "Assignee",
  });
  await colleaguePage
    .getByRole("navigation", { name: "Workspace" })
    .getByText("Clients", { exact: true })
    .click();
  await colleaguePage.getByText("Teak & Co.").waitFor();
  await openSettings("Access Controls");
  await page.getByRole("radiogroup", { name: "Client Access" }).getByText("Only assigned users").click();
  await colleaguePage.getByText("Teak & Co.").waitFor({ state: "detached" });
  await colleaguePage.getByText("Silk House").first().waitFor();
  expect(await findAccessibilityProblems(page)).toEqual([]);

  await openSettings("Recurring Tasks");
  await page.getByLabel("Create this month's tasks").click();
  await expect.poll(() => readSetting("compliance_auto_tasks")).toEqual({ enabled: true });
  expect(await findAccessibilityProblems(page)).toEqual([]);
});

test("a switch is saved even if the window closes immediately, and keeps what another user has just changed", async () => {
  await openSettings("Access Controls");
  const maskingSwitch = page.getByRole("switch", { name: "Password Masking" });
  await maskingSwitch.waitFor();
  const otherUsersValue = {
    ...((await readSetting("access_controls")) as object),
    taskAccessRestriction: "all",
  };
  await owner.call("settings.set", { scope: "tenant", key: "access_controls", value: otherUsersValue });
  const closed = page.waitForEvent("close");
  await maskingSwitch.evaluate((element: HTMLElement) => {
    element.click();
    window.api.window.close();
  });
  await closed;
  expect(await readSetting("access_controls")).toEqual({ ...otherUsersValue, passwordMasking: false });
});
