import { spawn } from "node:child_process";
import { once } from "node:events";
import { expect, test } from "vitest";

const SCRIPT = `
  process.once("SIGINT", () => { console.log("exited"); process.exit(); });
  setTimeout(() => {}, 8000);
  import("./scripts/exitWithNpm.mjs").then(() => console.log("ready"));`;

// Windows has no signals.
test.skipIf(process.platform === "win32")(
  "a script exits properly after npm's shell was killed",
  async () => {
    const shell = spawn("sh", ["-c", `"$0" -e '${SCRIPT}'; true`, process.execPath], {
      env: { ...process.env, npm_lifecycle_event: "start" },
    });
    await once(shell.stdout, "data");
    shell.kill("SIGKILL");
    expect(String(await once(shell.stdout, "data"))).toBe("exited\n");
  },
);
