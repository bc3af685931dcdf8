import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { useToastStore } from "./toastStore";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test("each toast disappears after 4.2 seconds, and dismissing one leaves the others", () => {
  const { push, dismiss } = useToastStore.getState();
  const shown = () => useToastStore.getState().toasts.map((toast) => toast.title);

  push({ title: "First", tone: "info" });
  vi.advanceTimersByTime(1000);
  push({ title: "Second", tone: "info" });
  push({ title: "Third", tone: "info" });
  expect(shown()).toEqual(["First", "Second", "Third"]);

  dismiss(useToastStore.getState().toasts[1].id);
  vi.advanceTimersByTime(3199);
  expect(shown()).toEqual(["First", "Third"]);
  vi.advanceTimersByTime(1);
  expect(shown()).toEqual(["Third"]);
  vi.advanceTimersByTime(1000);
  expect(shown()).toEqual([]);
});
