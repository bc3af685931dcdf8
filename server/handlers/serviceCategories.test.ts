import { type ApiCall, startTestServer } from "@server/testing";
import { expect, test } from "vitest";

const server = await startTestServer();
const { call, user } = await server.openFirm("Rao & Co.", "asha@rao.example");

const categories = async (asker: ApiCall = call) => (await asker("serviceCategories.list", {})).items;
const DEFAULTS =
  "Advance Tax, Audit, ESI, GST, Income Tax, MCA, Notice, Others, PF, Professional Tax, RBI, STPI, TDS/TCS";

test("every firm has the default categories, also one that is older than they are", async () => {
  const named = async () => (await categories()).map(({ name }) => name).join(", ");
  expect(await named()).toBe(DEFAULTS);
  const firm = server.context.store.firm(user.tenantId!, { id: null, now: server.context.clock.now });
  for (const { id } of await categories()) firm.deletePermanently("serviceCategories", id);
  expect(await named()).toBe("");
  await server.restart(() => expect(categories()).rejects.toThrow("fetch failed"));
  expect(await named()).toBe(DEFAULTS);
});

test("services follow a category that is renamed, and keep the name of one that is deleted", async () => {
  const { id } = await call("serviceCategories.create", { name: "Trademark" });
  const service = await call("services.create", { name: "Filing", category: "Trademark", frequency: "-" });
  const categoryNow = async () => (await call("services.get", { id: service.id })).category;
  await call("serviceCategories.update", { id, name: "Trade Marks" });
  expect(await categoryNow()).toBe("Trade Marks");
  await call("serviceCategories.delete", { id });
  expect(await categoryNow()).toBe("Trade Marks");
  expect(await categories()).toHaveLength(13);

  const gst = (await categories()).find(({ name }) => name === "GST")!;
  await expect(call("serviceCategories.update", { id: gst.id, name: "VAT" })).rejects.toThrow(
    "conflict: Default categories can't be renamed.",
  );
  await expect(call("serviceCategories.delete", { id: gst.id })).rejects.toThrow("conflict");
  await expect(call("serviceCategories.create", { name: "gst" })).rejects.toThrow("conflict");
});

test("whoever may add services adds a category for them, and only the settings' manager changes one", async () => {
  const manager = await server.hire(user, "Manager", "Mira Shah");
  const { id } = await manager.call("serviceCategories.create", { name: "FEMA" });
  await expect(manager.call("serviceCategories.delete", { id })).rejects.toThrow("forbidden");
  const employee = await server.hire(user, "Employee", "Eka Das");
  await expect(employee.call("serviceCategories.create", { name: "Valuation" })).rejects.toThrow("forbidden");
  expect(await categories(employee.call)).toHaveLength(14);
});
