import type { Display, Rectangle } from "electron";
import type { DevTools } from "./chromium";

let realArea: Rectangle | undefined;

/** What the desktop's own bars leave of the screen. Without a display SCREEN_SIZE, "1366x728" for one, says it. */
function workArea(): Rectangle {
  if (realArea) return realArea;
  const [width, height] = (process.env.SCREEN_SIZE ?? "1920x1040").split("x").map(Number);
  return { x: 0, y: 0, width, height };
}

/** Looks how large the real screen is, which only a page knows. */
export async function measureScreen(devTools: DevTools): Promise<void> {
  if (realArea) return;
  const expression =
    "({ x: screen.availLeft, y: screen.availTop, width: screen.availWidth, height: screen.availHeight })";
  const { result } = await devTools.send("Runtime.evaluate", { expression, returnByValue: true });
  realArea = result.value;
}

export const screen = {
  getPrimaryDisplay(): Display {
    const area = workArea();
    const { width, height } = area;
    return {
      id: 1,
      scaleFactor: 1,
      bounds: area,
      size: { width, height },
      workArea: area,
      workAreaSize: { width, height },
    } as Display;
  },
};
