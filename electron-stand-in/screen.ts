import type { Display, Rectangle } from "electron";
import type { DevTools } from "./chromium";

let measuredWorkArea: Rectangle | undefined;

/** The screen without the desktop's own bars. If there is no display, SCREEN_SIZE contains its size: "1366x728". */
function getWorkArea(): Rectangle {
  if (measuredWorkArea) return measuredWorkArea;
  const [width, height] = (process.env.SCREEN_SIZE ?? "1920x1040").split("x").map(Number);
  return { x: 0, y: 0, width, height };
}

/** Reads the size of the real screen through a page, because Node can't read it. */
export async function measureScreen(devTools: DevTools): Promise<void> {
  if (measuredWorkArea) return;
  const expression =
    "({ x: screen.availLeft, y: screen.availTop, width: screen.availWidth, height: screen.availHeight })";
  const { result } = await devTools.send("Runtime.evaluate", { expression, returnByValue: true });
  measuredWorkArea = result.value;
}

export const screen = {
  getPrimaryDisplay(): Display {
    const workArea = getWorkArea();
    const { width, height } = workArea;
    return {
      id: 1,
      scaleFactor: 1,
      bounds: workArea,
      size: { width, height },
      workArea,
      workAreaSize: { width, height },
    } as Display;
  },
};
