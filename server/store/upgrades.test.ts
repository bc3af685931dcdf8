import { cpSync, mkdtempSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { DatabaseSync } from "@photostructure/sqlite";
import { nextDocumentNumber } from "@server/business/documentNumbers";
import { OWNER } from "@server/demo/staff";
import { handlers } from "@server/handlers";
import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import { objectFields, type Schema } from "@/contract/fields";
import { operationRegistry } from "@/contract/registry";
import type { RpcResult } from "@/contract/rpc";
import { settingSchemas } from "@/contract/settings";
import { type TableName, tableNames, tableOf } from "./tables";

/**
 * The folder `firstFirm` contains the data of a firm from the first version, with some records in each table. Never
 * update it: it shows which fields are missing in the records of existing firms.
 */
const dataFolder = mkdtempSync(join(tmpdir(), "kavlo-first-"));
cpSync(join(import.meta.dirname, "firstFirm"), dataFolder, { recursive: true });
const before = new DatabaseSync(join(dataFolder, "kavlo.db"));
before.exec(
  `UPDATE roles SET data = json_set(data, '$.grants', json_array()) WHERE data ->> 'name' = 'Manager'`,
);
// Two clients were assigned to the same member, who was later removed from the second one.
const [{ id: memberId, firm: firmId }] = before.prepare("SELECT id, firm FROM staff LIMIT 1").all();
const clientIds = before
  .prepare("SELECT id FROM clients ORDER BY id LIMIT 2")
  .all()
  .map(({ id }) => `${id}`);
for (const id of clientIds) {
  before
    .prepare("UPDATE clients SET data = json_set(data, '$.assignedTo', ?) WHERE id = ?")
    .run(memberId, id);
}
const assignment = JSON.stringify({ id: "gone", clientId: clientIds[1], userId: memberId, role: "Assignee" });
before.prepare("INSERT INTO clientAssignees VALUES ('gone', ?, 1, ?)").run(firmId, assignment);
// In the first version, the audit log had no columns for the record that an entry is about.
before.exec(`
  DROP INDEX "audit by what it is about";
  ALTER TABLE audit DROP COLUMN aboutTable;
  ALTER TABLE audit DROP COLUMN aboutId;
  PRAGMA user_version = 0;`);
before.close();
const server = await startTestServer({ dataFolder });
const { store, clock } = server.context;
const { user, accessToken } = await server.signIn(OWNER.email);
const contact = await server.openPortal("vikram.desai@family.example");
const firm = store.firm(user.tenantId!, { id: user.id, now: clock.now });

const listIds = (table: TableName) => firm.list(table as "clients").map(({ id }) => id);
const isShown = (table: TableName) => Object.keys(tableOf(table).fields).length > 0;
// Only tables whose records are shown, because some others use the ids of these records.
const shownTables = tableNames.filter(isShown);
const tableOfId = new Map(shownTables.flatMap((table) => listIds(table).map((id) => [id, table] as const)));
const tableOfField = new Map<string, string>([
  ["conversationId", "conversations"],
  ...tableNames.flatMap((table) =>
    Object.entries({ ...tableOf(table).references, ...tableOf(table).parents }),
  ),
]);

/** Values for the filters of lists, except for ids. */
const FILTER_VALUES: Record<string, string> = {
  from: "2026-07-01",
  to: "2027-06-30",
  date: "2027-01-05",
  month: "2027-01",
  fy: "2026",
};
/** The queries of all requests for an operation: one for each record that it can be called with. */
function buildQueries(family: string, input: Schema): URLSearchParams[] {
  const fields = Object.entries(objectFields(input));
  const parameters = fields.flatMap(([field]): [string, string][] =>
    FILTER_VALUES[field] ? [[field, FILTER_VALUES[field]]] : [],
  );
  const isOptional = (schema: Schema) => schema.safeParse(undefined).success;
  const [idField] = fields.filter(
    ([field, schema]) => !FILTER_VALUES[field] && (field === "id" || !isOptional(schema)),
  );
  if (!idField) return [new URLSearchParams(parameters)];
  const [field, schema] = idField;
  // If the `id` is optional, it is that of a staff member whose records are listed.
  const table = field !== "id" ? tableOfField.get(field) : isOptional(schema) ? "staff" : family;
  const ids = tableNames.filter((name) => name === table).flatMap(listIds);
  return ids.map((id) => new URLSearchParams([...parameters, [field, id]]));
}

type Path = readonly PropertyKey[];
/** The paths of all fields that the answer contains but the contract doesn't, because they were renamed or removed. */
function findUndeclaredFields(answer: unknown, declared: unknown, path: Path = []): Path[] {
  if (declared === undefined) return [path];
  if (typeof answer !== "object" || answer === null) return [];
  return Object.entries(answer).flatMap(([key, value]) =>
    findUndeclaredFields(value, (declared as Record<string, unknown>)[key], [...path, key]),
  );
}
/** Returns "clients.riskLevel" for a client's field, wherever the client is in the answer. */
function describeField(answer: unknown, path: Path): string {
  let value = answer as Record<PropertyKey, unknown> | undefined;
  const tableHere = () => tableOfId.get(String(value?.id));
  let name = tableHere() ?? "";
  for (const key of path) {
    value = value?.[key] as typeof value;
    name = tableHere() ?? `${name}.${String(key)}`;
  }
  return name;
}
function findProblems(answer: unknown, schema: Schema): string[] {
  const { data, error } = schema.safeParse(answer);
  if (error) return error.issues.map(({ path, message }) => `${describeField(answer, path)}: ${message}`);
  return findUndeclaredFields(answer, data).map(
    (path) => `${describeField(answer, path)}: The contract has no such field.`,
  );
}

test("records from the first version match the current contract", async () => {
  const problems = new Set<string>();
  const seen = new Set<string | undefined>();
  for (const { id, method, path, input, output } of operationRegistry.values()) {
    if (method !== "GET" || "base64Data" in objectFields(output)) continue;
    const token = handlers[id].right === "portal" ? contact.accessToken : accessToken;
    const family = id.replace(/\.\w+$/, "").replace(/\.(\w)/, (_, letter: string) => letter.toUpperCase());
    for (const query of buildQueries(family, input)) {
      const headers = { authorization: `Bearer ${token}` };
      const response = await fetch(`${server.address}${path}?${query}`, { headers });
      const result = (await response.json()) as RpcResult;
      if (response.status === 500) problems.add(`${id} fails: what it reads lacks something.`);
      if (!result.ok) continue;
      for (const problem of findProblems(result.data, output)) problems.add(`${problem} (${id})`);
      for (const [id] of JSON.stringify(result.data).matchAll(/[0-9a-f]{8}-[0-9a-f-]{27}/g)) {
        seen.add(tableOfId.get(id));
      }
    }
  }
  expect([...problems]).toEqual([]);
  const unseen = shownTables.filter((table) => listIds(table).length > 0 && !seen.has(table));
  // Answers contain the ids of their services instead.
  expect(unseen).toEqual(["clientServiceEnrollments"]);
});

test("document numbers continue after those of the first version", () => {
  const numbers = firm
    .list("billingOrgs")
    .map(({ id: billingOrgId }) =>
      (["invoice", "proforma", "receipt"] as const).map((kind) =>
        nextDocumentNumber(firm, { billingOrgId, kind, day: "2027-01-05" }),
      ),
    );
  expect(numbers).toEqual([
    ["IQA-26-27-0002", "PI-26-27-0002", "RCP-26-27-0001"],
    ["INV-26-27-0191", "PI-26-27-0001", "RCP-26-27-0001"],
  ]);
});

test("rights that a firm removed in the first version aren't granted again", () => {
  const modules = new Set(firm.find("roles", { name: "Manager" })!.grants.map(({ module }) => module));
  expect(modules).not.toContain("invoices");
});

test("members keep the clients assigned to them in the first version, except those they were removed from", () => {
  const userId = `${memberId}`;
  expect(firm.list("clients", { assignedTo: userId }).map(({ id }) => id)).toEqual([clientIds[0]]);
  expect(firm.list("clientAssignees", { userId }).map(({ clientId }) => clientId)).toEqual([clientIds[0]]);
});

test("settings from the first version are still valid", () => {
  const problems = firm.list("settings").flatMap(({ key, value }) => {
    const issues = settingSchemas.get(key)?.safeParse(value).error?.issues ?? [];
    return issues.map(({ path, message }) => `settings ${[key, ...path].join(".")}: ${message}`);
  });
  expect(problems).toEqual([]);
});
