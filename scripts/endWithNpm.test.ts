import { spawn } from "node:child_process";
import { once } from "node:events";
import { expect, test } from "vitest";

const STARTED = `
  process.once("SIGINT", () => { console.log("ended"); process.exit(); });
  setTimeout(() => {}, 8000);
  import("./scripts/endWithNpm.mjs").then(() => console.log("stands"));`;

// Windows has no such signals.
test.skipIf(process.platform === "win32")(
  "what npm started ends in order once npm's shell is gone",
  async () => {
    const shell = spawn("sh", ["-c", `"$0" -e '${STARTED}'; true`, process.execPath], {
      env: { ...process.env, npm_lifecycle_event: "start" },
    });
    await once(shell.stdout, "data");
    shell.kill("SIGKILL");
    expect(String(await once(shell.stdout, "data"))).toBe("ended\n");
  },
);
