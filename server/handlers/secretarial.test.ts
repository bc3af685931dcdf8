import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import type { Input, Output } from "@/contract/registry";

const server = await startTestServer();
const { user, call, client } = await server.openFirm("Rao & Co.", "asha@rao.example");
const CIN = "U15490MH2019PTC123456";

let companies = 0;
const createCompany = (fields: Partial<Input<"secretarial.companies.create">> = {}) =>
  call("secretarial.companies.create", {
    name: `Company ${++companies}`,
    kind: "Private Limited",
    ...fields,
  });
const addCharge = (companyId: string, holder: string) =>
  call("secretarial.records.create", { companyId, register: "charges", data: { holder } });
const listChargeHolders = async (companyId: string) =>
  (await call("secretarial.records.list", { companyId })).items.map(({ data }) => data.holder);

test("entries are sorted in the order in which they were added, even within one import", async () => {
  const records = Array.from({ length: 30 }, (_, holder) => ({
    register: "charges" as const,
    data: { holder },
  }));
  const { company: imported, imported: importedCount } = await call("secretarial.companies.import", {
    company: { name: "Silk House", kind: "Private Limited" },
    records,
  });
  expect(importedCount).toBe(30);
  await addCharge(imported.id, "Deccan Union Bank");
  const [first] = (await call("secretarial.records.list", { companyId: imported.id })).items;
  await call("secretarial.records.update", { id: first.id, version: 1, data: { holder: "changed" } });
  expect(await listChargeHolders(imported.id)).toEqual([
    "changed",
    ...records.slice(1).map(({ data }) => data.holder),
    "Deccan Union Bank",
  ]);
});

test("refuses an update of an older version, and linking a client creates a new version", async () => {
  const { id, version } = await createCompany({ data: { small: "Yes", letterheads: [] } });
  const { id: clientId } = await client("Asha Traders");
  expect(version).toBe(1);
  expect(await call("secretarial.companies.linkClient", { id, clientId })).toMatchObject({
    version: 2,
    clientName: "Asha Traders",
  });
  const { id: other } = await client("Silk House");
  const relink = { id, clientId: other, madeOf: { clientId: null } };
  await expect(call("secretarial.companies.linkClient", relink)).rejects.toThrow(
    "A colleague has changed this",
  );
  const updateCompany = (from: number) =>
    call("secretarial.companies.update", { id, version: from, data: { email: "a@b.example" } });
  await expect(updateCompany(1)).rejects.toMatchObject({
    status: 409,
    error: {
      message: "A colleague has changed this company since you opened it. Check the changes before you save.",
    },
  });
  expect(await updateCompany(2)).toMatchObject({ version: 3, data: { email: "a@b.example" } });

  const charge = await addCharge(id, "A");
  const base64Data = Buffer.from("deed").toString("base64");
  const file = { fileName: "Deed.pdf", mimeType: "application/pdf", base64Data };
  await call("secretarial.documents.upload", { recordId: charge.id, slot: "instrument", ...file });
  await call("secretarial.records.update", { id: charge.id, version: 1, data: { holder: "B" } });
  await expect(
    call("secretarial.records.update", { id: charge.id, version: 1, data: { holder: "C" } }),
  ).rejects.toThrow(
    "A colleague has changed this entry since you opened it. Check the changes before you save.",
  );
});

test("a renamed share class is also renamed in the company's other registers", async () => {
  const { id: companyId } = await createCompany();
  const addEntry = (
    register: Input<"secretarial.records.create">["register"],
    data: Record<string, string>,
  ) => call("secretarial.records.create", { companyId, register, data });
  const { id, version } = await addEntry("classes", { name: "Class A" });
  await addEntry("allot", { secClass: "class a ", allottee: "Class A" });
  await addEntry("transfer", { secClass: "Class B" });
  await addEntry("demat", { secType: "Class A" });
  await addEntry("moa", { ac1Class: "Class B", ac2Class: "Class A" });
  await call("secretarial.records.update", { id, version, data: { name: "Ordinary" } });
  const { items } = await call("secretarial.records.list", { companyId });
  expect(items.map(({ data, version }) => [data, version])).toEqual([
    [{ name: "Ordinary" }, 2],
    [{ secClass: "Ordinary", allottee: "Class A" }, 2],
    [{ secClass: "Class B" }, 1],
    [{ secType: "Ordinary" }, 2],
    [{ ac1Class: "Class B", ac2Class: "Ordinary" }, 2],
  ]);
  // If two classes have the same name, renaming one doesn't change the other registers.
  const other = await addEntry("classes", { name: "Class B" });
  const rename = (name: string) =>
    call("secretarial.records.update", { id: other.id, version: 1, data: { name } });
  await expect(rename("ordinary")).rejects.toThrow('A class named "ordinary" already exists.');
  await addEntry("classes", { name: "Class B" });
  await rename("Class C");
  const [, , transfer] = (await call("secretarial.records.list", { companyId })).items;
  expect(transfer.data).toEqual({ secClass: "Class B" });
});

test("two companies can't have the same CIN, and a refused import adds nothing", async () => {
  const { id } = await createCompany({ cin: ` ${CIN.toLowerCase()} ` });
  const taken = `Another company already has the CIN ${CIN}.`;
  await expect(createCompany({ cin: CIN })).rejects.toThrow(taken);
  const other = await createCompany();
  await expect(call("secretarial.companies.update", { id: other.id, version: 1, cin: CIN })).rejects.toThrow(
    taken,
  );
  const importInput: Input<"secretarial.companies.import"> = {
    company: { name: "Once more", kind: "Public Limited", cin: CIN },
    records: [{ register: "aoa", data: {} }],
  };
  await expect(call("secretarial.companies.import", importInput)).rejects.toThrow(taken);
  await call("secretarial.companies.delete", { id });
  await expect(call("secretarial.records.list", { companyId: id })).rejects.toThrow("doesn't exist any more");
  await call("secretarial.companies.import", importInput);
  const { items } = await call("secretarial.companies.list", { search: "u15490mh" });
  expect(items.map(({ name }) => name)).toEqual(["Once more"]);
});

test("a company can have letterheads of several megabytes", async () => {
  const { id } = await createCompany();
  const data = { letterheads: ["x".repeat(9 * 1024 * 1024)] };
  expect(await call("secretarial.companies.update", { id, version: 1, data })).toMatchObject({ version: 2 });
});

test("a company stays if its client is deleted, and its audit log is visible only with the right to see registers", async () => {
  const { id: clientId } = await client("Godavari Seeds");
  const { id, name } = await createCompany({ clientId });
  const { id: entryId } = await addCharge(id, "A");
  await call("secretarial.records.delete", { id: entryId });
  await call("clients.delete", { id: clientId });
  expect(await listChargeHolders(id)).toEqual([]);

  const summaries = ({ items }: Output<"auditLog.listActivity">) => items.map(({ summary }) => summary);
  const addedEntrySummary = `added an entry to Charges of ${name}`;
  const listActivity = (callAs: typeof call) => callAs("auditLog.listActivity", { q: name });
  expect(summaries(await listActivity(call))).toEqual([
    `deleted an entry from Charges of ${name}`,
    addedEntrySummary,
    `added the company ${name}`,
  ]);
  // The rights to see clients and settings aren't enough.
  const grants = (["clients", "settings"] as const).map((module) => ({
    module,
    action: "view" as const,
    scope: "all" as const,
  }));
  await call("roles.create", { name: "Front desk", grants });
  const colleague = await server.hire(user, "Front desk", "Zoya Khan");
  expect(summaries(await listActivity(colleague.call))).toEqual([]);
});
