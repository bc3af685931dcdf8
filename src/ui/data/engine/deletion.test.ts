import { QueryObserver } from "@tanstack/react-query";
import { expect, test, vi } from "vitest";

vi.stubGlobal("window", new EventTarget());
const { untilDeleted, untilGone } = await import("./deletion");
const { queryClient } = await import("./queryClient");
const { ApiError } = await import("./ApiError");

test.each([
  ["offline", true, true],
  ["server_error", true, true],
  // A colleague has deleted it, or it is no longer the user's to decide.
  ["not_found", true, false],
  ["forbidden", false, false],
] as const)("of a record that left the screen, %s means: deleted %s, decided %s", async (code, ...done) => {
  let shown = [{ id: "1" }, { id: "2" }];
  const observer = new QueryObserver(queryClient, { queryKey: ["leave"], queryFn: async () => shown });
  const close = observer.subscribe(() => {});
  const isDone = (until: typeof untilDeleted) =>
    until("1", Promise.reject(new ApiError(code, ""))).then(
      () => true,
      () => false,
    );
  expect([await isDone(untilDeleted), await isDone(untilGone)]).toEqual([false, false]);
  shown = [{ id: "2" }];
  expect([await isDone(untilDeleted), await isDone(untilGone)]).toEqual(done);
  close();
});
