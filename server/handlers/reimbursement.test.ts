import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";

const server = await startTestServer();
const asha = await server.openFirm("Rao & Co.", "asha@rao.example");
const bina = await server.hire(asha.user, "Employee", "Bina Shah");

test("users who can approve leave can see claims and decide on them once", async () => {
  const { id: clientId } = await asha.client("Silk House");
  const claim = { category: "Travel", amount: 1250, expenseDate: "2027-01-04", clientId };
  const { id } = await bina.call("reimbursement.create", claim);
  await expect(bina.call("reimbursement.create", { ...claim, expenseDate: "2027-01-06" })).rejects.toThrow(
    "in the future",
  );
  const ownersClaim = await asha.call("reimbursement.create", { ...claim, clientId: undefined });
  expect(ownersClaim).toMatchObject({ clientId: null, clientName: null, status: "pending" });
  expect((await bina.call("reimbursement.list", {})).items.map((request) => request.clientName)).toEqual([
    "Silk House",
  ]);
  expect(
    (await asha.call("reimbursement.list", { status: "pending" })).items.map((request) => request.id),
  ).toEqual([ownersClaim.id, id]);
  const connection = await server.connectWindow(bina.accessToken);
  await expect(bina.call("reimbursement.approve", { id })).rejects.toThrow("forbidden");
  const approved = await asha.call("reimbursement.approve", { id });
  expect(approved).toMatchObject({ status: "approved", approvedBy: asha.user.id, rejectionReason: null });
  await expect(asha.call("reimbursement.reject", { id })).rejects.toThrow("already approved");
  await expect
    .poll(() => connection.receivedEvents("notify").map(({ notification }) => notification.body))
    .toEqual(["Asha Rao approved your claim of ₹1,250 for Travel."]);
  connection.close();
});

test("the firm's owner can decide on their own requests only while no other user may", async () => {
  const { call } = asha;
  const claim = { category: "Books", amount: 900, expenseDate: "2027-01-04" };
  const { id, decidesHimself } = await call("reimbursement.create", claim);
  expect(decidesHimself).toBe(true);
  const manager = await server.hire(asha.user, "Manager", "Mira Iyer");
  const findListedClaim = async () =>
    (await call("reimbursement.list", {})).items.find((request) => request.id === id);
  expect(await findListedClaim()).not.toHaveProperty("decidesHimself");
  await expect(call("reimbursement.approve", { id })).rejects.toThrow(
    "You can't approve or reject your own requests",
  );
  const managersClaim = await manager.call("reimbursement.create", claim);
  await call("team.deactivate", { id: manager.user.id });
  expect(await call("reimbursement.approve", { id })).toMatchObject({ status: "approved" });
  expect(await call("reimbursement.approve", { id: managersClaim.id })).toMatchObject({ status: "approved" });
  const leave = { leaveType: "casual", startDate: "2027-01-11", endDate: "2027-01-11", days: 1 } as const;
  const leaveRequest = await call("leave.create", leave);
  expect(await call("leave.reject", { id: leaveRequest.id })).toMatchObject({ status: "rejected" });
  const attendanceDay = { id: asha.user.id, date: "2027-01-04", status: "present" } as const;
  expect(await call("attendance.override", attendanceDay)).toMatchObject({ status: "present" });
});
