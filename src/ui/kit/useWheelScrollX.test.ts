import { expect, test } from "vitest";
import { canScrollStrip } from "./useWheelScrollX";

const strip = (scrollLeft: number, scrollWidth = 500) => ({ scrollLeft, scrollWidth, clientWidth: 200 });

test.each([
  ["down in the middle", strip(100), { deltaY: 50 }, true],
  ["up in the middle", strip(100), { deltaY: -50 }, true],
  ["down at the right end", strip(299.4), { deltaY: 50 }, false],
  ["up at the right end", strip(300), { deltaY: -50 }, true],
  ["up at the left end", strip(0), { deltaY: -50 }, false],
  ["mostly sideways", strip(100), { deltaY: 50, deltaX: -60 }, false],
  ["while zooming", strip(100), { deltaY: 50, ctrlKey: true }, false],
  ["over a strip that fits", strip(0, 200), { deltaY: 50 }, false],
])("decides whether to scroll sideways when the wheel is turned %s", (_, position, turn, taken) => {
  expect(canScrollStrip(position, { ctrlKey: false, deltaX: 0, ...turn })).toBe(taken);
});
