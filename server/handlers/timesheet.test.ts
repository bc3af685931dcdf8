import { splitTimeByDay, unloggedParts } from "@server/business/timers";
import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import type { Input } from "@/contract/registry";
import { describeLoggedTime } from "@/rules/timesheet/loggedTime";

const server = await startTestServer({ accessTokenSeconds: 30 * 24 * 3600 });
const asha = await server.openFirm("Rao & Co.", "asha@rao.example");
const bina = await server.hire(asha.user, "Employee", "Bina Shah");
const { call } = asha;
const { id: clientId } = await asha.client("Silk House");
const createTask = (name: string, of = clientId) =>
  call("tasks.create", { clientId: of, name, startDate: "2027-01-05", assigneeIds: [bina.user.id] });

const logTime = (
  callAs: typeof call,
  startTime: string,
  endTime: string,
  fields: Partial<Input<"timesheet.create">> = {},
) =>
  callAs("timesheet.create", {
    date: "2027-01-04",
    startTime,
    endTime,
    logType: "non_task_linked",
    ...fields,
  });

test("users can log only their own time, without overlaps", async () => {
  await logTime(call, "09:00", "10:00");
  await logTime(bina.call, "11:00", "12:00");
  const training = await logTime(bina.call, "09:00:30", "10:00:30", { name: "Training" });
  expect(training).toMatchObject({ startTime: "09:00", endTime: "10:00", employeeName: "Bina Shah" });
  await expect(logTime(bina.call, "10:00", "10:00:59")).rejects.toThrow("The end must be after the start.");
  await expect(logTime(bina.call, "09:30", "10:30")).rejects.toThrow("This overlaps your 09:00–10:00 entry.");
  await logTime(bina.call, "10:00", "11:00");
  const updateTraining = (callAs: typeof call, changes: object) =>
    callAs("timesheet.update", { id: training.id, ...changes });
  await expect(updateTraining(bina.call, { endTime: "10:15" })).rejects.toThrow("overlaps");
  expect(await updateTraining(bina.call, { startTime: "08:45", remarks: "GST" })).toMatchObject({
    remarks: "GST",
  });
  await expect(updateTraining(call, { remarks: null })).rejects.toThrow("forbidden");
  const otherFirmsClient = await (await server.openFirm("Iyer & Co.", "ravi@iyer.example")).client(
    "Asha Traders",
  );
  await expect(updateTraining(bina.call, { clientId: otherFirmsClient.id })).rejects.toThrow("not_found");

  const day = { from: "2027-01-04", to: "2027-01-04" };
  const listStartTimes = async (callAs: typeof call, fields = {}) =>
    (await callAs("timesheet.list", { ...day, ...fields })).items.map(({ startTime }) => startTime);
  expect(await listStartTimes(bina.call)).toEqual(["11:00", "10:00", "08:45"]);
  expect(await listStartTimes(call, { id: bina.user.id })).toHaveLength(3);
  expect(await listStartTimes(bina.call, { id: asha.user.id })).toEqual([]);
  expect(await listStartTimes(call, { to: "2027-01-03", from: "2026-01-01" })).toEqual([]);
});

test("a task has one timer, and its time is logged for the user who started it", async () => {
  const { id: taskId } = await createTask("GSTR-9");
  const getTimer = async () => (await call("timesheet.getActiveTimer", { taskId })).timer;
  const stopTimer = (remarks?: string) => call("timesheet.stopTimer", { taskId, remarks });
  const started = await bina.call("timesheet.startTimer", { taskId });
  server.advanceClock(50);
  expect(await call("timesheet.startTimer", { taskId })).toEqual(started);
  expect(await getTimer()).toEqual(started);
  expect(await stopTimer()).toEqual({ log: null, logs: [] });
  expect(await getTimer()).toBeNull();
  await bina.call("timesheet.startTimer", { taskId });
  server.advanceClock(120);
  const taskFields = {
    logType: "task_linked",
    taskId,
    taskName: "GSTR-9",
    name: "GSTR-9",
    clientName: "Silk House",
  };
  const { log: stoppedEntry } = await stopTimer("Reconciled");
  expect(stoppedEntry).toMatchObject({ ...taskFields, employeeName: "Bina Shah", remarks: "Reconciled" });
  const [hours, minutes] = stoppedEntry!.startTime.split(":").map(Number);
  expect(stoppedEntry!.endTime).toBe(
    [hours, minutes + 2].map((part) => String(part).padStart(2, "0")).join(":"),
  );
});

test.each([
  ["2027-01-05T04:30:59Z", "2027-01-05T04:31:58Z", ""],
  ["2027-01-05T04:30:59Z", "2027-01-05T04:33:00Z", "05 10:00–10:02"],
  ["2027-01-05T18:00:00Z", "2027-01-05T18:45:00Z", "05 23:30–23:59, 06 00:00–00:15"],
  ["2027-01-05T18:00:00Z", "2027-01-05T18:30:00Z", "05 23:30–23:59"],
  ["2027-01-05T18:29:00Z", "2027-01-05T18:31:00Z", "06 00:00–00:01"],
  ["2027-01-05T18:00:00Z", "2027-01-07T03:30:00Z", "05 23:30–23:59, 06 00:00–23:59, 07 00:00–09:00"],
])("a timer from %s to %s is logged as %s", (from, to, expected) => {
  const entries = splitTimeByDay(from, to);
  const texts = entries.map(({ date, startTime, endTime }) => `${date.slice(8)} ${startTime}–${endTime}`);
  expect(texts.join(", ")).toBe(expected);
});

