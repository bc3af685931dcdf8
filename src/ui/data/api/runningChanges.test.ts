import { expect, test, vi } from "vitest";
import { ApiError } from "./ApiError";
import { hasRunningChanges, retryOnConflict, runInSequence, waitForRunningChanges } from "./runningChanges";

vi.useFakeTimers();
const after = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

test("functions with the same key run in order, even if one fails", async () => {
  const sent: string[] = [];
  const send = (about: string, text: string, ms: number) =>
    runInSequence(about, async () => {
      await after(ms);
      if (text === "fails") throw new Error("The server can't be reached.");
      sent.push(text);
    });
  const failing = expect(send("chat 1", "fails", 100)).rejects.toThrow("can't be reached");
  send("chat 1", "File it", 90);
  send("chat 1", "Don't file it yet", 10);
  send("chat 2", "Hello", 50);
  const done = waitForRunningChanges().then(() => sent.push("closed"));
  await vi.runAllTimersAsync();
  await Promise.all([failing, done]);
  expect(sent).toEqual(["Hello", "File it", "Don't file it yet", "closed"]);
});

test("if another user has changed the same data, the user's change is sent again, but other errors are thrown", async () => {
  let stored = ["Audit", "Tax"];
  const refuse = (fieldErrors?: Record<string, string[]>) => {
    throw new ApiError("conflict", "No.", fieldErrors);
  };
  const add = (seen: string[]) =>
    retryOnConflict(
      seen,
      async () => stored,
      async (known) => {
        if (known !== stored) refuse({ madeOf: ["Changed meanwhile."] });
        stored = [...known, "Payroll"];
      },
    );
  await add(["Audit"]);
  expect(stored).toEqual(["Audit", "Tax", "Payroll"]);
  await expect(
    retryOnConflict(
      1,
      async () => 2,
      async () => refuse(),
    ),
  ).rejects.toThrow("No.");
});

test("waits only a few seconds for a server that doesn't answer", async () => {
  runInSequence("setting", () => new Promise(() => {}));
  expect(hasRunningChanges()).toBe(true);
  const left = waitForRunningChanges();
  await vi.advanceTimersByTimeAsync(5000);
  await left;
  expect(hasRunningChanges()).toBe(false);
});
