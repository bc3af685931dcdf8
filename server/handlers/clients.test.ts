import { type ApiCall, startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import type { Input } from "@/contract/registry";

const server = await startTestServer();

let firmCount = 0;
const openFirm = () => server.openFirm("Rao & Co.", `asha${++firmCount}@rao.example`);
const clientInput = (businessName: string, fields: Partial<Input<"clients.create">> = {}) => ({
  businessName,
  legalName: businessName,
  businessEntity: "Trust",
  ...fields,
});
const listNames = async (call: ApiCall, q?: string) =>
  (await call("clients.list", { q })).items.map(({ businessName }) => businessName);

test("a client without a code gets the next number, and codes are unique", async () => {
  const { call } = await openFirm();
  const createAndGetCode = async (clientCode?: string) =>
    (await call("clients.create", clientInput("Asha Trust", { clientCode }))).clientCode;
  expect(await createAndGetCode()).toBe("CL-0001");
  expect(await createAndGetCode(" cl-0099 ")).toBe("cl-0099");
  expect(await createAndGetCode(" ")).toBe("CL-0100");
  expect(await createAndGetCode("CL-9999")).toBe("CL-9999");
  expect(await createAndGetCode()).toBe("CL-10000");
  expect(await createAndGetCode()).toBe("CL-10001");
  await expect(createAndGetCode("Cl-0099")).rejects.toThrow(
    "conflict: Another client already has the Client ID cl-0099.",
  );

  const last = (await call("clients.list", { q: "CL-10001" })).items[0];
  await expect(call("clients.update", { id: last.id, clientCode: "cl-0001" })).rejects.toThrow("conflict");
  await call("clients.delete", { id: last.id });
  expect(await createAndGetCode()).toBe("CL-10002");
});

test("an update changes only the fields that it contains, and clears empty ones", async () => {
  const { call, user } = await openFirm();
  const other = await openFirm();
  const { id, ...created } = await call(
    "clients.create",
    clientInput("Asha Trust", { email: "a@trust.example", mobile: "98200 12345", city: "Pune", gstin: "" }),
  );
  expect(created).toMatchObject({ status: "Active", currency: "Rupees" });
  expect(created).not.toHaveProperty("gstin");
  await call("clients.update", { id, mobile: "", email: null });
  const changed = await call("clients.update", { id, status: "Inactive", gstVerifiedAt: null });
  expect(await call("clients.get", { id })).toEqual(changed);
  expect(changed).toMatchObject({ city: "Pune", status: "Inactive", clientCode: "CL-0001" });
  expect(Object.keys(changed)).not.toEqual(expect.arrayContaining(["mobile"]));
  expect(Object.keys(changed)).not.toEqual(expect.arrayContaining(["email"]));

  for (const operation of ["clients.get", "clients.delete", "clients.getLedger"] as const) {
    await expect(other.call(operation, { id })).rejects.toThrow("not_found");
  }
  await expect(call("clients.update", { id, assignedTo: other.user.id })).rejects.toThrow("not_found");

  // A client whose `assignedTo` has left the firm can still be changed.
  const { user: lead } = await server.hire(user, "Employee", "Lena Lead");
  await call("clients.update", { id, assignedTo: lead.id });
  const firm = server.context.store.firm(user.tenantId!, { id: null, now: server.context.clock.now });
  firm.softDelete("staff", firm.get("staff", lead.id)!);
  expect(await call("clients.update", { id, status: "Active" })).toMatchObject({ status: "Active" });
});

test("pages are sorted by name, and no client is skipped or repeated when others are added or deleted", async () => {
  const { call } = await openFirm();
  const rows = ["delta", "Bravo", "alpha", "Bravo", "Charlie", "100% Silk"].map((name) => clientInput(name));
  await call("clients.import", { rows });
  const first = await call("clients.list", { limit: 3 });
  await call("clients.delete", { id: first.items[2].id });
  await call("clients.create", clientInput("Aaron"));
  const second = await call("clients.list", { limit: 3, cursor: first.cursor });
  const readNames = [...first.items, ...second.items].map(({ businessName }) => businessName);
  expect(readNames).toEqual(["100% Silk", "alpha", "Bravo", "Bravo", "Charlie", "delta"]);
  expect(second).toMatchObject({ hasMore: false, cursor: null });
  await expect(call("clients.list", { cursor: "nonsense" })).rejects.toThrow("validation_failed");
});

test("the search finds clients whose name, code, GSTIN, PAN, e-mail or mobile contain every word", async () => {
  const { call } = await openFirm();
  const details = { gstin: "27AABFB7719C1ZQ", pan: "AABFB7719C", mobile: "9820012345", city: "Pune" };
  await call("clients.create", clientInput("Bhandari & Mehta", { ...details, email: "office@bm.example" }));
  await call("clients.create", clientInput("100% Silk", { legalName: "Indravati Handlooms" }));
  for (const q of ["mehta bhandari", "cl-0001", "27aabfb", "FB7719C", "office@", "82001", "& M"]) {
    expect(await listNames(call, q), q).toEqual(["Bhandari & Mehta"]);
  }
  for (const q of ["0%", "indravati", " silk "]) expect(await listNames(call, q), q).toEqual(["100% Silk"]);
  for (const q of ["Pune", "null", "_", "mehta silk"]) expect(await listNames(call, q), q).toEqual([]);
});

test("an import adds all valid rows, and returns an error for each other row", async () => {
  const { call } = await openFirm();
  const rows = Array.from({ length: 2000 }, (_, index) =>
    clientInput(`Client ${index}`, { clientCode: `A-${index}` }),
  );
  rows[7].clientCode = "a-3";
  rows[1999].clientCode = "";
  const started = performance.now();
  expect(await call("clients.import", { rows })).toEqual({
    created: 1999,
    failed: [{ row: 8, error: "Another client already has the Client ID A-3." }],
  });
  expect(performance.now() - started).toBeLessThan(5000);
  expect(await listNames(call, "CL-0001")).toEqual(["Client 1999"]);
});

test("with restricted access, users see and change only the clients assigned to them or their team", async () => {
  const { call, user } = await openFirm();
  const { user: lead, call: asLead } = await server.hire(user, "Employee", "Lena Lead");
  const { user: junior, call: asJunior } = await server.hire(user, "Employee", "Jai Junior", lead.id);
  const leadClient = await call("clients.create", clientInput("Hers", { assignedTo: lead.id }));
  const juniorClient = await call("clients.create", clientInput("His", { assignedTo: junior.id }));
  expect(await listNames(asLead)).toEqual(["Hers", "His"]);
  await expect(asLead("clients.create", clientInput("New"))).rejects.toThrow("forbidden");

  const accessControls = { clientAccessRestriction: "assigned" };
  await call("settings.set", { key: "access_controls", scope: "tenant", value: accessControls });
  expect(await listNames(call)).toEqual(["Hers", "His"]);
  expect(await listNames(asLead)).toEqual(["Hers"]);
  expect(await listNames(asJunior)).toEqual(["His"]);
  await expect(asLead("clients.get", { id: juniorClient.id })).rejects.toThrow("not_found");

  const employee = (await call("roles.list", {})).find(({ name }) => name === "Employee")!;
  const grantRights = (createScope: "team" | "all") => {
    const scopes = { view: "team", edit: "team", create: createScope } as const;
    const grants = Object.entries(scopes).map(([action, scope]) => ({ module: "clients", action, scope }));
    return call("roles.update", { id: employee.id, grants });
  };
  await grantRights("team");
  expect(await listNames(asLead)).toEqual(["Hers", "His"]);
  await asLead("clients.update", { id: juniorClient.id, city: "Pune" });
  await asJunior("clients.create", clientInput("His next"));
  await grantRights("all");
  await asJunior("clients.create", clientInput("His third"));
  expect(await listNames(asJunior)).toEqual(["His", "His next", "His third"]);
  const [{ id }] = (await call("clientAssignees.list", { clientId: leadClient.id })).items;
  await call("clientAssignees.remove", { id });
  expect(await listNames(asLead)).toEqual(["His", "His next", "His third"]);
  await call("settings.set", { key: "access_controls", scope: "tenant", value: {} });
  await expect(asJunior("clients.update", { id: leadClient.id, city: "Pune" })).rejects.toThrow("forbidden");
});