test.each([
  ["10:00–10:30 12:00–13:00", "10:30–12:00"],
  ["09:00–12:30", ""],
  ["10:30–11:00 11:30–11:45", "10:00–10:30, 11:00–11:30, 11:45–12:00"],
])("with %s logged already, a timer from 10:00 to 12:00 adds %s", (logged, expected) => {
  const date = "2027-01-05";
  const entries = logged.split(" ").map((times) => {
    const [startTime, endTime] = times.split("–");
    return { date, startTime, endTime };
  });
  const parts = unloggedParts({ date, startTime: "10:00", endTime: "12:00" }, entries);
  expect(parts.map(({ startTime, endTime }) => `${startTime}–${endTime}`).join(", ")).toBe(expected);
});

test("if a task or its client is deleted, the logged time stays with the task's name, and a running timer is logged", async () => {
  const [task, running, other] = [
    await createTask("GSTR-9"),
    await createTask("Audit"),
    await createTask("Notice"),
  ];
  const taskFields = (taskId: string) => ({ date: "2027-01-03", logType: "task_linked" as const, taskId });
  await logTime(bina.call, "09:00", "10:00", taskFields(task.id));
  const moved = await logTime(bina.call, "10:00", "11:00", taskFields(task.id));
  await bina.call("timesheet.update", { id: moved.id, taskId: other.id });
  await bina.call("timesheet.startTimer", { taskId: running.id });
  server.advanceClock(600);
  for (const { id } of [task, running]) await call("tasks.delete", { id });
  await bina.call("timesheet.startTimer", { taskId: other.id });
  server.advanceClock(600);
  await call("clients.delete", { id: clientId });
  const { items } = await bina.call("timesheet.list", { from: "2027-01-03", to: "2027-01-05" });
  const linkedEntries = items
    .filter(({ logType }) => logType === "task_linked")
    .map(({ name, taskId }) => [name, taskId]);
  expect(linkedEntries).toEqual([
    ["Notice", null],
    ["Audit", null],
    ["GSTR-9", null],
    ["Notice", null],
    ["GSTR-9", null],
  ]);
  expect(items.at(-1)).toMatchObject({ clientName: "Silk House" });
  const corrected = await bina.call("timesheet.update", { id: items.at(-1)!.id, endTime: "09:45" });
  expect(corrected).toMatchObject({ name: "GSTR-9", endTime: "09:45" });
});

test("the summary contains the hours of the staff members whom the user may see, for each client", async () => {
  const range = { from: "2027-01-04", to: "2027-01-04" };
  const { items } = await call("timesheet.summaryByRange", range);
  const none = { clientId: null, clientName: null };
  expect(items.map(({ userId, ...row }) => row)).toEqual([
    { employeeName: "Asha Rao", totalHours: 1, byClient: [{ ...none, hours: 1 }] },
    { employeeName: "Bina Shah", totalHours: 3.25, byClient: [{ ...none, hours: 3.25 }] },
  ]);
  expect((await bina.call("timesheet.summaryByRange", range)).items).toHaveLength(1);
});

test("a timer stops if its user starts another one, or loses access to the task", async () => {
  const day = server.context.clock.today();
  const getLastLoggedTask = async (after: () => Promise<unknown>) => {
    server.advanceClock(600);
    await after();
    const { items } = await bina.call("timesheet.list", { from: day, to: day });
    return items[0].taskName;
  };
  const { id: cotton } = await asha.client("Cotton House");
  const [own, next, unassigned] = [
    await createTask("Own", cotton),
    await createTask("Next", cotton),
    await createTask("Nobody's", cotton),
  ];
  const assign = (id: string, assigneeIds: string[]) => call("tasks.updateAssignment", { id, assigneeIds });
  await bina.call("timesheet.startTimer", { taskId: own.id });
  expect(await getLastLoggedTask(() => bina.call("timesheet.startTimer", { taskId: next.id }))).toBe("Own");
  expect(await getLastLoggedTask(() => assign(next.id, [asha.user.id]))).toBe("Next");

  await assign(unassigned.id, []);
  await bina.call("timesheet.startTimer", { taskId: unassigned.id });
  expect(await getLastLoggedTask(() => assign(unassigned.id, [asha.user.id]))).toBe("Nobody's");

  const { id: closedTaskId } = await createTask("Shut", cotton);
  await bina.call("timesheet.startTimer", { taskId: closedTaskId });
  const revokedRight = { module: "task", action: "view", effect: "revoke" } as const;
  const revokeRight = () =>
    call("permissionOverrides.update", { id: bina.user.id, overrides: [revokedRight] });
  expect(await getLastLoggedTask(revokeRight)).toBe("Shut");
  const timers = [own, next, unassigned].map(({ id }) => call("timesheet.getActiveTimer", { taskId: id }));
  expect(await Promise.all(timers)).toEqual(Array(3).fill({ timer: null }));
});

test("a timer logs only the time that isn't logged yet", async () => {
  const { id: taskId } = await createTask("Audit", (await asha.client("Deccan Traders")).id);
  await call("timesheet.startTimer", { taskId });
  server.advanceClock(3 * 3600);
  await logTime(call, "11:00", "11:20", { date: "2027-01-05" });
  const { logs } = await call("timesheet.stopTimer", { taskId });
  expect(logs).toHaveLength(2);
  expect(describeLoggedTime(logs)).toBe("Logged 02Hrs:40Mins.");
});

test("refuses to log time for a future date, or to move it there", async () => {
  const logOnDay = (date: string) => logTime(bina.call, "19:00", "20:00", { date });
  const refusal = "Future dates can't be logged";
  await expect(logOnDay("2027-01-06")).rejects.toThrow(refusal);
  const { id } = await logOnDay("2027-01-02");
  await expect(bina.call("timesheet.update", { id, date: "2027-01-06" })).rejects.toThrow(refusal);
});
