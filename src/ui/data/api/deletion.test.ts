import { QueryObserver } from "@tanstack/react-query";
import { expect, test, vi } from "vitest";

vi.stubGlobal("window", new EventTarget());
const { succeedIfDeleted, succeedIfRemoved } = await import("./deletion");
const { queryClient } = await import("./queryClient");
const { ApiError } = await import("./ApiError");

test.each([
  ["offline", "", true, true],
  ["server_error", "", true, true],
  ["not_found", "This task doesn't exist any more.", true, false],
  ["not_found", "This task isn't among those that you can see.", false, false],
  ["forbidden", "", false, false],
] as const)(
  "if the record has disappeared after the error %s %s, a deletion succeeds: %s, another change: %s",
  async (code, message, ...done) => {
    let shown = [{ id: "1" }, { id: "2" }];
    const observer = new QueryObserver(queryClient, { queryKey: ["leave"], queryFn: async () => shown });
    const close = observer.subscribe(() => {});
    const isDone = (until: typeof succeedIfDeleted) =>
      until("1", Promise.reject(new ApiError(code, message))).then(
        () => true,
        () => false,
      );
    expect([await isDone(succeedIfDeleted), await isDone(succeedIfRemoved)]).toEqual([false, false]);
    shown = [{ id: "2" }];
    expect([await isDone(succeedIfDeleted), await isDone(succeedIfRemoved)]).toEqual(done);
    close();
  },
);
