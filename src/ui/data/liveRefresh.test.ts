import { afterEach, beforeEach, expect, test, vi } from "vitest";

vi.stubGlobal("window", new EventTarget());
const { scheduleLiveRefresh } = await import("./liveRefresh");
const { queryClient } = await import("./queryClient");

const refreshed = () =>
  queryClient
    .getQueryCache()
    .getAll()
    .filter(({ state }) => state.isInvalidated)
    .map(({ queryKey }) => queryKey[0]);

beforeEach(() => {
  vi.useFakeTimers();
  queryClient.clear();
  for (const root of ["clientNotes", "auditLog", "tasks", "chat", "emailThread"])
    queryClient.setQueryData([root, "list"], []);
});
afterEach(() => void vi.useRealTimers());

test("what changes within 400 ms is loaded again together", () => {
  scheduleLiveRefresh("client-notes");
  vi.advanceTimersByTime(399);
  scheduleLiveRefresh("todos");
  expect(refreshed()).toEqual([]);
  vi.advanceTimersByTime(1);
  expect(refreshed()).toEqual(["clientNotes", "auditLog"]);
  scheduleLiveRefresh("task-feedback");
  vi.advanceTimersByTime(400);
  expect(refreshed()).toEqual(["clientNotes", "auditLog", "tasks"]);
});

test("an unknown resource may show anywhere but in chat and mail", () => {
  scheduleLiveRefresh("client-notes");
  scheduleLiveRefresh("constructor");
  vi.advanceTimersByTime(400);
  expect(refreshed()).toEqual(["clientNotes", "auditLog", "tasks"]);
});
