import { QueryObserver } from "@tanstack/react-query";
import { expect, onTestFinished, test, vi } from "vitest";

vi.stubGlobal("window", new EventTarget());
vi.stubGlobal("scheduler", { postTask: async () => {} });
const { dropUnseen, everyPage, wholeList } = await import("./wholeList");
const { useLiveConnection } = await import("./liveConnection");
const { queryClient } = await import("./queryClient");
const { markOld } = await import("./refresh");

test("a paged list is read to its end", async () => {
  const readPage = async ({ cursor = "0" }: { cursor?: string }) => {
    const next = Number(cursor) + 1;
    return { items: [`page ${cursor}`], cursor: String(next), hasMore: next < 3 };
  };
  expect(await everyPage(readPage)).toEqual(["page 0", "page 1", "page 2"]);
});

test("what hasn't changed stays the same object, and the list too when nothing has", async () => {
  const record = (number: number, city = "Pune") => ({ id: `${number}`, names: [`Client ${number}`], city });
  let stored = [1, 2, 3, 4].map((number) => record(number));
  const query = wholeList(["clients", "kept"], async () => ({ items: structuredClone(stored) }));
  const load = () => queryClient.fetchQuery({ ...query, staleTime: 0 });

  const first = await load();
  expect(await load()).toBe(first);
  // One is gone, one is new, one has moved house, two have changed places.
  stored = [record(5), record(3), record(2), record(4, "Nashik")];
  const second = await load();
  expect(second).toEqual(stored);
  expect(second.map((item) => first.indexOf(item))).toEqual([-1, 2, 1, -1]);
});

test("a screen that opens loads the list only if it may have changed", async () => {
  const read = vi.fn(async () => ({ items: [{ id: "1" }] }));
  const query = wholeList(["clients", "opened"], read);
  const open = async () => {
    const leave = new QueryObserver(queryClient, query).subscribe(() => {});
    await vi.waitFor(() => expect(queryClient.isFetching()).toBe(0));
    leave();
    return read.mock.calls.length;
  };
  useLiveConnection.setState({ isUp: true });
  expect([await open(), await open()]).toEqual([1, 1]);
  // The computer's clock ran ahead and is put right: what was read now seems to come from the future.
  vi.setSystemTime(Date.now() - 86_400_000);
  onTestFinished(() => void vi.useRealTimers());
  markOld({ queryKey: ["clients"] });
  expect([await open(), await open()]).toEqual([2, 2]);
  // Nobody tells of changes now.
  useLiveConnection.setState({ isUp: false });
  expect([await open(), await open()]).toEqual([3, 4]);
});

test("once one may see other records, nothing that a screen showed before holds the old ones", async () => {
  const records = [{ id: "1" }, { id: "2" }, { id: "3" }];
  const short = wholeList(["leads", "unseen"], async () => ({ items: records }));
  const long = wholeList(["tasks", "unseen"], async ({ heldList }) =>
    heldList
      ? { items: [[1, 2]], told: { list: "now", isSinceHeld: true } }
      : { items: records, told: { list: "before" } },
  );
  await queryClient.prefetchQuery(short);
  await queryClient.prefetchQuery(long);
  queryClient.setQueryData(["clients", "detail", "1"], records[0]);
  dropUnseen();
  expect(queryClient.getQueryData(["clients", "detail", "1"])).toBeUndefined();
  expect(queryClient.getQueryData(short.queryKey)).toBeUndefined();
  await vi.waitFor(() => expect(queryClient.getQueryData(long.queryKey)).toEqual([{ id: "2" }, { id: "3" }]));
});
