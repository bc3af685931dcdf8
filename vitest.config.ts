import { resolve } from "node:path";
import { defineConfig } from "vitest/config";

export default defineConfig({
  resolve: {
    alias: { "@": resolve("src"), "@server": resolve("server"), "@stand-in": resolve("electron-stand-in") },
  },
  test: {
    // Long enough for a busy machine. Tests of speed set their own limits.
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
        // Each file starts its own app. More than four at the same time would only slow each other down.
        test: {
          name: "journeys",
          include: ["tests/**/*.test.ts"],
          testTimeout: 30_000,
          maxWorkers: 4,
          sequence: { groupOrder: 1 },
          env: {
            // Dates and times must look the same on every machine.
            TZ: "UTC",
            ELECTRON_OVERRIDE_DIST_PATH: resolve("dist/electron"),
            // Without a display, the windows are invisible. On a desktop, they would take the focus from each other.
            DISPLAY: "",
            WAYLAND_DISPLAY: "",
          },
        },
      },
    ],
  },
});
