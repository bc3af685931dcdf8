import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import { TOGGLEABLE_MODULES } from "@/contract/choices/permissions";
import { startSignedIn } from "./app";
import { findBarriers } from "./findBarriers";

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
  expect(await findBarriers(page)).toEqual([]);
  await expect.poll(() => stored("modules.enabled")).toEqual({ leads: false });
  await sidebar.getByText("Leads", { exact: true }).waitFor({ state: "detached" });
  await owner.call("team.update", { id: bina.user.id, displayName: "Bina Iyer" });
  await colleague.getByText("Bina Iyer!").waitFor();

  await openSettings("Client Portal Access");
  await page.getByLabel("Notes").click();
  await expect
    .poll(() => stored("client_portal.access"))
    .toMatchObject({ notes: true, chat: true, sla: false });
  expect(await findBarriers(page)).toEqual([]);
});

test("a switch that waits for the one before it to be saved stays as it was put", async () => {
  const save = await electron.evaluateHandle(({ net }) => {
    const { fetch } = net;
    let next = () => {};
    let left = 2;
    net.fetch = async (address, request) => {
      const isHeld = left > 0 && request?.method === "POST" && String(address).endsWith("/v1/settings");
      if (isHeld) {
        left -= 1;
        await new Promise<void>((resolve) => {
          next = resolve;
        });
      }
      return fetch.call(net, address, request);
    };
    return () => next();
  });
  await openSettings("Client Portal Access");
  await page.getByLabel("Chat").click();
  await page.getByLabel("Notes").click();
  await save.evaluate((next) => next());
  await expect.poll(() => stored("client_portal.access")).toMatchObject({ notes: true, chat: false });
  // It is loaded again at once, and when the server tells of the change.
  await page.waitForTimeout(1000);
  expect(await page.getByLabel("Notes").isChecked()).toBe(false);
  await save.evaluate((next) => next());
  await expect.poll(() => stored("client_portal.access")).toMatchObject({ notes: false, chat: false });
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
  expect(await findBarriers(page)).toEqual([]);

  await openSettings("Recurring Tasks");
  await page.getByLabel("Create this month's tasks").click();
  await expect.poll(() => stored("compliance_auto_tasks")).toEqual({ enabled: true });
  expect(await findBarriers(page)).toEqual([]);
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
