import { randomUUID } from "node:crypto";
import { type ApiCall, startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import type { PushChange } from "@/contract/sync";

const server = await startTestServer();
const owner = await server.openFirm("Rao & Co.", "asha@rao.example");

const itemId = randomUUID();
const createRename = (label: string, baseVersion: number | null): PushChange => ({
  changeId: randomUUID(),
  entityType: "probe_item",
  entityId: itemId,
  op: "upsert",
  baseVersion,
  data: { label },
});
const pushChanges = async (deviceId: string, ...changes: PushChange[]) => {
  const { results } = await owner.call("sync.push", { deviceId, schemaVersion: 1, changes });
  return results.map(({ changeId: _, ...verdict }) => verdict);
};
const pullChanges = (
  call: ApiCall,
  input: { cursor: string | null; limit?: number; schemaVersion?: number },
) => call("sync.pull", { deviceId: "desk", schemaVersion: 1, ...input });

test("a device can change an item only if it knows the latest change by the user's other devices", async () => {
  const offlineChanges = [createRename("A", null), createRename("B", null)];
  const expectedResults = [
    { status: "applied", version: 1 },
    { status: "applied", version: 2 },
  ];
  expect(await pushChanges("desk", ...offlineChanges)).toEqual(expectedResults);
  expect(await pushChanges("desk", ...offlineChanges)).toEqual(expectedResults);

  expect(await pushChanges("laptop", createRename("C", 2))).toEqual([{ status: "applied", version: 3 }]);
  const lateChange = createRename("D", 2);
  const conflict = { status: "conflict", serverEntity: { label: "C", version: 3 } };
  expect(await pushChanges("desk", lateChange)).toEqual([conflict]);
  expect(await pushChanges("desk", lateChange)).toEqual([conflict]);

  const deletion: PushChange = { ...createRename("", 3), op: "delete", data: null };
  expect(await pushChanges("laptop", deletion)).toEqual([{ status: "applied", version: 4 }]);
  expect(
    await pushChanges("desk", createRename("E", 3), { ...createRename("F", 3), entityType: "client" }),
  ).toEqual([
    { status: "conflict", serverEntity: null },
    { status: "rejected", reason: expect.any(String) },
  ]);
});

test("users receive all of their own changes, page by page, and no changes of other users", async () => {
  const first = await pullChanges(owner.call, { cursor: "", limit: 3 });
  expect(first).toMatchObject({ hasMore: true, resnapshotRequired: false });
  expect(first.changes.map(({ data }) => data?.label)).toEqual(["A", "B", "C"]);
  const second = await pullChanges(owner.call, { cursor: first.cursor });
  expect(second).toMatchObject({ hasMore: false, changes: [{ op: "delete", version: 4, data: null }] });
  expect(await pullChanges(owner.call, { cursor: second.cursor })).toEqual({ ...second, changes: [] });

  const colleague = await server.hire(owner.user, "Manager", "Dev Shah");
  expect((await pullChanges(colleague.call, { cursor: null })).changes).toEqual([]);
  expect((await pullChanges(owner.call, { cursor: first.cursor, schemaVersion: 2 })).resnapshotRequired).toBe(
    true,
  );
});
