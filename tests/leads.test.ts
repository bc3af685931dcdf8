import { startTestServer } from "@server/testing";
import type { Page } from "playwright";
import { expect, test } from "vitest";
import { startSignedIn } from "./app";
import { findAccessibilityProblems } from "./findAccessibilityProblems";

const server = await startTestServer();
const owner = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const bina = await server.hire(owner.user, "Manager", "Bina Shah");
const { page } = await startSignedIn(server, owner.email);
const { page: colleaguePage } = await startSignedIn(server, bina.email);

const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true });
const openLeads = (page: Page) =>
  page.getByRole("navigation", { name: "Workspace" }).getByText("Leads", { exact: true }).click();
const openLead = async (page: Page) => {
  await openLeads(page);
  await page.getByRole("row", { name: "Anoop Varghese" }).click();
  await page.getByRole("heading", { name: "Periyar Valley Foods" }).waitFor();
};
const activityEntries = (page: Page) =>
  page.getByRole("log", { name: "Recent Activity" }).getByRole("listitem");

test("a new firm's first lead is included in the statistics immediately", async () => {
  await openLeads(page);
  await page.getByText("No rows").waitFor();
  await page.keyboard.press("Control+Shift+L");
  await page.getByLabel("Contact Person Name").fill("Anoop Varghese");
  await page.getByLabel("Business Name").fill("Periyar Valley Foods");
  await page.getByLabel("Deal Value").fill("250000");
  await page.getByLabel("GSTIN").fill("27AAPFU0939F1ZV");
  await button(page, "Verify").click();
  await expect.poll(() => page.getByLabel("Place of Supply").innerText()).toBe("Maharashtra");
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await button(page, "Save").dblclick();
  await page.getByRole("row", { name: "Anoop Varghese" }).waitFor();
  const cards = await page.getByText("Not Yet Converted Deal Value").locator("../../..").innerText();
  expect(cards.split(/\n+/)).toEqual(
    expect.arrayContaining(["1", "Total leads", "₹2,50,000", "0.00%", "Conversion Rate"]),
  );
  expect(await findAccessibilityProblems(page)).toEqual([]);
});

test("users see the log entries and scores that another user adds to a lead", async () => {
  // A lead still shows the name of an assignee who has left the firm.
  const { user: chand } = await server.hire(owner.user, "Employee", "Chand Mistry");
  const [{ id }] = (await owner.call("leads.list", {})).items;
  await owner.call("leads.update", { id, assignedTo: chand.id });
  await owner.call("team.deactivate", { id: chand.id });
  await openLead(page);
  await page.getByText("Chand Mistry", { exact: true }).waitFor();
  await openLead(colleaguePage);
  await button(colleaguePage, "Edit score ›").click();
  const scores = { "Source Quality": "50", "Response Time": "50", "Business Size": "51", Engagement: "51" };
  for (const [label, score] of Object.entries(scores)) await colleaguePage.getByLabel(label).fill(score);
  await button(colleaguePage, "Save").click();
  await page.getByText("51", { exact: true }).first().waitFor();

  await page.getByText("Call", { exact: true }).click();
  await page.getByLabel("Call", { exact: true }).first().fill(" Wants one firm for all.\nPays by quarter. ");
  await button(page, "Log").dblclick();
  await expect.poll(() => activityEntries(colleaguePage).count()).toBe(4);
  for (const each of [page, colleaguePage]) {
    const latest = (await activityEntries(each).last().innerText()).replace(/\s+/g, " ");
    expect(latest).toMatch(/Asha Rao logged a call .* Wants one firm for all. Pays by quarter.$/);
  }
  expect(await findAccessibilityProblems(page)).toEqual([]);
});

test("a lost lead can be reopened, and can only be converted to a client once", async () => {
  await button(page, "Lost Lead").click();
  await button(page, "Mark as Lost").click();
  await page.getByText("This lead was marked Lost.", { exact: true }).waitFor();
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await page.getByRole("combobox", { name: "Status" }).click();
  await page.getByRole("option", { name: "Open" }).click();
  const stages = page.getByRole("group", { name: "Stage" });
  await stages.getByText("Negotiation").click();
  await expect.poll(() => stages.locator("[aria-current=step]").innerText()).toBe("Negotiation");

  // A click on the stage "Converted" opens the page that creates the client.
  await stages.getByText("Converted").click();
  await button(colleaguePage, "Convert to Client").click();
  for (const each of [page, colleaguePage]) {
    await each.getByLabel("Business Entity").click();
    await each.getByRole("option", { name: "Trust" }).click();
  }
  await button(page, "Back to Periyar Valley Foods").click();
  await button(page, "Stay").click();
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await button(page, "Save").click();
  await page.getByText("Periyar Valley Foods was added to your client list.").waitFor();
  await page.getByText("CL-0001").first().waitFor();
  await button(colleaguePage, "Save").click();
  await colleaguePage.getByText("Periyar Valley Foods was already converted to a client.").waitFor();

  await button(page, "Back to Periyar Valley Foods").click();
  await page.getByText("Converted to Client", { exact: true }).waitFor();
  expect(await button(page, "Convert to Client").count()).toBe(0);
  await openLeads(page);
  await page.getByText("100.00%").waitFor();
});
