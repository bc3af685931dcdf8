import { InfiniteQueryObserver, type QueryKey, QueryObserver } from "@tanstack/react-query";
import { afterEach, beforeEach, expect, test, vi } from "vitest";

vi.stubGlobal("window", new EventTarget());
const { scheduleLiveRefresh, refreshAfterChange, runAndRefreshOnce } = await import("./liveRefresh");
const { queryClient } = await import("./queryClient");
const { refreshQueries } = await import("./refresh");
const { ApiError } = await import("./ApiError");

const LOAD_MS = 50;
/** The number of loads by query root. */
let loads: Record<string, number> = {};
const leave: (() => void)[] = [];

const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

/** Opens screens that show these queries, and waits until they are loaded. */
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

test("reloads visible data each time that the window gets the focus", async () => {
  await open(["tasks"]);
  queryClient.mount();
  leave.push(() => queryClient.unmount());
  // The third time, the focus was only inside an email's iframe.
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

test("all changes within 400 ms cause one refresh", async () => {
  await open(["clientNotes", "auditLog", "tasks", "chat"]);
  scheduleLiveRefresh("client-notes");
  await pass(399);
  scheduleLiveRefresh("todos");
  expect(loads).toEqual({});
  await pass(1);
  expect(loads).toEqual({ clientNotes: 1, auditLog: 1 });
});

test("an unknown resource refreshes everything except chat and email", async () => {
  await open(["clientNotes", "auditLog", "tasks", "chat", "emailThread"]);
  scheduleLiveRefresh("constructor");
  await pass(400);
  expect(loads).toEqual({ clientNotes: 1, auditLog: 1, tasks: 1 });
});

test("if data changes during a load, the load finishes and another one follows", async () => {
  await open(["clients"]);
  const seen: unknown[] = [];
  refreshQueries({}).then(() => seen.push(queryClient.getQueryData(["clients", "list"])));
  await pass(LOAD_MS / 2);
  for (let change = 0; change < 3; change++) {
    refreshAfterChange("clients").then(() => seen.push(queryClient.getQueryData(["clients", "list"])));
  }
  await pass(1000);
  expect(loads).toEqual({ clients: 2 });
  expect(seen).toEqual([1, 2, 2, 2]);
});

test("loading one more page of a list doesn't count as a refresh of the earlier pages", async () => {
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

test("the user's own change causes one load, and a later change by another user causes another", async () => {
  await open(["clients", "tasks", "notices"]);
  // The server reports a change before it answers the request.
  scheduleLiveRefresh("clients");
  await pass(5);
  const shown = refreshAfterChange("clients");
  await pass(LOAD_MS);
  await shown;
  expect(loads).toEqual({ clients: 1 });
  await pass(1000);
  expect(loads).toEqual({ clients: 1, tasks: 1 });

  // This change is reported while the list is loading, so the answer may not include it.
  refreshAfterChange("clients");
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
  "with fifty changes in five seconds, a list that takes $loadMs ms is loaded $times times",
  async ({ loadMs, times }) => {
    await open(["tasks"], loadMs);
    for (let change = 0; change < 50; change++) {
      scheduleLiveRefresh("tasks");
      await pass(100);
    }
    // The last change is shown as well.
    await pass(10_000);
    expect(loads).toEqual({ tasks: times });
  },
);

test("runAndRefreshOnce refreshes only after the last change", async () => {
  await open(["clients"]);
  const change = runAndRefreshOnce("clients", async () => {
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
] as const)("after the error $code, the data is $shown", async ({ code, shown }) => {
  const queryFn = vi.fn().mockResolvedValueOnce("read before").mockRejectedValue(new ApiError(code, "No."));
  const list = new QueryObserver(queryClient, { queryKey: ["clients", "list"], queryFn });
  leave.push(list.subscribe(() => {}));
  await pass(100);
  expect(list.getCurrentResult().data).toBe("read before");
  scheduleLiveRefresh("clients");
  await pass(1000);
  expect(list.getCurrentResult()).toMatchObject({ data: shown, error: { code } });
});
