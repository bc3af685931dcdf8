import { randomUUID } from "node:crypto";
import { type ApiCall, startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import type { PushChange } from "@/contract/sync";

const server = await startTestServer();
const owner = await server.openFirm("Rao & Co.", "asha@rao.example");

const item = randomUUID();
const rename = (label: string, baseVersion: number | null): PushChange => ({
  changeId: randomUUID(),
  entityType: "probe_item",
  entityId: item,
  op: "upsert",
  baseVersion,
  data: { label },
});
const push = async (deviceId: string, ...changes: PushChange[]) => {
  const { results } = await owner.call("sync.push", { deviceId, schemaVersion: 1, changes });
  return results.map(({ changeId: _, ...verdict }) => verdict);
};
const pull = (call: ApiCall, input: { cursor: string | null; limit?: number; schemaVersion?: number }) =>
  call("sync.pull", { deviceId: "desk", schemaVersion: 1, ...input });

test("devices of one member change an item in turn, and the last to hear of a change gives way", async () => {
  const offline = [rename("A", null), rename("B", null)];
  const taken = [
    { status: "applied", version: 1 },
    { status: "applied", version: 2 },
  ];
  expect(await push("desk", ...offline)).toEqual(taken);
  expect(await push("desk", ...offline)).toEqual(taken);

  expect(await push("laptop", rename("C", 2))).toEqual([{ status: "applied", version: 3 }]);
  const late = rename("D", 2);
  const conflict = { status: "conflict", serverEntity: { label: "C", version: 3 } };
  expect(await push("desk", late)).toEqual([conflict]);
  expect(await push("desk", late)).toEqual([conflict]);

  const removal: PushChange = { ...rename("", 3), op: "delete", data: null };
  expect(await push("laptop", removal)).toEqual([{ status: "applied", version: 4 }]);
  expect(await push("desk", rename("E", 3), { ...rename("F", 3), entityType: "client" })).toEqual([
    { status: "conflict", serverEntity: null },
    { status: "rejected", reason: expect.any(String) },
  ]);
});

test("the feed is the member's own, whole, and read page by page", async () => {
  const first = await pull(owner.call, { cursor: "", limit: 3 });
  expect(first).toMatchObject({ hasMore: true, resnapshotRequired: false });
  expect(first.changes.map(({ data }) => data?.label)).toEqual(["A", "B", "C"]);
  const second = await pull(owner.call, { cursor: first.cursor });
  expect(second).toMatchObject({ hasMore: false, changes: [{ op: "delete", version: 4, data: null }] });
  expect(await pull(owner.call, { cursor: second.cursor })).toEqual({ ...second, changes: [] });

  const colleague = await server.hire(owner.user, "Manager", "Dev Shah");
  expect((await pull(colleague.call, { cursor: null })).changes).toEqual([]);
  expect((await pull(owner.call, { cursor: first.cursor, schemaVersion: 2 })).resnapshotRequired).toBe(true);
});
