import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import type { Input, Output } from "@/contract/registry";

const server = await startTestServer();
const { user, call, client } = await server.openFirm("Rao & Co.", "asha@rao.example");
const CIN = "U15490MH2019PTC123456";

let companies = 0;
const company = (fields: Partial<Input<"secretarial.companies.create">> = {}) =>
  call("secretarial.companies.create", {
    name: `Company ${++companies}`,
    kind: "Private Limited",
    ...fields,
  });
const charge = (companyId: string, holder: string) =>
  call("secretarial.records.create", { companyId, register: "charges", data: { holder } });
const holdersOf = async (companyId: string) =>
  (await call("secretarial.records.list", { companyId })).items.map(({ data }) => data.holder);

test("entries stay in the order in which they came, also those of one import", async () => {
  const records = Array.from({ length: 30 }, (_, holder) => ({
    register: "charges" as const,
    data: { holder },
  }));
  const { company: imported, imported: count } = await call("secretarial.companies.import", {
    company: { name: "Silk House", kind: "Private Limited" },
    records,
  });
  expect(count).toBe(30);
  await charge(imported.id, "Deccan Union Bank");
  const [first] = (await call("secretarial.records.list", { companyId: imported.id })).items;
  await call("secretarial.records.update", { id: first.id, version: 1, data: { holder: "changed" } });
  expect(await holdersOf(imported.id)).toEqual([
    "changed",
    ...records.slice(1).map(({ data }) => data.holder),
    "Deccan Union Bank",
  ]);
});

test("nobody saves over what he hasn't seen, and linking a client counts as a change", async () => {
  const { id, version } = await company({ data: { small: "Yes", letterheads: [] } });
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
  const change = (from: number) =>
    call("secretarial.companies.update", { id, version: from, data: { email: "a@b.example" } });
  await expect(change(1)).rejects.toMatchObject({
    status: 409,
    error: { message: "This company was changed by someone else. Check it and save again." },
  });
  expect(await change(2)).toMatchObject({ version: 3, data: { email: "a@b.example" } });

  const entry = await charge(id, "A");
  const base64Data = Buffer.from("deed").toString("base64");
  const file = { fileName: "Deed.pdf", mimeType: "application/pdf", base64Data };
  await call("secretarial.documents.upload", { recordId: entry.id, slot: "instrument", ...file });
  await call("secretarial.records.update", { id: entry.id, version: 1, data: { holder: "B" } });
  await expect(
    call("secretarial.records.update", { id: entry.id, version: 1, data: { holder: "C" } }),
  ).rejects.toThrow("This entry was changed by someone else. Check it and save again.");
});

test("a renamed class takes its new name along into the company's other registers", async () => {
  const { id: companyId } = await company();
  const enter = (register: Input<"secretarial.records.create">["register"], data: Record<string, string>) =>
    call("secretarial.records.create", { companyId, register, data });
  const { id, version } = await enter("classes", { name: "Class A" });
  await enter("allot", { secClass: "class a ", allottee: "Class A" });
  await enter("transfer", { secClass: "Class B" });
  await enter("demat", { secType: "Class A" });
  await enter("moa", { ac1Class: "Class B", ac2Class: "Class A" });
  await call("secretarial.records.update", { id, version, data: { name: "Ordinary" } });
  const { items } = await call("secretarial.records.list", { companyId });
  expect(items.map(({ data, version }) => [data, version])).toEqual([
    [{ name: "Ordinary" }, 2],
    [{ secClass: "Ordinary", allottee: "Class A" }, 2],
    [{ secClass: "Class B" }, 1],
    [{ secType: "Ordinary" }, 2],
    [{ ac1Class: "Class B", ac2Class: "Ordinary" }, 2],
  ]);
  // Two people name two classes alike at once.
  const other = await enter("classes", { name: "Class B" });
  const rename = (name: string) =>
    call("secretarial.records.update", { id: other.id, version: 1, data: { name } });
  await expect(rename("ordinary")).rejects.toThrow('A class named "ordinary" already exists.');
  await enter("classes", { name: "Class B" });
  await rename("Class C");
  const [, , transfer] = (await call("secretarial.records.list", { companyId })).items;
  expect(transfer.data).toEqual({ secClass: "Class B" });
});

test("a CIN belongs to one company, and an import that is refused leaves nothing", async () => {
  const { id } = await company({ cin: ` ${CIN.toLowerCase()} ` });
  const taken = `Another company already has the CIN ${CIN}.`;
  await expect(company({ cin: CIN })).rejects.toThrow(taken);
  const other = await company();
  await expect(call("secretarial.companies.update", { id: other.id, version: 1, cin: CIN })).rejects.toThrow(
    taken,
  );
  const backup: Input<"secretarial.companies.import"> = {
    company: { name: "Once more", kind: "Public Limited", cin: CIN },
    records: [{ register: "aoa", data: {} }],
  };
  await expect(call("secretarial.companies.import", backup)).rejects.toThrow(taken);
  await call("secretarial.companies.delete", { id });
  await expect(call("secretarial.records.list", { companyId: id })).rejects.toThrow("doesn't exist any more");
  await call("secretarial.companies.import", backup);
  const { items } = await call("secretarial.companies.list", { search: "u15490mh" });
  expect(items.map(({ name }) => name)).toEqual(["Once more"]);
});

test("letterheads make a company as large as files do", async () => {
  const { id } = await company();
  const data = { letterheads: ["x".repeat(9 * 1024 * 1024)] };
  expect(await call("secretarial.companies.update", { id, version: 1, data })).toMatchObject({ version: 2 });
});

test("a company outlives its client, and its log is for those who may see registers", async () => {
  const { id: clientId } = await client("Godavari Seeds");
  const { id, name } = await company({ clientId });
  const { id: entryId } = await charge(id, "A");
  await call("secretarial.records.delete", { id: entryId });
  await call("clients.delete", { id: clientId });
  expect(await holdersOf(id)).toEqual([]);

  const summaries = ({ items }: Output<"auditLog.listActivity">) => items.map(({ summary }) => summary);
  const told = `added an entry to Charges of ${name}`;
  const read = (as: typeof call) => as("auditLog.listActivity", { q: name });
  expect(summaries(await read(call))).toEqual([
    `deleted an entry from Charges of ${name}`,
    told,
    `added the company ${name}`,
  ]);
  // Neither the right to see clients nor that to see the settings opens it.
  const grants = (["clients", "settings"] as const).map((module) => ({
    module,
    action: "view" as const,
    scope: "all" as const,
  }));
  await call("roles.create", { name: "Front desk", grants });
  const colleague = await server.hire(user, "Front desk", "Zoya Khan");
  expect(summaries(await read(colleague.call))).toEqual([]);
});
