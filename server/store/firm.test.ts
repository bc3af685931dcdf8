import { startTestServer } from "@server/testing";
import { expect, test, vi } from "vitest";
import { type SecretarialRecord, secretarialRecordSchema } from "@/contract/secretarialRecords";
import { Refusal } from "./refusal";
import { type TableName, tableNames, tables } from "./tables";
import { table } from "./tables/table";

/** A table with versions. */
const entries = table(secretarialRecordSchema, {
  version: true,
  references: { companyId: "clients" },
  clearedReferences: ["companyId"],
  noun: "entry",
  indexes: ["companyId"],
  order: "createdAt",
  resource: null,
});
Object.assign(tables, { entries });
tableNames.push("entries" as TableName);

const server = await startTestServer();
const { user, call } = await server.openFirm("Rao & Co.", "asha@rao.example");
const firm = server.context.store.firm(user.tenantId!, { id: user.id, now: server.context.clock.now });
const client = { businessName: "Silk House", legalName: "Silk House", businessEntity: "Trust" };
const add = (fields = {}) =>
  firm.add("clients", {
    ...client,
    clientCode: firm.nextCode("clients", "clientCode", "CL-"),
    currency: "Rupees",
    status: "Active",
    ...fields,
  });

test("a refused nested transaction undoes only its own changes, and its client code is used again", () => {
  firm.runInTransaction(() => {
    expect(add().clientCode).toBe("CL-0001");
    const refused = () =>
      firm.runInTransaction(() => {
        expect(add({ businessName: "Never" }).clientCode).toBe("CL-0002");
        throw new Refusal("conflict", "No.");
      });
    expect(refused).toThrow("No.");
    expect([...firm.namesById("clients").values()]).toEqual(["Silk House"]);
    expect(add().clientCode).toBe("CL-0002");
  });
  expect(firm.list("clients")).toHaveLength(2);
});

test("a typed code with a large number doesn't use up the numbers for new codes", () => {
  add({ clientCode: "CL-999999999" });
  expect(add().clientCode).toBe("CL-0003");
  add({ clientCode: "CL-9999999" });
  expect([add(), add()].map(({ clientCode }) => clientCode)).toEqual(["CL-10000000", "CL-10000001"]);
});

test("each change is logged, but not an edit that changes nothing", async () => {
  const { id } = add({ city: "Pune" });
  const summaries = async () =>
    (await firm.readLog({ limit: 9 })).items.map(({ action, summary }) => `${action}: ${summary}`);
  const before = await summaries();
  const { updatedAt } = firm.edit("clients", id, { city: "Pune", email: null, gstin: "" });
  expect(firm.getOrThrow("clients", id).updatedAt).toBe(updatedAt);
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

test("values that the compiler refuses do no harm if they get in anyway", () => {
  const { id: clientId } = add();
  const input = {
    clientId,
    firstName: "Meera",
    isPrimary: true,
    hasPortalAccess: false,
    password: "monsoon",
  };
  // @ts-expect-error The password would be sent to all users who see the contact.
  const contact = firm.add("clientContacts", input);
  expect(contact).not.toHaveProperty("password");
  // @ts-expect-error
  expect(firm.edit("clientContacts", contact.id, { ...input, lastName: "Pillai" })).toEqual({
    ...contact,
    lastName: "Pillai",
    updatedAt: expect.any(String),
  });
  // @ts-expect-error Only null clears a field.
  expect(firm.edit("clientContacts", contact.id, { lastName: undefined }).lastName).toBe("Pillai");
});

test("each change raises a record's version, and changes to an outdated version are refused", () => {
  const records = firm as unknown as {
    add: (table: "entries", fields: object) => SecretarialRecord;
    edit: (table: "entries", id: string, changes: Partial<SecretarialRecord>) => SecretarialRecord;
    getOrThrow: (table: "entries", id: string) => SecretarialRecord;
  };
  const { id: companyId } = add();
  const { id, version } = records.add("entries", { companyId, register: "charges", data: { holder: "A" } });
  expect(version).toBe(1);
  expect(records.edit("entries", id, { version, data: { holder: "B" } }).version).toBe(2);
  expect(() => records.edit("entries", id, { version, data: { holder: "C" } })).toThrow(
    "A colleague has changed this entry since you opened it. Check the changes before you save.",
  );
  expect(records.edit("entries", id, { version: 2, data: { holder: "B" } }).version).toBe(2);
  // The deleted client's id is cleared in the record, which raises its version too.
  firm.remove("clients", companyId);
  expect(records.getOrThrow("entries", id)).toMatchObject({ version: 3, data: { holder: "B" } });
});

test("a record is deleted with all its children in a single transaction", () => {
  const { id: clientId } = add();
  for (const firstName of ["Meera", "Anil"]) {
    firm.add("clientContacts", { clientId, firstName, isPrimary: false, hasPortalAccess: false });
  }
  const transactions = vi.spyOn(server.context.store, "runInTransaction");
  firm.runInTransaction(() => firm.remove("clients", clientId));
  expect(transactions).toHaveBeenCalledTimes(1);
});

test("pages of different lengths use the same prepared statement", () => {
  const sql = vi.spyOn(server.context.store, "prepare");
  for (const limit of [1, 2, 3]) firm.page("clients", { limit });
  expect(new Set(sql.mock.calls.map(([text]) => text)).size).toBe(1);
});

test("a few records are found through an index, without reading all others", () => {
  const { store } = server.context;
  const sql = vi.spyOn(store, "prepare");
  const explainQuery = (runQuery: () => unknown) => {
    runQuery();
    const plan = store.prepare(`EXPLAIN QUERY PLAN ${sql.mock.lastCall![0]}`).all() as { detail: string }[];
    return plan.map(({ detail }) => detail).join("\n");
  };
  // One client's enrollment in one service.
  const service = explainQuery(() =>
    firm.find("clientServiceEnrollments", { clientId: "one", serviceId: "another" }),
  );
  for (const field of ["$clientId=?", "$serviceId=?"]) expect(service).toContain(field);
  // The invoices of clients whom a user may see, and those of a group's clients.
  const own = () => new Set([user.id]);
  const limitedFirm = firm.withAccess({ readFilter: own, editFilter: own, addFilter: own });
  expect(explainQuery(() => limitedFirm.list("invoices"))).not.toContain("by order");
  expect(explainQuery(() => firm.list("invoices", { clientId: new Set(["one"]) }))).not.toContain("by order");
});
