import type { Display } from "electron";

/** What the desktop's own bars leave of the screen. SCREEN_SIZE, "1366x728" for one, makes it another. */
function workArea() {
  const [width, height] = (process.env.SCREEN_SIZE ?? "1920x1040").split("x").map(Number);
  return { x: 0, y: 0, width, height };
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
