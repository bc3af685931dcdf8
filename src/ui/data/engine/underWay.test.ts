import { expect, test, vi } from "vitest";
import { ApiError } from "./ApiError";
import { allDone, inOrder, isUnderWay, onNewest } from "./underWay";

vi.useFakeTimers();
const after = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

test("what is about one thing goes in its order, and one that fails doesn't hold up the next", async () => {
  const sent: string[] = [];
  const send = (about: string, text: string, ms: number) =>
    inOrder(about, async () => {
      await after(ms);
      if (text === "fails") throw new Error("The server can't be reached.");
      sent.push(text);
    });
  const failing = expect(send("chat 1", "fails", 100)).rejects.toThrow("can't be reached");
  send("chat 1", "File it", 90);
  send("chat 1", "Don't file it yet", 10);
  send("chat 2", "Hello", 50);
  const done = allDone().then(() => sent.push("closed"));
  await vi.runAllTimersAsync();
  await Promise.all([failing, done]);
  expect(sent).toEqual(["Hello", "File it", "Don't file it yet", "closed"]);
});

test("a change is made anew of what a colleague has saved, and any other refusal is told", async () => {
  let stored = ["Audit", "Tax"];
  const refuse = (fieldErrors?: Record<string, string[]>) => {
    throw new ApiError("conflict", "No.", fieldErrors);
  };
  const add = (seen: string[]) =>
    onNewest(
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
    onNewest(
      1,
      async () => 2,
      async () => refuse(),
    ),
  ).rejects.toThrow("No.");
});

test("a server that never answers holds up nobody who leaves", async () => {
  inOrder("setting", () => new Promise(() => {}));
  expect(isUnderWay()).toBe(true);
  const left = allDone();
  await vi.advanceTimersByTimeAsync(5000);
  await left;
  expect(isUnderWay()).toBe(false);
});
