import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import { isOverdue } from "@/rules/tasks/isOpen";
import { clearOutdatedDemoFirm } from "./clearOutdatedDemoFirm";
import { createDemoFirm } from "./demoFirm";
import { OWNER } from "./staff";

const DAY_SECONDS = 24 * 60 * 60;
const server = await startTestServer();

function getFirmAsOwner() {
  const { store, clock } = server.context;
  const [{ id, firmId }] = store.findInAllFirms("staff", { email: OWNER.email });
  return store.firm(firmId, { id, now: clock.now });
}

/** Restarts the server some days later. Returns the message about the demo firm. */
async function restartAfter(days: number) {
  server.advanceClock(days * DAY_SECONDS);
  let message: string | undefined;
  await server.restart(async () => {
    message = clearOutdatedDemoFirm(server.context.settings, server.context.clock);
  });
  createDemoFirm(server.context);
  return message;
}

// Runs before the test, because it could exceed the test's time limit on a busy machine.
createDemoFirm(server.context);
const { accessToken } = await server.signIn(OWNER.email);
const owner = server.callAs(accessToken);
await owner("attendance.clockIn", {});
const [invoice] = getFirmAsOwner().list("invoices");
await owner("invoices.downloadPdf", { id: invoice.id, isSaved: true });
const messageForUnchangedFirm = await restartAfter(20);

test("the demo firm is created again on each new day, until a user changes its data", async () => {
  expect(messageForUnchangedFirm).toBeUndefined();
  const today = server.context.clock.today();
  const overdueTasks = getFirmAsOwner()
    .list("tasks")
    .filter((task) => isOverdue(task, today));
  expect(overdueTasks.length).toBeLessThan(20);

  const { id } = getFirmAsOwner().add("clientGroups", { name: "Silk" });
  expect(await restartAfter(9)).toMatch(/25 Jan 2027.*delete/);
  expect(getFirmAsOwner().get("clientGroups", id)).toBeDefined();
});
