import { readdir, readFile, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { team } from "@server/handlers/team";
import { startTestServer } from "@server/testing";
import type { Page } from "playwright";
import { expect, test, vi } from "vitest";
import { startSignedIn } from "./app";
import { findBarriers } from "./findBarriers";

const server = await startTestServer();
const owner = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const grants = ["team:view", "team:create", "team:edit", "clients:view", "task:view"].map((right) => {
  const [module, action] = right.split(":");
  return { module, action };
});
await owner.call("roles.create", { name: "People", grants });
await owner.call("roles.create", { name: "Auditor", grants: [{ module: "clients", action: "view" }] });
await owner.call("settings.set", {
  scope: "tenant",
  key: "education_levels",
  value: ["B.Com", "M.Com", "CA", "CS", "CMA", "MBA", "Diploma"],
});
const pia = await server.hire(owner.user, "People", "Pia People");
const { page, dataFolder } = await startSignedIn(server, pia.email);

const button = (name: string) => page.getByRole("button", { name, exact: true });
/** The command palette leads there also who has no such module in his sidebar. */
const openTeam = async (of: Page) => {
  await of.getByRole("button", { name: "Search" }).click();
  await of.getByRole("dialog").getByRole("combobox").fill("go to team");
  await of.keyboard.press("Enter");
  await of.getByRole("tab", { name: "Reimbursement" }).waitFor();
};
const choose = async (label: string, option: string) => {
  await page.getByRole("combobox", { name: label }).click();
  await page.getByRole("option", { name: option, exact: true }).click();
};
const next = async (times: number) => {
  for (let step = 0; step < times; step++) await button("Next").press("Enter");
};
await openTeam(page);

test("a new member is added step by step, and what goes wrong on the way costs nothing", async () => {
  await button("New member").click();
  await page.getByLabel("First Name").fill("Bina");
  await page.getByLabel("Email ID").fill("bina@raopartners.example");
  await page.getByLabel("Salary").fill("45,000");
  await choose("Role", "Auditor");
  expect(await findBarriers(page)).toEqual([]);
  await next(1);
  // With "None", which comes with the choice, a list of seven would be long enough for a search box.
  await choose("Education", "Diploma");
  const focused = () => page.evaluate(() => document.activeElement?.textContent);
  await expect.poll(focused).toBe("Diploma");
  await next(1);
  await page.getByLabel("Address Line 1").first().press("Enter");
  // One more Enter would change the permission that has the focus.
  const label = () => page.evaluate(() => document.activeElement?.getAttribute("aria-label"));
  await expect.poll(label).toBe("Permissions");
  await button("View Clients: Grant all").click();
  // Pia may not see leads herself.
  await button("View Leads: —").click();
  expect(await findBarriers(page)).toEqual([]);
  await button("Save Employee").click();
  // The amount is no number: its step is shown again.
  const salary = page.getByLabel("Salary");
  await expect.poll(() => salary.getAttribute("aria-invalid")).toBe("true");
  await salary.fill("45000");
  await next(2);
  // By the second press "Save Employee" stands there.
  await button("Next").dblclick({ delay: 60 });
  expect(await page.getByText("Step 4 of 4").count()).toBe(1);
  await page.waitForTimeout(500);
  await button("Save Employee").click();
  await page.getByText("Bina was added, but the permissions were not saved").waitFor();
  // Revoked, then as the role says.
  await button("View Leads: Grant own").click();
  await button("View Leads: Revoke").click();
  await button("Save Employee").click();
  await page.getByText("Bina can now sign in with bina@raopartners.example.").waitFor();

  const { page: binas } = await startSignedIn(server, "bina@raopartners.example");
  const modules = binas.getByRole("navigation", { name: "Workspace" });
  await modules.getByText("Home").waitFor();
  expect(await modules.getByText("Clients", { exact: true }).count()).toBe(0);
});

/** Reads a file into the import's open dialog. */
async function open(file: string) {
  const chooser = page.waitForEvent("filechooser");
  await button("Choose file").click();
  await (await chooser).setFiles(file);
}

test("a sheet of staff comes in, but for the row with a wrong date, and goes out so that Excel reads it", async () => {
  const rows = ["05/06/2024", "2024-06-05", "", "31/02/2024", "1.1.2025"].map(
    (joined, index) =>
      `${index ? "Member" : "मीरा"} ${index};m${index}@raopartners.example;98450${10000 + index};Auditor;${joined}`,
  );
  const file = join(dataFolder, "staff.csv");
  const lines = ["First Name;E-mail;Phone;Role;DOJ", ...rows];
  await writeFile(file, ["Our staff;;", ...lines].join("\r\n"));
  await button("Import").click();
  await open(file);
  await page
    .getByText('The first row must hold the headings, but has no "First Name" or "Email ID".')
    .waitFor();
  await writeFile(file, lines.join("\r\n"));
  await button("Choose a different file").click();
  await open(file);
  await page.getByText("4 ready to import").waitFor();
  const skipped = page.getByRole("dialog").locator("tbody tr");
  expect(await skipped.allInnerTexts()).toEqual([
    '5\tInvalid Joining Date "31/02/2024" — use yyyy-mm-dd or dd/mm/yyyy.',
  ]);
  await button("Import 4 employees").click();
  await page.getByText("4 employees imported.").waitFor();

  await page.getByText("Showing 1–7 out of 7 items").waitFor();
  await button("Export").click();
  await page.getByText("Roster exported").waitFor();
  const [roster] = await readdir(join(dataFolder, "downloads"));
  const exported = await readFile(join(dataFolder, "downloads", roster));
  expect(exported.subarray(0, 3).toString("hex")).toBe("efbbbf");
  await button("Import").click();
  await open(join(dataFolder, "downloads", roster));
  await page.getByText("7 ready to import").waitFor();
  await page.getByText("Columns that won't be imported: Status").waitFor();
  await button("Close").click();
});

test("the search asks the server once the user pauses", async () => {
  const asked = vi.spyOn(team["team.list"], "run");
  await page.getByPlaceholder("Search name, email, phone…").pressSequentially("5010002", { delay: 40 });
  await page.getByText("Showing 1–1 out of 1 items").waitFor();
  await page.getByText("Member 2").waitFor();
  expect(asked).toHaveBeenCalledTimes(1);
  expect(await findBarriers(page)).toEqual([]);
  await page.getByPlaceholder("Search name, email, phone…").fill("");
  await page.getByText("Bina", { exact: true }).waitFor();
});

test("plain staff finds himself and his own requests, and nothing to decide on", async () => {
  const chetan = await server.hire(owner.user, "Employee", "Chetan Das");
  await chetan.call("leave.create", {
    leaveType: "sick",
    startDate: "2027-01-06",
    endDate: "2027-01-06",
    days: 1,
  });
  const { page: chetans } = await startSignedIn(server, chetan.email);
  await openTeam(chetans);
  await chetans.getByText("Showing 1–1 out of 1 items").waitFor();
  expect(await chetans.getByRole("button", { name: "New member" }).count()).toBe(0);
  await chetans.getByRole("tab", { name: "Leave" }).click();
  await chetans.getByText("pending", { exact: true }).waitFor();
  expect(await chetans.getByRole("button", { name: "Approve" }).count()).toBe(0);
});
