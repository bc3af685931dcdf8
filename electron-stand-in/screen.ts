import type { Display } from "electron";
import { app } from "./app";

/** What the desktop's own bars leave of the screen. Started with `--work-area=1366x728` it is a smaller one. */
function workArea() {
  const [width, height] = (app.commandLine.getSwitchValue("work-area") || "1920x1040").split("x").map(Number);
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
  getAllDisplays: () => [screen.getPrimaryDisplay()],
};
