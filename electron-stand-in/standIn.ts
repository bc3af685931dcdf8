import { app } from "./app";
import { answerNextDialog } from "./dialogs";
import { notifications } from "./notification";
import { openedLinks } from "./shell";

/** Functions and data for tests. Electron's own module doesn't have this property. */
export const standIn = {
  answerNextDialog,
  notifications,
  openedLinks,
  isFlashing: () => [...app.windows].some((window) => window.isFlashing),
};

/** Electron's module in tests: `electron.evaluate((electron) => (electron as ElectronStandIn).standIn.openedLinks)`. */
export type ElectronStandIn = typeof import("electron") & { standIn: typeof standIn };
