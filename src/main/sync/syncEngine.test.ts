import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeEach, expect, test, vi } from "vitest";
import type { Output } from "@/contract/registry";
import type { PushChange, PushChangeResult } from "@/contract/sync";
import { openSyncDb } from "./syncDb";
import { SyncEngine } from "./syncEngine";

const folder = mkdtempSync(join(tmpdir(), "kavlo-sync-"));
vi.mock("electron", () => ({ app: { getPath: () => folder } }));
const file = join(folder, "sync.db");

interface Request {
  changes: PushChange[];
  cursor: string | null;
}
let push: (request: Request) => PushChangeResult[];
let pull: (request: Request) => Partial<Output<"sync.pull">> | Promise<Partial<Output<"sync.pull">>>;
const onActivity = vi.fn();
let db: ReturnType<typeof openSyncDb> | undefined;
let engine: SyncEngine;

function restartEngine() {
  db?.close();
  db = openSyncDb();
  const post = async (path: string, request: unknown) => {
    if (path === "/v1/sync/push") return { results: push(request as Request), serverSeq: 0 };
    const page = await pull(request as Request);
    return { changes: [], cursor: "end", hasMore: false, resnapshotRequired: false, ...page };
  };
  engine = new SyncEngine({ db, http: { post: post as never }, getDeviceId: () => "desk", onActivity });
}

beforeEach(() => {
  db?.close();
  db = undefined;
  rmSync(file, { force: true });
  onActivity.mockClear();
  push = () => [];
  pull = () => ({});
  restartEngine();
});
afterAll(() => {
  db?.close();
  rmSync(folder, { recursive: true });
});

const createPulledChange = (entityId: string, label: unknown, version = 1) => ({
  changeId: null,
  entityType: "probe_item",
  entityId,
  op: "upsert" as const,
  version,
  data: { label },
  occurredAt: "2027-01-05T04:00:00.000Z",
});
const getLabels = () => engine.listProbeItems().map(({ label }) => label);

/** Delays the answer to the next pull. Resolves with the function that sends it. */
function delayPull() {
  let answer: ((page: Partial<Output<"sync.pull">>) => void) | undefined;
  pull = () => {
    pull = () => ({});
    return new Promise((resolve) => {
      answer = resolve;
    });
  };
  return vi.waitUntil(() => answer);
}

test("late answers for one user are never stored for the next", async () => {
  engine.createProbeItem("mine");
  const asked = delayPull();
  const cycle = engine.runCycle();
  const answer = await asked;
  engine.clearLocalCache();
  answer({ changes: [createPulledChange("a", "mine")], cursor: "far", hasMore: true });
  await cycle;
  expect(getLabels()).toEqual([]);
  expect(engine.status()).toEqual({ pendingCount: 0, cursor: "", lastSyncedAt: null });
  expect(onActivity).not.toHaveBeenCalled();
});

test("calls during a cycle share one that starts after it", async () => {
  const pushed: unknown[] = [];
  push = ({ changes }) => {
    pushed.push(changes.map(({ data }) => data?.label));
    return changes.map(({ changeId }) => ({ changeId, status: "applied", version: 1 }));
  };
  engine.createProbeItem("A");
  const asked = delayPull();
  engine.runCycle();
  const answer = await asked;
  engine.createProbeItem("B");
  const later = Promise.all([engine.runCycle(), engine.runCycle()]);
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(pushed).toEqual([["A"]]);
  answer({});
  await later;
  expect(pushed).toEqual([["A"], ["B"]]);
  expect(engine.status().pendingCount).toBe(0);
});

test("each push result is applied, and a change without a result is sent again", async () => {
  const verdicts: Record<string, Partial<PushChangeResult>> = {
    applied: { status: "applied", version: 3 },
    overtaken: { status: "conflict", serverEntity: { label: "theirs", version: 7 } },
    gone: { status: "conflict", serverEntity: null },
    refused: { status: "rejected" },
  };
  for (const label of [...Object.keys(verdicts), "unheard"]) engine.createProbeItem(label);
  push = ({ changes }) =>
    changes.flatMap(({ changeId, data }) => {
      const verdict = verdicts[data?.label as string];
      return verdict ? [{ changeId, ...verdict } as PushChangeResult] : [];
    });
  await engine.runCycle();
  const versions = engine.listProbeItems().map(({ label, serverVersion }) => [label, serverVersion]);
  expect(Object.fromEntries(versions)).toEqual({ applied: 3, theirs: 7, refused: null, unheard: null });
  expect(engine.status().pendingCount).toBe(1);
  expect(onActivity).toHaveBeenCalledWith({ pushed: 3, pulled: 0 });
});

test("a pull continues after the last complete page, or starts again when the server demands it", async () => {
  const pages: Record<string, Partial<Output<"sync.pull">>> = {
    null: {
      changes: [createPulledChange("a", "A"), { ...createPulledChange("c", "C"), entityType: "client" }],
      cursor: "1",
    },
    1: {
      changes: [createPulledChange("b", 5), { ...createPulledChange("x", ""), op: "delete" }],
      cursor: "2",
    },
  };
  pull = ({ cursor }) => {
    const page = pages[String(cursor)];
    if (!page) throw new Error("offline");
    return { ...page, hasMore: true };
  };
  await engine.runCycle();
  expect(getLabels().sort()).toEqual(["", "A"]);
  expect(engine.status()).toEqual({ pendingCount: 0, cursor: "2", lastSyncedAt: null });
  expect(onActivity).toHaveBeenCalledWith({ pushed: 0, pulled: 3 });

  // A page with an invalid change isn't stored at all, and the next cycle requests it again.
  pages[2] = {
    changes: [createPulledChange("d", "D"), { ...createPulledChange("e", "E"), occurredAt: null as never }],
    cursor: "3",
  };
  await engine.runCycle().catch(() => {});
  expect(getLabels().sort()).toEqual(["", "A"]);

  const asked: (string | null)[] = [];
  pull = ({ cursor }) => {
    asked.push(cursor);
    return { resnapshotRequired: cursor !== "" };
  };
  await engine.runCycle();
  expect(getLabels()).toEqual([]);
  await engine.runCycle();
  expect(asked).toEqual(["2", ""]);
});

test("pending changes survive a restart, and a damaged file is replaced", () => {
  engine.createProbeItem("A");
  restartEngine();
  expect(engine.status().pendingCount).toBe(1);
  expect(() => engine.updateProbeItem("unknown", "B")).toThrow("Probe item not found.");

  db?.close();
  db = undefined;
  writeFileSync(file, "x".repeat(4096));
  const report = vi.spyOn(console, "error").mockReturnValue();
  restartEngine();
  expect(report).toHaveBeenCalledOnce();
  engine.createProbeItem("C");
  restartEngine();
  expect(getLabels()).toEqual(["C"]);
});

test("a store that can't be emptied is replaced before the next user", () => {
  engine.createProbeItem("A");
  db?.exec("PRAGMA query_only = 1");
  vi.spyOn(console, "error").mockReturnValue();
  engine.clearLocalCache();
  // The engine has closed this database.
  db = undefined;
  expect(getLabels()).toEqual([]);
  restartEngine();
  expect(getLabels()).toEqual([]);
});
