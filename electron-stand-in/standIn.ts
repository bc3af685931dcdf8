import { app } from "./app";
import { answerNextDialog } from "./dialogs";
import { notifications } from "./notification";
import { openedLinks } from "./shell";

/** What tests script and read, and the one thing that a real Electron doesn't have. */
export const standIn = {
  answerNextDialog,
  notifications,
  openedLinks,
  isFlashing: () => [...app.windows].some((window) => window.isFlashing),
};

/** For the tests: `({ standIn }: ElectronStandIn) => …`. */
export type ElectronStandIn = typeof import("electron") & { standIn: typeof standIn };
