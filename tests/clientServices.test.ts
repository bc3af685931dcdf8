import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import { startSignedIn } from "./app";
import { findAccessibilityProblems } from "./findAccessibilityProblems";

const server = await startTestServer();
const firm = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const { id: clientId } = await firm.client("Aarohan Textiles");
const monthly = { frequency: "Monthly", targetDueDay: 20, fee: 1500 } as const;
for (const getSwitch of [
  { name: "GSTR-1", category: "GST", ...monthly },
  { name: "GSTR-3B", category: "GST", ...monthly },
  { name: "GST Registration", category: "GST", frequency: "-", isRecurring: false } as const,
  { name: "TDS Payment", category: "TDS/TCS", ...monthly },
]) {
  await firm.call("services.create", getSwitch);
}
const { page } = await startSignedIn(server, firm.email);
await page.clock.setFixedTime("2027-01-05T06:00:00Z");

const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true });
const openTab = (name: string) =>
  page.getByRole("tablist", { name: "Client", exact: true }).getByRole("tab", { name, exact: true }).click();
const service = (name: string) => page.getByRole("switch", { name, exact: true });
const monthField = page.getByRole("textbox", { name: "Start from" });
const getEnabledServices = async () => {
  const { items } = await firm.call("clientServiceEnrollments.list", { clientId });
  return items
    .filter(({ enabled }) => enabled)
    .map(({ serviceName, activeFrom }) => `${serviceName} ${activeFrom}`);
};
await button("Clients").first().click();
await page.getByRole("row", { name: "Aarohan Textiles" }).click();

test("a recurring service is enabled from a chosen month, which can be changed later", async () => {
  await openTab("Services");
  await page.getByText("No services enabled").waitFor();
  await page.getByRole("tab", { name: "All", exact: true }).click();
  await button(/^TDS\/TCS/).click();
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await service("TDS Payment").click();
  await page.getByRole("heading", { name: "Switch on TDS Payment" }).waitFor();
  expect(await monthField.inputValue()).toBe("2027-01");
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await monthField.fill("2026-08");

  // The chosen month is still there after a failed save.
  await server.restart(async () => {
    await button("Save").click();
    await page.getByText("Could not update service").waitFor();
    expect(await monthField.inputValue()).toBe("2026-08");
  });
  await button("Save").dblclick();
  await button("Aug 2026").click();
  await page.getByRole("heading", { name: "Start from — TDS Payment" }).waitFor();
  expect(await monthField.inputValue()).toBe("2026-08");
  await monthField.fill("2026-04");
  // Another user changes the service's fee, which must also apply to this client, and the client's first month.
  const [{ id }] = (await firm.call("services.list", { q: "TDS Payment" })).items;
  await firm.call("services.update", { id, fee: 1800 });
  const june = { clientId, serviceId: id, enabled: true, activeFrom: "2026-06" };
  await firm.call("clientServiceEnrollments.toggle", june);
  await button("Save").click();
  await page.getByText("A colleague has changed this since you opened it.").waitFor();
  await button("Save").click();
  await button("Apr 2026").waitFor();
  expect(await getEnabledServices()).toEqual(["TDS Payment 2026-04-01"]);
  await page.getByText("₹1,800").waitFor();
});

test("the switch of a category enables one-time services immediately, and recurring ones from a chosen month", async () => {
  await service("All of GST").click();
  await page.getByRole("heading", { name: "Switch on 2 services" }).waitFor();
  await button("Cancel").click();
  await expect.poll(getEnabledServices).toEqual(["GST Registration 2027-01-01", "TDS Payment 2026-04-01"]);

  // The category's switch is on while any of its services is enabled, so a click disables them all.
  await service("All of GST").click();
  await expect.poll(getEnabledServices).toEqual(["TDS Payment 2026-04-01"]);
  await page.getByPlaceholder("Search service…").fill("gstr");
  await service("All of GST").click();
  await button("Save").click();
  await expect
    .poll(getEnabledServices)
    .toEqual(["GSTR-1 2027-01-01", "GSTR-3B 2027-01-01", "TDS Payment 2026-04-01"]);

  // The row disappears, and the focus doesn't move to the next switch, which another Space would change.
  await page.getByPlaceholder("Search service…").fill("");
  await page.getByRole("tab", { name: "Enabled", exact: true }).click();
  await service("All of GST").press("Space");
  await service("All of GST").waitFor({ state: "detached" });
  await page.locator(":focus:not(button)").waitFor();
});

test("the client's tasks are listed by the month in which they are due", async () => {
  await button("+ Add").click();
  await page.getByRole("menuitem", { name: "Task" }).click();
  const dialog = page.getByRole("dialog");
  await dialog.getByText("Aarohan Textiles").first().waitFor();
  await page.keyboard.press("Escape");
  await firm.call("tasks.create", {
    clientId,
    name: "Reply to notice",
    startDate: "2026-12-20",
    targetDate: "2027-02-03",
  });
  await page.getByText("No tasks due this month").waitFor();
  await button("Next month").click();
  await page.getByRole("row", { name: "Reply to notice" }).waitFor();
  expect(await findAccessibilityProblems(page)).toEqual([]);
  // The selected month is kept while another tab or another page is open.
  await openTab("Ledger");
  await page.getByText("No transactions found for this period").waitFor();
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await openTab("Tasks");
  await page.getByRole("row", { name: "Reply to notice" }).click();
  await page.getByRole("heading", { name: "Reply to notice" }).waitFor();
  await button("Back to Aarohan Textiles").click();
  await page.getByText("Feb 2027", { exact: true }).waitFor();
});
