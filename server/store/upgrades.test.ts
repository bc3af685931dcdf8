import { cpSync, mkdtempSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { DatabaseSync } from "@photostructure/sqlite";
import { areas } from "@server/areas";
import { nextDocumentNumber } from "@server/business/documentNumbers";
import { OWNER } from "@server/demo/staff";
import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import { fieldsIn, type Shape } from "@/contract/fields";
import { operationRegistry } from "@/contract/registry";
import type { RpcResult } from "@/contract/rpc";
import { settingShapes } from "@/contract/settings";
import { type TableName, tableNames, tableOf } from "./tables";

/**
 * `firstFirm` is the data folder of a firm that has worked since the first version, with some records in each table. It
 * stays as it is: what its records lack, those of every firm lack.
 */
const dataFolder = mkdtempSync(join(tmpdir(), "kavlo-first-"));
cpSync(join(import.meta.dirname, "firstFirm"), dataFolder, { recursive: true });
const before = new DatabaseSync(join(dataFolder, "kavlo.db"));
before.exec(
  `UPDATE roles SET data = json_set(data, '$.grants', json_array()) WHERE data ->> 'name' = 'Manager'`,
);
// Two clients were given to one member when they came in. He was taken off the second.
const [{ id: memberId, firm: firmId }] = before.prepare("SELECT id, firm FROM staff LIMIT 1").all();
const given = before
  .prepare("SELECT id FROM clients ORDER BY id LIMIT 2")
  .all()
  .map(({ id }) => `${id}`);
for (const id of given) {
  before
    .prepare("UPDATE clients SET data = json_set(data, '$.assignedTo', ?) WHERE id = ?")
    .run(memberId, id);
}
const link = JSON.stringify({ id: "gone", clientId: given[1], userId: memberId, role: "Assignee" });
before.prepare("INSERT INTO clientAssignees VALUES ('gone', ?, 1, ?)").run(firmId, link);
// The log of the very first version didn't say what an entry is about.
before.exec(`
  DROP INDEX "audit by what it is about";
  ALTER TABLE audit DROP COLUMN aboutTable;
  ALTER TABLE audit DROP COLUMN aboutId;
  PRAGMA user_version = 0;`);
before.close();
const server = await startTestServer({ dataFolder });
const { store, clock } = server.desk;
const { user, accessToken } = await server.signIn(OWNER.email);
const contact = await server.openPortal("vikram.desai@family.example");
const firm = store.firm(user.tenantId!, { id: user.id, now: clock.now });

const idsIn = (table: TableName) => firm.list(table as "clients").map(({ id }) => id);
const isShown = (table: TableName) => Object.keys(tableOf(table).fields).length > 0;
// Of what isn't shown, some has the id of the record that it belongs to.
const shownTables = tableNames.filter(isShown);
const tableOfId = new Map(shownTables.flatMap((table) => idsIn(table).map((id) => [id, table] as const)));
const tableOfField = new Map<string, string>([
  ["conversationId", "conversations"],
  ...tableNames.flatMap((table) => Object.entries({ ...tableOf(table).refers, ...tableOf(table).of })),
]);

/** What lists are asked for besides the records that they lie under. */
const GIVEN: Record<string, string> = {
  from: "2026-07-01",
  to: "2027-06-30",
  date: "2027-01-05",
  month: "2027-01",
  fy: "2026",
};
/** The requests that together show all that an operation answers: one for each record that it can be asked for. */
function queriesFor(family: string, input: Shape): URLSearchParams[] {
  const fields = Object.entries(fieldsIn(input));
  const given = fields.flatMap(([field]): [string, string][] =>
    GIVEN[field] ? [[field, GIVEN[field]]] : [],
  );
  const isOptional = (shape: Shape) => shape.safeParse(undefined).success;
  const [named] = fields.filter(([field, shape]) => !GIVEN[field] && (field === "id" || !isOptional(shape)));
  if (!named) return [new URLSearchParams(given)];
  const [field, shape] = named;
  // A list takes the id of a person whose records are asked for.
  const table = field !== "id" ? tableOfField.get(field) : isOptional(shape) ? "staff" : family;
  const ids = tableNames.filter((name) => name === table).flatMap(idsIn);
  return ids.map((id) => new URLSearchParams([...given, [field, id]]));
}

type Path = readonly PropertyKey[];
/** What an answer holds and the contract doesn't have: a field that was renamed or taken out. */
function undeclaredIn(answer: unknown, declared: unknown, path: Path = []): Path[] {
  if (declared === undefined) return [path];
  if (typeof answer !== "object" || answer === null) return [];
  return Object.entries(answer).flatMap(([key, value]) =>
    undeclaredIn(value, (declared as Record<string, unknown>)[key], [...path, key]),
  );
}
/** "clients.riskLevel" for a field of a client, wherever in an answer he stands. */
function placeOf(answer: unknown, path: Path): string {
  let value = answer as Record<PropertyKey, unknown> | undefined;
  const tableHere = () => tableOfId.get(String(value?.id));
  let place = tableHere() ?? "";
  for (const key of path) {
    value = value?.[key] as typeof value;
    place = tableHere() ?? `${place}.${String(key)}`;
  }
  return place;
}
function faultsIn(answer: unknown, shape: Shape): string[] {
  const { data, error } = shape.safeParse(answer);
  if (error) return error.issues.map(({ path, message }) => `${placeOf(answer, path)}: ${message}`);
  return undeclaredIn(answer, data).map(
    (path) => `${placeOf(answer, path)}: The contract has no such field.`,
  );
}

test("records of the first version still are what the contract says", async () => {
  const faults = new Set<string>();
  const seen = new Set<string | undefined>();
  for (const { id, method, path, input, output } of operationRegistry.values()) {
    if (method !== "GET" || "base64Data" in fieldsIn(output)) continue;
    const token = areas[id].right === "portal" ? contact.accessToken : accessToken;
    const family = id.replace(/\.\w+$/, "").replace(/\.(\w)/, (_, letter: string) => letter.toUpperCase());
    for (const query of queriesFor(family, input)) {
      const headers = { authorization: `Bearer ${token}` };
      const response = await fetch(`${server.address}${path}?${query}`, { headers });
      const result = (await response.json()) as RpcResult;
      if (response.status === 500) faults.add(`${id} fails: what it reads lacks something.`);
      if (!result.ok) continue;
      for (const fault of faultsIn(result.data, output)) faults.add(`${fault} (${id})`);
      for (const [named] of JSON.stringify(result.data).matchAll(/[0-9a-f]{8}-[0-9a-f-]{27}/g)) {
        seen.add(tableOfId.get(named));
      }
    }
  }
  expect([...faults]).toEqual([]);
  const unseen = shownTables.filter((table) => idsIn(table).length > 0 && !seen.has(table));
  // They are answered by their services.
  expect(unseen).toEqual(["clientServiceEnrollments"]);
});

test("documents are numbered on from the last of the first version", () => {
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

test("a firm of the first version isn't given back the rights that it took away", () => {
  const modules = new Set(firm.find("roles", { name: "Manager" })!.grants.map(({ module }) => module));
  expect(modules).not.toContain("invoices");
});

test("a client of the first version is still his whom it was given to, until he was taken off it", () => {
  const userId = `${memberId}`;
  expect(firm.list("clients", { assignedTo: userId }).map(({ id }) => id)).toEqual([given[0]]);
  expect(firm.list("clientAssignees", { userId }).map(({ clientId }) => clientId)).toEqual([given[0]]);
});

test("settings of the first version can still be used", () => {
  const faults = firm.list("settings").flatMap(({ key, value }) => {
    const issues = settingShapes.get(key)?.safeParse(value).error?.issues ?? [];
    return issues.map(({ path, message }) => `settings ${[key, ...path].join(".")}: ${message}`);
  });
  expect(faults).toEqual([]);
});
