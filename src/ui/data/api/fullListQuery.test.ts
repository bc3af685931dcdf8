import { QueryObserver } from "@tanstack/react-query";
import { expect, onTestFinished, test, vi } from "vitest";

vi.stubGlobal("window", new EventTarget());
vi.stubGlobal("scheduler", { postTask: async () => {} });
const { clearInactiveQueries, fetchAllPages, fullListQuery } = await import("./fullListQuery");
const { useLiveConnection } = await import("./liveConnection");
const { queryClient } = await import("./queryClient");
const { markStale } = await import("./refresh");

test("loads all pages of a list", async () => {
  const readPage = async ({ cursor = "0" }: { cursor?: string }) => {
    const next = Number(cursor) + 1;
    return { items: [`page ${cursor}`], cursor: String(next), hasMore: next < 3 };
  };
  expect(await fetchAllPages(readPage)).toEqual(["page 0", "page 1", "page 2"]);
});

test("unchanged records stay the same objects, and so does an unchanged list", async () => {
  const record = (number: number, city = "Pune") => ({ id: `${number}`, names: [`Client ${number}`], city });
  let stored = [1, 2, 3, 4].map((number) => record(number));
  const query = fullListQuery(["clients", "kept"], async () => ({ items: structuredClone(stored) }));
  const load = () => queryClient.fetchQuery({ ...query, staleTime: 0 });

  const first = await load();
  expect(await load()).toBe(first);
  // One record is deleted, one is new, one has another city, and two have changed places.
  stored = [record(5), record(3), record(2), record(4, "Nashik")];
  const second = await load();
  expect(second).toEqual(stored);
  expect(second.map((item) => first.indexOf(item))).toEqual([-1, 2, 1, -1]);
});

test("opening a screen loads the list only if it may have changed", async () => {
  const read = vi.fn(async () => ({ items: [{ id: "1" }] }));
  const query = fullListQuery(["clients", "opened"], read);
  const open = async () => {
    const leave = new QueryObserver(queryClient, query).subscribe(() => {});
    await vi.waitFor(() => expect(queryClient.isFetching()).toBe(0));
    leave();
    return read.mock.calls.length;
  };
  useLiveConnection.setState({ isUp: true });
  expect([await open(), await open()]).toEqual([1, 1]);
  // The computer's clock was ahead and is corrected: the data now seems to have been loaded in the future.
  vi.setSystemTime(Date.now() - 86_400_000);
  onTestFinished(() => void vi.useRealTimers());
  markStale({ queryKey: ["clients"] });
  expect([await open(), await open()]).toEqual([2, 2]);
  // Without a live connection, changes aren't reported.
  useLiveConnection.setState({ isUp: false });
  expect([await open(), await open()]).toEqual([3, 4]);
});

test("after a change of rights, no hidden records stay in the cache", async () => {
  const records = [{ id: "1" }, { id: "2" }, { id: "3" }];
  const short = fullListQuery(["leads", "unseen"], async () => ({ items: records }));
  const long = fullListQuery(["tasks", "unseen"], async ({ heldList }) =>
    heldList
      ? { items: [[1, 2]], told: { list: "now", isSinceHeld: true } }
      : { items: records, told: { list: "before" } },
  );
  await queryClient.prefetchQuery(short);
  await queryClient.prefetchQuery(long);
  queryClient.setQueryData(["clients", "detail", "1"], records[0]);
  clearInactiveQueries();
  expect(queryClient.getQueryData(["clients", "detail", "1"])).toBeUndefined();
  expect(queryClient.getQueryData(short.queryKey)).toBeUndefined();
  await vi.waitFor(() => expect(queryClient.getQueryData(long.queryKey)).toEqual([{ id: "2" }, { id: "3" }]));
});
