import { areas } from "@server/areas";
import { openDemoFirm } from "@server/demo/demoFirm";
import { OWNER } from "@server/demo/staff";
import { type TableName, tables } from "@server/store/tables";
import type { AnyTable } from "@server/store/tables/table";
import { Refused, startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import { grantableModules, permissionActions } from "@/contract/choices/permissions";
import { fieldsIn, type Shape } from "@/contract/fields";
import { type OperationId, operationRegistry } from "@/contract/registry";

/**
 * Asks every operation that is built for one client's records: as somebody of another firm, and as a colleague who may
 * see only his own clients, each time after the owner has read the same. The demo firm has records of every kind.
 */
const server = await startTestServer();
openDemoFirm(server.desk);
const owner = await server.signIn(OWNER.email);
const openRecords = () =>
  server.desk.store.firm(owner.user.tenantId!, { id: null, now: server.desk.clock.now });
const firm = openRecords();
const asOwner = server.as(owner.accessToken);

type Kept = Record<string, unknown> & { id: string };
const names = Object.keys(tables) as TableName[];
const recordsOf = (table: TableName, from = firm) => from.list(table as "clients") as unknown as Kept[];

const [client] = firm.list("clients");
/** The client with all that names it, and what names that in turn. */
function gather(from = firm): Map<TableName, Kept[]> {
  const all = names.map((table) => [table, recordsOf(table, from)] as const);
  const below = new Map<TableName, Kept[]>();
  const ids = new Set<unknown>([client.id]);
  for (let before = 0; before < ids.size; ) {
    before = ids.size;
    for (const [table, records] of all) {
      const found = records.filter((record) =>
        Object.values(record)
          .flat()
          .some((value) => ids.has(value)),
      );
      if (found.length > 0) below.set(table, found);
      for (const { id } of found) ids.add(id);
    }
  }
  return below;
}
const below = gather();
const ids = [...below.values()].flat().map(({ id }) => id);

/** Where the records stand that a field names: "clientId" is declared by each table that lies under the clients. */
const links = new Map(
  names.flatMap((name) => Object.entries({ ...tables[name].of, ...(tables[name] as AnyTable).refers })),
);
function idFor(field: string, family: string): string {
  const table = (field === "id" ? family : links.get(field.replace(/s$/, ""))) as TableName;
  return (below.get(table) ?? (table in tables ? recordsOf(table) : []))[0]?.id ?? client.id;
}

const ANYTHING = [
  "Anything",
  1,
  true,
  "2027-01-05",
  "2027-01",
  "2027-01-05T04:00:00Z",
  "anybody@client.example",
  "09:30",
  [],
  {},
];
/** An input that names the client's records wherever it can. */
function inputFor(id: string, input: Shape): Record<string, unknown> {
  const [family] = id.split(".");
  const like = family in tables ? recordsOf(family as TableName)[0] : undefined;
  const entries = Object.entries(fieldsIn(input)).flatMap(([field, shape]) => {
    const takes = (value: unknown) => shape.safeParse(value).success;
    const named = idFor(field, family);
    if (takes(named) && !takes("Anything")) return [[field, named]];
    if (takes([named]) && !takes(["Anything"])) return [[field, [named]]];
    if (takes(undefined)) return [];
    return [[field, [...ANYTHING, like?.[field]].find(takes)]];
  });
  return Object.fromEntries(entries);
}

/** It keeps a text with whatever record one names, and asks nothing of that. */
const FREE = "vault.storeSecret";
const asked = [...operationRegistry.values()].filter(
  ({ id }) => id !== FREE && !["nobody", "signedIn", "platform", undefined].includes(areas[id]?.right),
);

async function walk(call: typeof asOwner) {
  let from = openRecords();
  let text = JSON.stringify([...gather(from)]);
  const stored = () => {
    if (from.isUnchanged) return text;
    from = openRecords();
    text = JSON.stringify([...gather(from)]);
    return text;
  };
  const before = stored();
  const leaks: string[] = [];
  let read = 0;
  for (const { id, method, input } of asked) {
    const ask = (as: typeof asOwner) =>
      as(id as OperationId, inputFor(id, input) as never).then(JSON.stringify, (error) => {
        if (!(error instanceof Refused)) throw error;
        return "";
      });
    const isShown = (answer: string) =>
      answer.includes(client.businessName) || ids.some((each) => answer.includes(each));
    if (method === "GET" && isShown(await ask(asOwner))) read++;
    if (isShown(await ask(call))) leaks.push(id);
    if (stored() !== before) throw new Error(`${id} changed what isn't the caller's.`);
  }
  return { leaks, read };
}

test("nobody reaches another firm's records", async () => {
  const stranger = await server.openFirm("Rao & Co.", "asha@rao.example");
  const { leaks, read } = await walk(stranger.call);
  expect(leaks).toEqual([]);
  expect(read).toBeGreaterThan(3);
});

test("who may see only his own finds nothing of other clients, in no list, record or log", async () => {
  const restricted = { clientAccessRestriction: "assigned", leadsAccessRestriction: "assigned" };
  await asOwner("settings.set", { key: "access_controls", scope: "tenant", value: restricted });
  const modules = grantableModules.filter((module) => module !== "settings" && module !== "team");
  const grants = modules.flatMap((module) =>
    permissionActions.map((action) => ({ module, action, scope: "own" as const })),
  );
  await asOwner("roles.create", { name: "Own records", grants });
  const colleague = await server.hire(owner.user, "Own records", "Zoya Khan");
  const { leaks } = await walk(colleague.call);
  expect(leaks).toEqual([]);
});
