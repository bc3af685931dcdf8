import { resolve } from "node:path";
import { defineConfig } from "vitest/config";

export default defineConfig({
  resolve: {
    alias: { "@": resolve("src"), "@server": resolve("server"), "@stand-in": resolve("electron-stand-in") },
  },
  test: {
    // A busy machine takes its time; what must be quick says so itself.
    expect: { poll: { timeout: 4000 } },
    projects: [
      {
        extends: true,
        test: {
          name: "unit",
          include: ["{src,server,electron-stand-in,scripts}/**/*.test.ts"],
          testTimeout: 30_000,
        },
      },
      {
        extends: true,
        // Each file starts an app of its own; more than four at once only wait for each other.
        test: {
          name: "journeys",
          include: ["tests/**/*.test.ts"],
          testTimeout: 30_000,
          maxWorkers: 4,
          sequence: { groupOrder: 1 },
          env: {
            // What a journey expects to read is the same on every machine.
            TZ: "UTC",
            ELECTRON_OVERRIDE_DIST_PATH: resolve("dist/electron"),
            // Unseen: on a desktop their windows would cover each other, take the focus, and lie under the user's pointer.
            DISPLAY: "",
            WAYLAND_DISPLAY: "",
          },
        },
      },
    ],
  },
});
