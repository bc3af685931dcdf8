import { startTestServer } from "@server/testing";
import { expect, test, vi } from "vitest";
import { openDemoFirm } from "./demoFirm";
import { OWNER } from "./staff";

const server = await startTestServer();

const { store, clock } = server.desk;
openDemoFirm(server.desk);
const [{ firmId, id: ownerId }] = store.inEveryFirm("staff", { email: OWNER.email });
const firm = store.firm(firmId, { id: null, now: clock.now });
const openWithout = (...tables: ("clientServiceEnrollments" | "tasks")[]) => {
  // At once: the disk takes its time over a thousand changes that are saved one by one.
  store.together(() => {
    for (const table of tables) for (const { id } of firm.list(table)) firm.forget(table, id);
  });
  openDemoFirm(server.desk);
  return firm.list("tasks").length;
};

test("a demo firm of last month opens with what was built since, though a client was deleted", () => {
  firm.hide("clients", firm.list("clients")[0]);
  expect(openWithout("clientServiceEnrollments", "tasks")).toBeGreaterThan(100);
});

test("it opens without what can't be filled, once its people were deleted", () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  for (const member of firm.list("staff")) if (member.id !== ownerId) firm.hide("staff", member);
  expect(openWithout("tasks")).toBe(0);
});
