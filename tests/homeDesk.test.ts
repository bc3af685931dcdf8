import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import { startSignedIn } from "./app";
import { findBarriers } from "./findBarriers";

const server = await startTestServer();
const owner = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const bina = await server.hire(owner.user, "Employee", "Bina Shah");
const { page } = await startSignedIn(server, bina.email);
const { page: manager } = await startSignedIn(server, owner.email);
for (const each of [page, manager]) {
  await each.clock.setFixedTime("2027-01-05T10:00:00Z");
  await each.reload();
}

const button = (name: string, on = page) => on.getByRole("button", { name, exact: true });
const dialog = page.getByRole("dialog");
const sees = (text: string, on = page) => on.getByText(text, { exact: true }).first().waitFor();
const choose = async (label: string, option: string, on = page) => {
  await on.getByRole("dialog").getByLabel(label).click();
  await on.getByRole("option", { name: option }).click();
};

test("whoever asks for leave sees at once that a manager has approved it", async () => {
  await sees("Good Morning, Bina Shah!");
  await button("Apply leave").click();
  await dialog.getByLabel("Start Date").fill("2027-01-07");
  await dialog.getByLabel("End Date").fill("2027-01-06");
  await button("Submit Request").click();
  await sees("Missing dates");
  await dialog.getByLabel("Start Date").fill("2027-01-06");
  await dialog.getByLabel("End Date").fill("2027-01-07");
  await sees("2 day(s)");
  expect(await findBarriers(page)).toEqual([]);
  await button("Submit Request").dblclick();
  await sees("Leave requested");
  const row = page.getByRole("row", { name: /^Bina Shah Casual Full days \(2\) 06 Jan 2027 – 07 Jan 2027/ });
  await row.getByText("Requested").waitFor();
  await row.getByRole("button", { name: "Delete leave request" }).waitFor();
  await button("Approve", manager).click();
  await row.getByText("Approved").waitFor();

  await button("Apply leave").click();
  await choose("Leave Type", "Sick");
  await choose("Duration", "Half day");
  await dialog.getByLabel("Date").fill("2027-01-07");
  await dialog.getByLabel("From").fill("");
  await button("Submit Request").click();
  await sees("Invalid half day");
  await dialog.getByLabel("From").fill("14:00");
  await sees("0.5 day(s)");
  await button("Submit Request").click();
  // Refused, and nothing of it lost.
  await sees("Could not submit request");
  await dialog.getByLabel("Date").fill("2027-01-08");
  await button("Submit Request").click();
  await page.getByRole("row", { name: "Bina Shah Sick Half day 08 Jan 2027, from 2:00 pm" }).waitFor();
});

test("a corrected punch is asked for in the time that the clocks in India showed", async () => {
  await button("Regularise…").click();
  await button("Submit Request").click();
  await sees("Missing times");
  await dialog.getByLabel("Date").fill("2027-01-04");
  await dialog.getByLabel("Correct Clock In").fill("09:15");
  await button("Submit Request").click();
  await sees("Missing reason");
  await dialog.getByLabel("Reason").fill("Forgot to punch in");
  await button("Submit Request").click();
  await sees("Regularization requested");
  expect((await bina.call("attendanceRegularization.list", {})).items).toMatchObject([
    { date: "2027-01-04", requestedClockIn: "2027-01-04T03:45:00.000Z", requestedClockOut: null },
  ]);
});

test("a notice is on everybody's board as soon as it is posted, and stays in the history", async () => {
  await sees("No notices published");
  expect(await button("+ New notice").count()).toBe(0);
  await button("Post the first notice", manager).click();
  const form = manager.getByRole("dialog");
  await form.getByLabel("Title").fill("Office closed on Friday");
  await button("Publish notice", manager).click();
  await sees("Missing details", manager);
  await form.getByLabel("Message").fill("The help line stays open.");
  await button("Publish notice", manager).click();
  await sees("Expiry date required", manager);
  await form.getByLabel("Expires on").fill("2027-01-05");
  await choose("Priority", "Urgent", manager);
  await button("Publish notice", manager).click();
  await sees("Notice published", manager);
  await page.getByRole("listitem").filter({ hasText: "Office closed on FridayUrgent" }).waitFor();

  await manager.clock.setFixedTime("2027-01-06T10:00:00Z");
  await button("Notice history", manager).click();
  await form.getByText(/^Asha Rao · 05 Jan 2027 · .* · Expired on 05 Jan 2027$/).waitFor();
  expect(await findBarriers(manager)).toEqual([]);
  await form.getByRole("button", { name: "Delete notice" }).click();
  await button("Delete", manager).click();
  await sees("No notices yet", manager);
  await sees("No notices published");
});
