import { expect, test } from "vitest";
import { FairQueue } from "./fairQueue";

test("waiting requesters take turns, however many tasks each of them has", async () => {
  const queue = new FairQueue({ total: 2, perRequester: 1 });
  const startedTasks: string[] = [];
  const enter = (name: string) => {
    const place = queue.enter(name[0]);
    place.turn.then(() => startedTasks.push(name));
    return place;
  };
  const leaveAndListStarted = async (...leaving: { leave: () => void }[]) => {
    for (const place of leaving) place.leave();
    await Promise.resolve();
    return startedTasks.join(" ");
  };
  const [a1, a2, , b1, , c1] = ["a1", "a2", "a3", "b1", "b2", "c1"].map(enter);
  expect(await leaveAndListStarted()).toBe("a1 b1");
  expect(await leaveAndListStarted(a2, a1)).toBe("a1 b1 c1");
  // Calling `leave` twice frees only one place.
  expect(await leaveAndListStarted(a1, c1)).toBe("a1 b1 c1 a3");
  expect(await leaveAndListStarted(b1)).toBe("a1 b1 c1 a3 b2");
});
