import { startTestServer } from "@server/testing";
import { expect, test, vi } from "vitest";
import { type SecretarialRecord, secretarialRecordSchema } from "@/contract/secretarialRecords";
import { Refusal } from "./refusal";
import { type TableName, tableNames, tables } from "./tables";
import { table } from "./tables/table";

/** A table whose changes are counted. */
const entries = table(secretarialRecordSchema, {
  version: true,
  refers: { companyId: "clients" },
  unlinks: ["companyId"],
  noun: "entry",
  find: ["companyId"],
  order: "createdAt",
  resource: null,
});
Object.assign(tables, { entries });
tableNames.push("entries" as TableName);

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
  const summaries = async () =>
    (await firm.entries({ limit: 9 })).items.map(({ action, summary }) => `${action}: ${summary}`);
  const before = await summaries();
  const { updatedAt } = firm.edit("clients", id, { city: "Pune", email: null, gstin: "" });
  expect(firm.need("clients", id).updatedAt).toBe(updatedAt);
  expect(await summaries()).toEqual(before);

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
  expect((await summaries()).slice(0, 3)).toEqual([
    "client.deleted: deleted the client Silk House",
    "client.updated: changed the client Silk House",
    "clientContact.created: added the contact Meera Pillai to Silk House",
  ]);
  expect(firm.list("clientContacts")).toEqual([]);
  await expect(call("clientContacts.create", { clientId: id, firstName: "Anil" })).rejects.toThrow(
    "This client doesn't exist any more.",
  );
});

test("what the compiler refuses does no harm either when it comes in past it", () => {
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
  // @ts-expect-error Whoever writes this means to empty it, which null does.
  expect(firm.edit("clientContacts", contact.id, { lastName: undefined }).lastName).toBe("Pillai");
});

test("each change of a record raises its version, and none goes over what somebody else has saved", () => {
  const records = firm as unknown as {
    add: (table: "entries", fields: object) => SecretarialRecord;
    edit: (table: "entries", id: string, changes: Partial<SecretarialRecord>) => SecretarialRecord;
    need: (table: "entries", id: string) => SecretarialRecord;
  };
  const { id: companyId } = add();
  const { id, version } = records.add("entries", { companyId, register: "charges", data: { holder: "A" } });
  expect(version).toBe(1);
  expect(records.edit("entries", id, { version, data: { holder: "B" } }).version).toBe(2);
  expect(() => records.edit("entries", id, { version, data: { holder: "C" } })).toThrow(
    "This entry was changed by someone else. Check it and save again.",
  );
  expect(records.edit("entries", id, { version: 2, data: { holder: "B" } }).version).toBe(2);
  // The server itself changes the record as well.
  firm.remove("clients", companyId);
  expect(records.need("entries", id)).toMatchObject({ version: 3, data: { holder: "B" } });
});

test("a removal is done in one go, however much lies under the record", () => {
  const { id: clientId } = add();
  for (const firstName of ["Meera", "Anil"]) {
    firm.add("clientContacts", { clientId, firstName, isPrimary: false, hasPortalAccess: false });
  }
  const parts = vi.spyOn(server.desk.store, "together");
  firm.together(() => firm.remove("clients", clientId));
  expect(parts).toHaveBeenCalledTimes(1);
});

test("however long the pages are that somebody asks for, the server remembers one search", () => {
  const sql = vi.spyOn(server.desk.store, "sql");
  for (const limit of [1, 2, 3]) firm.page("clients", { limit });
  expect(new Set(sql.mock.calls.map(([text]) => text)).size).toBe(1);
});

test("few records are looked up, and not looked for among all", () => {
  const { store } = server.desk;
  const sql = vi.spyOn(store, "sql");
  const planned = (look: () => unknown) => {
    look();
    const plan = store.sql(`EXPLAIN QUERY PLAN ${sql.mock.lastCall![0]}`).all() as { detail: string }[];
    return plan.map(({ detail }) => detail).join("\n");
  };
  // Of all who take it, a client's own service.
  const service = planned(() =>
    firm.find("clientServiceEnrollments", { clientId: "one", serviceId: "another" }),
  );
  for (const field of ["$clientId=?", "$serviceId=?"]) expect(service).toContain(field);
  // Of all invoices, those of the clients whom somebody sees, and those of a group's clients.
  const own = () => new Set([user.id]);
  const somebody = firm.within({ sees: own, covers: own, addsTo: own });
  expect(planned(() => somebody.list("invoices"))).not.toContain("by order");
  expect(planned(() => firm.list("invoices", { clientId: new Set(["one"]) }))).not.toContain("by order");
});
