import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import { startSignedIn } from "./app";
import { findAccessibilityProblems } from "./findAccessibilityProblems";

const server = await startTestServer();
const owner = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const bina = await server.hire(owner.user, "Employee", "Bina Shah");
const { page } = await startSignedIn(server, bina.email);
const { page: managerPage } = await startSignedIn(server, owner.email);
for (const openPage of [page, managerPage]) {
  await openPage.clock.setFixedTime("2027-01-05T10:00:00Z");
  await openPage.reload();
}

const button = (name: string, on = page) => on.getByRole("button", { name, exact: true });
const dialog = page.getByRole("dialog");
const waitForText = (text: string, on = page) => on.getByText(text, { exact: true }).first().waitFor();
const selectOption = async (label: string, option: string, on = page) => {
  await on.getByRole("dialog").getByLabel(label).click();
  await on.getByRole("option", { name: option }).click();
};

test("a staff member who has requested leave immediately sees a manager's approval", async () => {
  await waitForText("Good Morning, Bina Shah!");
  await button("Apply leave").click();
  await dialog.getByLabel("Start Date").fill("2027-01-07");
  await dialog.getByLabel("End Date").fill("2027-01-06");
  await button("Submit Request").click();
  await waitForText("Missing dates");
  await dialog.getByLabel("Start Date").fill("2027-01-06");
  await dialog.getByLabel("End Date").fill("2027-01-07");
  await waitForText("2 day(s)");
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await button("Submit Request").dblclick();
  await waitForText("Leave requested");
  const row = page.getByRole("row", { name: /^Bina Shah Casual Full days \(2\) 06 Jan 2027 – 07 Jan 2027/ });
  await row.getByText("Requested").waitFor();
  await row.getByRole("button", { name: "Delete leave request" }).waitFor();
  await button("Approve", managerPage).click();
  await row.getByText("Approved").waitFor();

  await button("Apply leave").click();
  await selectOption("Leave Type", "Sick");
  await selectOption("Duration", "Half day");
  await dialog.getByLabel("Date").fill("2027-01-07");
  await dialog.getByLabel("From").fill("");
  await button("Submit Request").click();
  await waitForText("Invalid half day");
  await dialog.getByLabel("From").fill("14:00");
  await waitForText("0.5 day(s)");
  await button("Submit Request").click();
  // The server refuses the overlapping request, and the dialog keeps its values.
  await waitForText("Could not submit request");
  await dialog.getByLabel("Date").fill("2027-01-08");
  await button("Submit Request").click();
  await page.getByRole("row", { name: "Bina Shah Sick Half day 08 Jan 2027, from 2:00 pm" }).waitFor();
});

test("the times of a regularisation request are in India's time zone", async () => {
  await button("Regularise…").click();
  await button("Submit Request").click();
  await waitForText("Missing times");
  await dialog.getByLabel("Date").fill("2027-01-04");
  await dialog.getByLabel("Correct Clock In").fill("09:15");
  await button("Submit Request").click();
  await waitForText("Missing reason");
  await dialog.getByLabel("Reason").fill("Forgot to punch in");
  await button("Submit Request").click();
  await waitForText("Regularization requested");
  expect((await bina.call("attendanceRegularization.list", {})).items).toMatchObject([
    { date: "2027-01-04", requestedClockIn: "2027-01-04T03:45:00.000Z", requestedClockOut: null },
  ]);
});

test("a new notice immediately appears on all notice boards, and stays in the history", async () => {
  await waitForText("No notices published");
  expect(await button("+ New notice").count()).toBe(0);
  await button("Post the first notice", managerPage).click();
  const managerDialog = managerPage.getByRole("dialog");
  await managerDialog.getByLabel("Title").fill("Office closed on Friday");
  await button("Publish notice", managerPage).click();
  await waitForText("Missing details", managerPage);
  await managerDialog.getByLabel("Message").fill("The help line stays open.");
  await button("Publish notice", managerPage).click();
  await waitForText("Expiry date required", managerPage);
  await managerDialog.getByLabel("Expires on").fill("2027-01-05");
  await selectOption("Priority", "Urgent", managerPage);
  await button("Publish notice", managerPage).click();
  await waitForText("Notice published", managerPage);
  await page.getByRole("listitem").filter({ hasText: "Office closed on FridayUrgent" }).waitFor();

  await managerPage.clock.setFixedTime("2027-01-06T10:00:00Z");
  await button("Notice history", managerPage).click();
  await managerDialog.getByText(/^Asha Rao · 05 Jan 2027 · .* · Expired on 05 Jan 2027$/).waitFor();
  expect(await findAccessibilityProblems(managerPage)).toEqual([]);
  await managerDialog.getByRole("button", { name: "Delete notice" }).click();
  await button("Delete", managerPage).click();
  await waitForText("No notices yet", managerPage);
  await waitForText("No notices published");
});
