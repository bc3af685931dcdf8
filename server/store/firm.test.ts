import { startTestServer } from "@server/testing";
import { expect, test, vi } from "vitest";
import { Refusal } from "./refusal";

const server = await startTestServer();
const { user, call } = await server.openFirm("Rao & Co.", "asha@rao.example");
const firm = server.desk.store.firm(user.tenantId!, { id: user.id, now: server.desk.clock.now });
const client = { businessName: "Silk House", legalName: "Silk House", businessEntity: "Trust" };
const add = (fields = {}) =>
  firm.add("clients", {
    ...client,
    clientCode: firm.nextCode("clients", "clientCode", "CL-"),
    currency: "Rupees",
    status: "Active",
    ...fields,
  });

test("a part that is refused undoes itself alone, and its number is given out again", () => {
  firm.together(() => {
    expect(add().clientCode).toBe("CL-0001");
    const refused = () =>
      firm.together(() => {
        expect(add({ businessName: "Never" }).clientCode).toBe("CL-0002");
        throw new Refusal("conflict", "No.");
      });
    expect(refused).toThrow("No.");
    expect([...firm.names("clients").values()]).toEqual(["Silk House"]);
    expect(add().clientCode).toBe("CL-0002");
  });
  expect(firm.list("clients")).toHaveLength(2);
});

test("no typed code ends the numbering", () => {
  add({ clientCode: "CL-999999999" });
  expect(add().clientCode).toBe("CL-0003");
  add({ clientCode: "CL-9999999" });
  expect([add(), add()].map(({ clientCode }) => clientCode)).toEqual(["CL-10000000", "CL-10000001"]);
});

test("the log says what changed, and nothing of an edit that changes nothing", async () => {
  const { id } = add({ city: "Pune" });
  const summaries = () =>
    firm.entries({ limit: 9 }).items.map(({ action, summary }) => `${action}: ${summary}`);
  const before = summaries();
  const { updatedAt } = firm.edit("clients", id, { city: "Pune", email: null, gstin: "" });
  expect(firm.need("clients", id).updatedAt).toBe(updatedAt);
  expect(summaries()).toEqual(before);

  const contact = {
    clientId: id,
    firstName: "Meera",
    lastName: "Pillai",
    isPrimary: true,
    hasPortalAccess: false,
  };
  firm.add("clientContacts", contact);
  expect(firm.edit("clients", id, { city: "" })).not.toHaveProperty("city");
  firm.remove("clients", id);
  expect(summaries().slice(0, 3)).toEqual([
    "client.deleted: deleted the client Silk House",
    "client.updated: changed the client Silk House",
    "clientContact.created: added the contact Meera Pillai to Silk House",
  ]);
  expect(firm.list("clientContacts")).toEqual([]);
  await expect(call("clientContacts.create", { clientId: id, firstName: "Anil" })).rejects.toThrow(
    "This client doesn't exist any more.",
  );
});

test("a record holds nothing that its table doesn't know, also when it comes in past the compiler", () => {
  const { id: clientId } = add();
  const input = {
    clientId,
    firstName: "Meera",
    isPrimary: true,
    hasPortalAccess: false,
    password: "monsoon",
  };
  // @ts-expect-error Whoever reads the contact would get the password.
  const contact = firm.add("clientContacts", input);
  expect(contact).not.toHaveProperty("password");
  // @ts-expect-error
  expect(firm.edit("clientContacts", contact.id, { ...input, lastName: "Pillai" })).toEqual({
    ...contact,
    lastName: "Pillai",
    updatedAt: expect.any(String),
  });
});

test("however long the pages are that somebody asks for, the server remembers one search", () => {
  const sql = vi.spyOn(server.desk.store, "sql");
  for (const limit of [1, 2, 3]) firm.page("clients", { limit });
  expect(new Set(sql.mock.calls.map(([text]) => text)).size).toBe(1);
});

test("a client's service is looked up among his own, not among all who take it", () => {
  const { store } = server.desk;
  const sql = vi.spyOn(store, "sql");
  firm.find("clientServiceEnrollments", { clientId: "one", serviceId: "another" });
  const [{ detail }] = store.sql(`EXPLAIN QUERY PLAN ${sql.mock.lastCall![0]}`).all() as { detail: string }[];
  for (const field of ["$clientId=?", "$serviceId=?"]) expect(detail).toContain(field);
});
