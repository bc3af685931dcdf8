import { expect, test } from "vitest";
import { Queue } from "./queue";

test("who wait take turns, however many places one of them has", async () => {
  const queue = new Queue({ together: 2, ofOne: 1 });
  const begun: string[] = [];
  const enter = (name: string) => {
    const place = queue.enter(name[0]);
    place.turn.then(() => begun.push(name));
    return place;
  };
  const order = async (...leaving: { leave: () => void }[]) => {
    for (const place of leaving) place.leave();
    await Promise.resolve();
    return begun.join(" ");
  };
  const [a1, a2, , b1, , c1] = ["a1", "a2", "a3", "b1", "b2", "c1"].map(enter);
  expect(await order()).toBe("a1 b1");
  expect(await order(a2, a1)).toBe("a1 b1 c1");
  // Whoever leaves twice frees one place alone.
  expect(await order(a1, c1)).toBe("a1 b1 c1 a3");
  expect(await order(b1)).toBe("a1 b1 c1 a3 b2");
});
