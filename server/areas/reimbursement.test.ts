import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";

const server = await startTestServer();
const asha = await server.openFirm("Rao & Co.", "asha@rao.example");
const bina = await server.hire(asha.user, "Employee", "Bina Shah");

test("somebody's claim is seen and decided by who decides on his leave, once", async () => {
  const { id: clientId } = await asha.client("Silk House");
  const claim = { category: "Travel", amount: 1250, expenseDate: "2027-01-04", clientId };
  const { id } = await bina.call("reimbursement.create", claim);
  await expect(bina.call("reimbursement.create", { ...claim, expenseDate: "2027-01-06" })).rejects.toThrow(
    "still to come",
  );
  const own = await asha.call("reimbursement.create", { ...claim, clientId: undefined });
  expect(own).toMatchObject({ clientId: null, clientName: null, status: "pending" });
  expect((await bina.call("reimbursement.list", {})).items.map((each) => each.clientName)).toEqual([
    "Silk House",
  ]);
  expect((await asha.call("reimbursement.list", { status: "pending" })).items.map((each) => each.id)).toEqual(
    [own.id, id],
  );
  const window = await server.listen(bina.accessToken);
  await expect(bina.call("reimbursement.approve", { id })).rejects.toThrow("forbidden");
  await expect(asha.call("reimbursement.approve", { id: own.id })).rejects.toThrow("Nobody decides his own");
  const approved = await asha.call("reimbursement.approve", { id });
  expect(approved).toMatchObject({ status: "approved", approvedBy: asha.user.id, rejectionReason: null });
  await expect(asha.call("reimbursement.reject", { id })).rejects.toThrow("already approved");
  await expect
    .poll(() => window.heard("notify").map(({ notification }) => notification.body))
    .toEqual(["Asha Rao approved your claim of ₹1,250 for Travel."]);
  window.close();
});
