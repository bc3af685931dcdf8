import { type ApiCall, startTestServer } from "@server/testing";
import { expect, test } from "vitest";

const server = await startTestServer();
const { call, user } = await server.openFirm("Rao & Co.", "asha@rao.example");

const listCategories = async (callAs: ApiCall = call) => (await callAs("serviceCategories.list", {})).items;
const DEFAULTS =
  "Advance Tax, Audit, ESI, GST, Income Tax, MCA, Notice, Others, PF, Professional Tax, RBI, STPI, TDS/TCS";

test("a firm without categories gets the default ones when the server starts", async () => {
  const joinCategoryNames = async () => (await listCategories()).map(({ name }) => name).join(", ");
  expect(await joinCategoryNames()).toBe(DEFAULTS);
  const firm = server.context.store.firm(user.tenantId!, { id: null, now: server.context.clock.now });
  for (const { id } of await listCategories()) firm.deletePermanently("serviceCategories", id);
  expect(await joinCategoryNames()).toBe("");
  await server.restart(() => expect(listCategories()).rejects.toThrow("fetch failed"));
  expect(await joinCategoryNames()).toBe(DEFAULTS);
});

test("renaming a category also changes its services, and deleting one doesn't", async () => {
  const { id } = await call("serviceCategories.create", { name: "Trademark" });
  const service = await call("services.create", { name: "Filing", category: "Trademark", frequency: "-" });
  const getCategory = async () => (await call("services.get", { id: service.id })).category;
  await call("serviceCategories.update", { id, name: "Trade Marks" });
  expect(await getCategory()).toBe("Trade Marks");
  await call("serviceCategories.delete", { id });
  expect(await getCategory()).toBe("Trade Marks");
  expect(await listCategories()).toHaveLength(13);

  const gst = (await listCategories()).find(({ name }) => name === "GST")!;
  await expect(call("serviceCategories.update", { id: gst.id, name: "VAT" })).rejects.toThrow(
    "conflict: Default categories can't be renamed.",
  );
  await expect(call("serviceCategories.delete", { id: gst.id })).rejects.toThrow("conflict");
  await expect(call("serviceCategories.create", { name: "gst" })).rejects.toThrow("conflict");
});

test("users who can add services can add categories, but changing one requires the right to manage settings", async () => {
  const manager = await server.hire(user, "Manager", "Mira Shah");
  const { id } = await manager.call("serviceCategories.create", { name: "FEMA" });
  await expect(manager.call("serviceCategories.delete", { id })).rejects.toThrow("forbidden");
  const employee = await server.hire(user, "Employee", "Eka Das");
  await expect(employee.call("serviceCategories.create", { name: "Valuation" })).rejects.toThrow("forbidden");
  expect(await listCategories(employee.call)).toHaveLength(14);
});
