import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import { isOverdue } from "@/rules/tasks/isOpen";
import { clearOutdatedDemoFirm } from "./clearOutdatedDemoFirm";
import { createDemoFirm } from "./demoFirm";
import { OWNER } from "./staff";

const DAY_SECONDS = 24 * 60 * 60;
const server = await startTestServer();

/** The firm as its owner changes it. */
function ownFirm() {
  const { store, clock } = server.context;
  const [{ id, firmId }] = store.findInAllFirms("staff", { email: OWNER.email });
  return store.firm(firmId, { id, now: clock.now });
}

/** Starts it again so many days later. Answers what it says of the firm. */
async function startAfter(days: number) {
  server.advanceClock(days * DAY_SECONDS);
  let said: string | undefined;
  await server.restart(async () => {
    said = clearOutdatedDemoFirm(server.context.settings, server.context.clock);
  });
  createDemoFirm(server.context);
  return said;
}

// Before the test, whose time is short for a busy machine.
createDemoFirm(server.context);
const { accessToken } = await server.signIn(OWNER.email);
const owner = server.callAs(accessToken);
await owner("attendance.clockIn", {});
const [invoice] = ownFirm().list("invoices");
await owner("invoices.downloadPdf", { id: invoice.id, isSaved: true });
const saidOfUnchanged = await startAfter(20);

test("a demo firm is of today at each start, until somebody changes something in it", async () => {
  expect(saidOfUnchanged).toBeUndefined();
  const today = server.context.clock.today();
  const late = ownFirm()
    .list("tasks")
    .filter((task) => isOverdue(task, today));
  expect(late.length).toBeLessThan(20);

  const { id } = ownFirm().add("clientGroups", { name: "Silk" });
  expect(await startAfter(9)).toMatch(/25 Jan 2027.*delete/);
  expect(ownFirm().get("clientGroups", id)).toBeDefined();
});
