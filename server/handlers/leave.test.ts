import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import type { Input } from "@/contract/registry";

const server = await startTestServer();
const asha = await server.openFirm("Rao & Co.", "asha@rao.example");
const bina = await server.hire(asha.user, "Employee", "Bina Shah");

const requestLeave = (startDate: string, endDate = startDate, fields: Partial<Input<"leave.create">> = {}) =>
  bina.call("leave.create", { leaveType: "casual", startDate, endDate, days: 1, ...fields });
const getBalance = async (leaveType = "casual", year?: number) =>
  (await bina.call("leave.balances", { year })).balances.find((entry) => entry.leaveType === leaveType)!;

test("refuses leave with wrong dates, for days with other leave, and beyond the balance", async () => {
  const first = await requestLeave("2027-01-06", "2027-01-07", { days: 9 });
  expect(first).toMatchObject({ days: 2, startTime: null, status: "pending", employeeName: "Bina Shah" });
  await expect(requestLeave("2027-01-09", "2027-01-08")).rejects.toThrow("can't be before");
  await expect(requestLeave("2027-02-01", "9999-12-31", { leaveType: "lwp" })).rejects.toThrow(
    "at most one year",
  );
  await expect(requestLeave("2027-01-07", "2027-01-08")).rejects.toThrow(
    /already requested leave for 6.+7 Jan 2027/,
  );
  await bina.call("leave.cancel", { id: first.id });
  await expect(bina.call("leave.cancel", { id: first.id })).rejects.toThrow("conflict");
  expect(await requestLeave("2027-01-07", undefined, { startTime: "14:00" })).toMatchObject({
    days: 0.5,
    startTime: "14:00",
  });

  // Half a day of 12 is requested already. Days after New Year use the next year's balance.
  await expect(requestLeave("2027-02-01", "2027-02-12")).rejects.toThrow(
    "You have 11.5 day(s) of casual leave left in 2027",
  );
  await requestLeave("2027-12-25", "2028-01-05");
  await expect(requestLeave("2028-02-01", "2028-02-08")).rejects.toThrow("7 day(s)");
  expect(await requestLeave("2027-03-01", "2027-04-30", { leaveType: "lwp" })).toMatchObject({ days: 61 });
});

test("a user with the right to approve decides once, and approved leave reduces the balance until it is cancelled", async () => {
  const connection = await server.connectWindow(bina.accessToken);
  const { items } = await asha.call("leave.list", { status: "pending" });
  expect(items.map(({ startDate }) => startDate)).toEqual(["2027-03-01", "2027-12-25", "2027-01-07"]);
  const [unpaidLeave, , halfDay] = items;
  await expect(bina.call("leave.approve", { id: halfDay.id })).rejects.toThrow("forbidden");
  await asha.call("leave.approve", { id: halfDay.id });
  await expect(asha.call("leave.reject", { id: halfDay.id })).rejects.toThrow("already approved");
  expect(await getBalance()).toEqual({ leaveType: "casual", allocated: 12, used: 0.5, remaining: 11.5 });
  await expect.poll(() => connection.receivedEvents("notify").length).toBe(1);
  expect(connection.receivedEvents("notify")[0].notification.body).toBe(
    "Asha Rao approved your casual leave of 7 Jan 2027.",
  );
  await bina.call("leave.cancel", { id: halfDay.id });
  expect(await getBalance()).toMatchObject({ used: 0, remaining: 12 });

  await asha.call("settings.set", {
    key: "notification_chat",
    scope: "tenant",
    value: { leaveToUser: false },
  });
  const rejected = await asha.call("leave.reject", { id: unpaidLeave.id, reason: "Audit" });
  expect(rejected).toMatchObject({ status: "rejected", rejectionReason: "Audit", approvedBy: null });
  await expect(bina.call("leave.cancel", { id: unpaidLeave.id })).rejects.toThrow("already rejected");
  expect(await getBalance("lwp")).toMatchObject({ used: 0, remaining: 0 });
  expect(connection.receivedEvents("notify")).toHaveLength(1);
  connection.close();

  await asha.call("leave.create", {
    leaveType: "sick",
    startDate: "2027-01-06",
    endDate: "2027-01-06",
    days: 1,
  });
  expect((await bina.call("leave.list", { id: asha.user.id })).items).toEqual([]);
  await expect(bina.call("leave.balances", { id: asha.user.id })).rejects.toThrow("not_found");
});
