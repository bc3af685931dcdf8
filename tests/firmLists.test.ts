import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import type { StageOption } from "@/contract/constants/settings";
import { startSignedIn } from "./app";
import { findAccessibilityProblems } from "./findAccessibilityProblems";

const server = await startTestServer();
const owner = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const { page } = await startSignedIn(server, owner.email);

const button = (name: string) => page.getByRole("button", { name, exact: true });
const rows = page.getByRole("main").getByRole("listitem");
async function openSettings(entry: string) {
  await page.getByRole("button", { name: "Account of" }).click();
  await page.getByRole("menuitem", { name: "Settings" }).click();
  await page.getByRole("main").getByRole("button", { name: entry, exact: true }).click();
}
async function selectAction(row: string, action: string) {
  await button(`Actions for ${row}`).click();
  await page.getByRole("menuitem", { name: action }).click();
}
async function addName(label: string, name: string) {
  await button(label).click();
  await page.getByLabel("Name", { exact: true }).fill(name);
  await page.keyboard.press("Enter");
}
const readSetting = async (key: string) => (await owner.call("settings.list", {}))[key];

test("stages can be dragged to another position, and a stage's leads are moved before it is deleted", async () => {
  const lead = await owner.call("leads.create", { contactPersonName: "Meera Pillai" });
  await owner.call("leads.update", { id: lead.id, stage: "Proposal Sent" });
  await openSettings("Leads");
  const getHandlePosition = async (label: string) => (await button(`Move ${label}`).boundingBox())!;
  const [from, to] = [await getHandlePosition("Negotiation"), await getHandlePosition("Proposal Sent")];
  await page.mouse.move(from.x + 5, from.y + 5);
  await page.mouse.down();
  await page.mouse.move(to.x + 5, to.y + 5, { steps: 5 });
  await page.mouse.up();
  const listStages = async () =>
    ((await readSetting("lead_pipeline_stages")) as StageOption[]).map(({ label }) => label);
  await expect.poll(listStages).toEqual(["New Lead", "Negotiation", "Proposal Sent", "Converted"]);
  expect(await findAccessibilityProblems(page)).toEqual([]);

  await selectAction("Proposal Sent", "Delete");
  await page.getByText("Leads are currently using this stage.").waitFor();
  const addedStage = { label: "Agreed", color: "#5a6373", pinned: false };
  const value = [...((await readSetting("lead_pipeline_stages")) as StageOption[]), addedStage];
  await owner.call("settings.set", { scope: "tenant", key: "lead_pipeline_stages", value });
  await page.getByLabel("Move leads to").click();
  // "Converted" isn't offered, because only leads that have become clients may have this stage.
  await expect
    .poll(() => page.getByRole("option").allInnerTexts())
    .toEqual(["New Lead", "Negotiation", "Agreed"]);
  await page.getByRole("option", { name: "Negotiation" }).click();
  await button("Delete & Reassign").click();
  await page.getByText('"Proposal Sent" deleted').waitFor();
  expect(await listStages()).toEqual(["New Lead", "Negotiation", "Converted", "Agreed"]);
  await button("Move Agreed").press("ArrowUp");
  await expect.poll(listStages).toEqual(["New Lead", "Agreed", "Negotiation", "Converted"]);
  expect((await owner.call("leads.get", { id: lead.id })).stage).toBe("Negotiation");
});

test("options can be added to a list of the registers, but its built-in ones can't be removed", async () => {
  await openSettings("Master Data");
  await button("Type of transfer").click();
  await addName("+ Add Option", "Exchange");
  await expect.poll(() => readSetting("secretarial_transfer_types")).toEqual(["Exchange"]);
  await expect.poll(() => page.getByText("Built-in", { exact: true }).count()).toBe(3);
  expect(await button("Remove Exchange").count()).toBe(1);
  expect(await button("Remove Sale").count()).toBe(0);
  expect(await findAccessibilityProblems(page)).toEqual([]);

  await openSettings("Task Sub-status");
  await addName("+ Add Status", "Waiting for client");
  await expect
    .poll(() => readSetting("task_sub_status"))
    .toEqual([{ label: "Waiting for client", color: "#5a6373" }]);
});

test("without the server, a deletion fails with an error, a new name stays in its field, and offline changes are sent later", async () => {
  await openSettings("Group Manager");
  await button("+ Add").click();
  await page.getByLabel("Group Name").fill("Audit North");
  await button("Submit").click();
  await button("Actions for Audit North").waitFor();
  await server.restart(async () => {
    await selectAction("Audit North", "Delete");
    await page.getByText("Could not save").waitFor();
    expect(await page.getByText('"Audit North" deleted').count()).toBe(0);
    await button("Actions for Audit North").waitFor();

    await openSettings("Departments");
    await addName("+ Add Department", "Taxation");
    await expect.poll(() => rows.filter({ hasText: "Taxation" }).count()).toBe(0);
    await expect.poll(() => page.getByLabel("Name", { exact: true }).inputValue()).toBe("Taxation");

    await openSettings("Offline Sync (Debug)");
    await page.getByLabel("New item label").fill(" Probe ");
    await button("+ Add").click();
    await rows.filter({ hasText: "Probe" }).getByText("not yet synced").waitFor();
    expect(await findAccessibilityProblems(page)).toEqual([]);
  });
  await button("Sync Now").click();
  await rows.filter({ hasText: "Probe" }).getByText("server v1").waitFor();
  await page.getByText("Synced", { exact: true }).waitFor();
});
