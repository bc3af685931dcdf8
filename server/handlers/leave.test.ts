import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import type { Input } from "@/contract/registry";

const server = await startTestServer();
const asha = await server.openFirm("Rao & Co.", "asha@rao.example");
const bina = await server.hire(asha.user, "Employee", "Bina Shah");

const ask = (startDate: string, endDate = startDate, more: Partial<Input<"leave.create">> = {}) =>
  bina.call("leave.create", { leaveType: "casual", startDate, endDate, days: 1, ...more });
const balance = async (leaveType = "casual", year?: number) =>
  (await bina.call("leave.balances", { year })).balances.find((entry) => entry.leaveType === leaveType)!;

test("leave is asked for forwards, once, and within the balance", async () => {
  const first = await ask("2027-01-06", "2027-01-07", { days: 9 });
  expect(first).toMatchObject({ days: 2, startTime: null, status: "pending", employeeName: "Bina Shah" });
  await expect(ask("2027-01-09", "2027-01-08")).rejects.toThrow("can't be before");
  await expect(ask("2027-02-01", "9999-12-31", { leaveType: "lwp" })).rejects.toThrow("a year at most");
  await expect(ask("2027-01-07", "2027-01-08")).rejects.toThrow(/already asked for leave on 6.+7 Jan 2027/);
  await bina.call("leave.cancel", { id: first.id });
  await expect(bina.call("leave.cancel", { id: first.id })).rejects.toThrow("conflict");
  expect(await ask("2027-01-07", undefined, { startTime: "14:00" })).toMatchObject({
    days: 0.5,
    startTime: "14:00",
  });

  // Of 12 days, half a one is asked for. Those after New Year belong to the next year.
  await expect(ask("2027-02-01", "2027-02-12")).rejects.toThrow(
    "You have 11.5 day(s) of casual leave left in 2027",
  );
  await ask("2027-12-25", "2028-01-05");
  await expect(ask("2028-02-01", "2028-02-08")).rejects.toThrow("7 day(s)");
  expect(await ask("2027-03-01", "2027-04-30", { leaveType: "lwp" })).toMatchObject({ days: 61 });
});

test("a colleague who may decides once, and the days come and go with it", async () => {
  const window = await server.connectWindow(bina.accessToken);
  const { items } = await asha.call("leave.list", { status: "pending" });
  expect(items.map(({ startDate }) => startDate)).toEqual(["2027-03-01", "2027-12-25", "2027-01-07"]);
  const [unpaid, , half] = items;
  await expect(bina.call("leave.approve", { id: half.id })).rejects.toThrow("forbidden");
  await asha.call("leave.approve", { id: half.id });
  await expect(asha.call("leave.reject", { id: half.id })).rejects.toThrow("already approved");
  expect(await balance()).toEqual({ leaveType: "casual", allocated: 12, used: 0.5, remaining: 11.5 });
  await expect.poll(() => window.receivedEvents("notify").length).toBe(1);
  expect(window.receivedEvents("notify")[0].notification.body).toBe(
    "Asha Rao approved your casual leave of 7 Jan 2027.",
  );
  await bina.call("leave.cancel", { id: half.id });
  expect(await balance()).toMatchObject({ used: 0, remaining: 12 });

  await asha.call("settings.set", {
    key: "notification_chat",
    scope: "tenant",
    value: { leaveToUser: false },
  });
  const rejected = await asha.call("leave.reject", { id: unpaid.id, reason: "Audit" });
  expect(rejected).toMatchObject({ status: "rejected", rejectionReason: "Audit", approvedBy: null });
  await expect(bina.call("leave.cancel", { id: unpaid.id })).rejects.toThrow("already rejected");
  expect(await balance("lwp")).toMatchObject({ used: 0, remaining: 0 });
  expect(window.receivedEvents("notify")).toHaveLength(1);
  window.close();

  await asha.call("leave.create", {
    leaveType: "sick",
    startDate: "2027-01-06",
    endDate: "2027-01-06",
    days: 1,
  });
  expect((await bina.call("leave.list", { id: asha.user.id })).items).toEqual([]);
  await expect(bina.call("leave.balances", { id: asha.user.id })).rejects.toThrow("not_found");
});
