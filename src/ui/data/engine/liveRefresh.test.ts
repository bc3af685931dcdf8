import { InfiniteQueryObserver, type QueryKey, QueryObserver } from "@tanstack/react-query";
import { afterEach, beforeEach, expect, test, vi } from "vitest";

vi.stubGlobal("window", new EventTarget());
const { scheduleLiveRefresh, showChange, showChangesOnce } = await import("./liveRefresh");
const { queryClient } = await import("./queryClient");
const { refresh } = await import("./refresh");
const { ApiError } = await import("./ApiError");

const LOAD_MS = 50;
/** How often each read was loaded. */
let loads: Record<string, number> = {};
const leave: (() => void)[] = [];

const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

/** Screens that show these reads, which have just been loaded. */
async function open(roots: QueryKey[0][], loadMs = LOAD_MS) {
  for (const root of roots) {
    const queryFn = async () => {
      loads[root] = (loads[root] ?? 0) + 1;
      await new Promise((done) => setTimeout(done, loadMs));
      return loads[root];
    };
    const observer = new QueryObserver(queryClient, { queryKey: [root, "list"], queryFn });
    leave.push(observer.subscribe(() => {}));
  }
  await pass(loadMs);
  loads = {};
}
beforeEach(() => {
  vi.useFakeTimers();
  queryClient.clear();
});
afterEach(async () => {
  for (const close of leave.splice(0)) close();
  await pass(60_000);
  vi.useRealTimers();
});

test("each return to the window loads again what it shows", async () => {
  await open(["tasks"]);
  queryClient.mount();
  leave.push(() => queryClient.unmount());
  // The last time, he has only been in a mail's text.
  for (const [hasFocus, tasks] of [
    [false, 1],
    [false, 2],
    [true, 2],
  ] as const) {
    vi.stubGlobal("document", { hasFocus: () => hasFocus });
    window.dispatchEvent(new Event("blur"));
    window.dispatchEvent(new Event("focus"));
    await pass(LOAD_MS);
    expect(loads).toEqual({ tasks });
  }
});

test("what changes within 400 ms is loaded again together", async () => {
  await open(["clientNotes", "auditLog", "tasks", "chat"]);
  scheduleLiveRefresh("client-notes");
  await pass(399);
  scheduleLiveRefresh("todos");
  expect(loads).toEqual({});
  await pass(1);
  expect(loads).toEqual({ clientNotes: 1, auditLog: 1 });
});

test("an unknown resource may show anywhere but in chat and mail", async () => {
  await open(["clientNotes", "auditLog", "tasks", "chat", "emailThread"]);
  scheduleLiveRefresh("constructor");
  await pass(400);
  expect(loads).toEqual({ clientNotes: 1, auditLog: 1, tasks: 1 });
});

test("a load that was running when something changed finishes, and one more follows", async () => {
  await open(["clients"]);
  const seen: unknown[] = [];
  refresh({}).then(() => seen.push(queryClient.getQueryData(["clients", "list"])));
  await pass(LOAD_MS / 2);
  for (let change = 0; change < 3; change++) {
    showChange("clients").then(() => seen.push(queryClient.getQueryData(["clients", "list"])));
  }
  await pass(1000);
  expect(loads).toEqual({ clients: 2 });
  expect(seen).toEqual([1, 2, 2, 2]);
});

test("one page more of a long list doesn't stand for what has changed before it", async () => {
  const asked: number[] = [];
  const log = new InfiniteQueryObserver(queryClient, {
    queryKey: ["auditLog", "activity"],
    queryFn: async ({ pageParam }) => asked.push(pageParam),
    initialPageParam: 1,
    getNextPageParam: (_last, _pages, page) => page + 1,
  });
  leave.push(log.subscribe(() => {}));
  await pass(100);
  scheduleLiveRefresh("clients");
  await log.fetchNextPage();
  expect(asked).toEqual([1, 2]);
  await pass(1000);
  expect(asked).toEqual([1, 2, 1, 2]);
});

test("whoever made a change loads it once, and a colleague's change that follows once more", async () => {
  await open(["clients", "tasks", "notices"]);
  // The server tells of a change before it answers.
  scheduleLiveRefresh("clients");
  await pass(5);
  const shown = showChange("clients");
  await pass(LOAD_MS);
  await shown;
  expect(loads).toEqual({ clients: 1 });
  await pass(1000);
  expect(loads).toEqual({ clients: 1, tasks: 1 });

  // Heard of while the saver's list loads: it may have been read before.
  showChange("clients");
  await pass(1);
  scheduleLiveRefresh("clients");
  await pass(1000);
  expect(loads).toEqual({ clients: 3, tasks: 2 });
});

test.each([
  { loadMs: 50, times: 13 },
  { loadMs: 500, times: 4 },
  { loadMs: 2000, times: 2 },
])(
  "fifty changes in five seconds load a list that takes $loadMs ms $times times",
  async ({ loadMs, times }) => {
    await open(["tasks"], loadMs);
    for (let change = 0; change < 50; change++) {
      scheduleLiveRefresh("tasks");
      await pass(100);
    }
    // The last of them is shown as well.
    await pass(10_000);
    expect(loads).toEqual({ tasks: times });
  },
);

test("many changes in a row are loaded at their end", async () => {
  await open(["clients"]);
  const change = showChangesOnce("clients", async () => {
    for (let number = 0; number < 20; number++) {
      scheduleLiveRefresh("clients");
      await new Promise((done) => setTimeout(done, 300));
    }
    expect(loads).toEqual({});
  });
  await pass(7000);
  await change;
  expect(loads).toEqual({ clients: 1 });
});

test.each([
  { code: "forbidden", shown: undefined },
  { code: "offline", shown: "read before" },
] as const)("a load that fails as $code leaves $shown", async ({ code, shown }) => {
  const queryFn = vi.fn().mockResolvedValueOnce("read before").mockRejectedValue(new ApiError(code, "No."));
  const list = new QueryObserver(queryClient, { queryKey: ["clients", "list"], queryFn });
  leave.push(list.subscribe(() => {}));
  await pass(100);
  expect(list.getCurrentResult().data).toBe("read before");
  scheduleLiveRefresh("clients");
  await pass(1000);
  expect(list.getCurrentResult()).toMatchObject({ data: shown, error: { code } });
});
