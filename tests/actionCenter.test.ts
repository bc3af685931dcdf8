import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import { startSignedIn } from "./app";
import { findAccessibilityProblems } from "./findAccessibilityProblems";

const server = await startTestServer();
const owner = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const bina = await server.hire(owner.user, "Employee", "Bina Shah");
const { page } = await startSignedIn(server, owner.email);

const tab = (name: string) => page.getByRole("tab", { name });
const row = (name: string | RegExp) => page.getByRole("row", { name });
const button = (name: string) => page.getByRole("button", { name, exact: true });

test("a tab counts its entries, and a click on an entry opens it", async () => {
  const client = await owner.client("Silk House");
  const { id } = await owner.call("tasks.create", {
    name: "GSTR-1 for December",
    clientId: client.id,
    startDate: "2027-01-05",
  });
  await owner.call("tasks.updateStatus", { id, status: "Sent for Review" });
  await button("Action Center").click();
  await tab("Tasks in Review 1").waitFor();
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await row("GSTR-1 for December Silk House Sent for Review").getByRole("button").click();
  await page.getByRole("heading", { name: "GSTR-1 for December" }).waitFor();
  await owner.call("tasks.updateStatus", { id, status: "Completed" });
  await button("Action Center").click();
  await page.getByText("No Tasks in Review").waitFor();
});

test("the owner decides on the requests of others, and on their own once no other user can", async () => {
  const manager = await server.hire(owner.user, "Manager", "Mira Iyer");
  const claim = { category: "Travel", expenseDate: "2027-01-04" };
  await owner.call("reimbursement.create", { ...claim, amount: 320 });
  await bina.call("reimbursement.create", { ...claim, amount: 1250, description: "Cab to the godown" });
  await tab("Reimbursement 2").click();
  await row("Asha Rao Travel ₹320 Awaiting approval").waitFor();
  await row("Bina Shah Travel · Cab to the godown ₹1,250")
    .getByRole("button", { name: "Approve" })
    .dblclick();
  await page.getByText("Reimbursement approved").waitFor();
  await tab("Reimbursement 1").waitFor();
  await tab("Claimed").click();
  await row("Bina Shah Travel · Cab to the godown ₹1,250 Claimed").waitFor();
  await tab("Pending").click();
  await owner.call("team.deactivate", { id: manager.user.id });
  await row("Asha Rao Travel ₹320").getByRole("button", { name: "Approve" }).click();
  await tab("Reimbursement 0").waitFor();

  const oneDay = { startDate: "2027-01-11", endDate: "2027-01-11", days: 1 };
  await bina.call("leave.create", { ...oneDay, leaveType: "lwp" });
  await tab("Leave Approvals 1").click();
  await row("Bina Shah lwp · Full day · 11 Jan 2027").getByRole("button", { name: "Reject" }).click();
  await page.getByText("Leave request rejected").waitFor();
  await page.getByText("No Leave Requests Pending").waitFor();
  expect(await findAccessibilityProblems(page)).toEqual([]);
});
