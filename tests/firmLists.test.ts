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
async function choose(row: string, action: string) {
  await button(`Actions for ${row}`).click();
  await page.getByRole("menuitem", { name: action }).click();
}
async function add(label: string, name: string) {
  await button(label).click();
  await page.getByLabel("Name", { exact: true }).fill(name);
  await page.keyboard.press("Enter");
}
const stored = async (key: string) => (await owner.call("settings.list", {}))[key];

test("stages are dragged into their order, and leads move on before theirs is deleted", async () => {
  const lead = await owner.call("leads.create", { contactPersonName: "Meera Pillai" });
  await owner.call("leads.update", { id: lead.id, stage: "Proposal Sent" });
  await openSettings("Leads");
  const placeOf = async (label: string) => (await button(`Move ${label}`).boundingBox())!;
  const [from, to] = [await placeOf("Negotiation"), await placeOf("Proposal Sent")];
  await page.mouse.move(from.x + 5, from.y + 5);
  await page.mouse.down();
  await page.mouse.move(to.x + 5, to.y + 5, { steps: 5 });
  await page.mouse.up();
  const stages = async () =>
    ((await stored("lead_pipeline_stages")) as StageOption[]).map(({ label }) => label);
  await expect.poll(stages).toEqual(["New Lead", "Negotiation", "Proposal Sent", "Converted"]);
  expect(await findAccessibilityProblems(page)).toEqual([]);

  await choose("Proposal Sent", "Delete");
  await page.getByText("Leads are currently using this stage.").waitFor();
  const added = { label: "Agreed", color: "#5a6373", pinned: false };
  const value = [...((await stored("lead_pipeline_stages")) as StageOption[]), added];
  await owner.call("settings.set", { scope: "tenant", key: "lead_pipeline_stages", value });
  await page.getByLabel("Move leads to").click();
  // Nobody is converted without becoming a client.
  await expect
    .poll(() => page.getByRole("option").allInnerTexts())
    .toEqual(["New Lead", "Negotiation", "Agreed"]);
  await page.getByRole("option", { name: "Negotiation" }).click();
  await button("Delete & Reassign").click();
  await page.getByText('"Proposal Sent" deleted').waitFor();
  expect(await stages()).toEqual(["New Lead", "Negotiation", "Converted", "Agreed"]);
  await button("Move Agreed").press("ArrowUp");
  await expect.poll(stages).toEqual(["New Lead", "Agreed", "Negotiation", "Converted"]);
  expect((await owner.call("leads.get", { id: lead.id })).stage).toBe("Negotiation");
});

test("the registers offer what the firm adds to a list whose built-in values stay", async () => {
  await openSettings("Master Data");
  await button("Type of transfer").click();
  await add("+ Add Option", "Exchange");
  await expect.poll(() => stored("secretarial_transfer_types")).toEqual(["Exchange"]);
  await expect.poll(() => page.getByText("Built-in", { exact: true }).count()).toBe(3);
  expect(await button("Remove Exchange").count()).toBe(1);
  expect(await button("Remove Sale").count()).toBe(0);
  expect(await findAccessibilityProblems(page)).toEqual([]);

  await openSettings("Task Sub-status");
  await add("+ Add Status", "Waiting for client");
  await expect
    .poll(() => stored("task_sub_status"))
    .toEqual([{ label: "Waiting for client", color: "#5a6373" }]);
});

test("without the server a deletion isn't told as done, a new name stays typed, and what was written here waits for it", async () => {
  await openSettings("Group Manager");
  await button("+ Add").click();
  await page.getByLabel("Group Name").fill("Audit North");
  await button("Submit").click();
  await button("Actions for Audit North").waitFor();
  await server.restart(async () => {
    await choose("Audit North", "Delete");
    await page.getByText("Could not save").waitFor();
    expect(await page.getByText('"Audit North" deleted').count()).toBe(0);
    await button("Actions for Audit North").waitFor();

    await openSettings("Departments");
    await add("+ Add Department", "Taxation");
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
