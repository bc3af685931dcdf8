import { spawnSync } from "node:child_process";
import { createHash } from "node:crypto";
import { mkdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { createServer } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";

export interface SecondStart {
  argv: string[];
  workingDirectory: string;
  additionalData: unknown;
}

/**
 * Sends a text to the running instance. Tries for half a second, because that instance may still be starting. The script
 * runs in another process, because Electron's lock is acquired synchronously and Node has no synchronous sockets.
 */
const SEND_SCRIPT = `
const [socketPath, text, pid] = process.argv.slice(1);
const isRunning = () => { try { process.kill(Number(pid), 0); return true; } catch { return false; } };
const send = (retries) => {
  const socket = require("node:net").connect(socketPath, () => socket.end(text));
  socket.on("close", (hasFailed) => { if (!hasFailed) process.exit(0); });
  socket.on("error", () => (retries > 0 && isRunning() ? setTimeout(send, 50, retries - 1) : process.exit(1)));
};
send(10);`;

/**
 * Returns false if another instance uses the data folder. That instance gets the arguments of this start.
 *
 * The lock file contains the process id of the running instance. After a crash, the file is still there, and another
 * program may have the same process id. So an instance is only running if it accepts connections to its socket.
 */
export function acquireInstanceLock(
  dataFolder: string,
  additionalData: unknown,
  onSecondStart: (start: SecondStart) => void,
): boolean {
  mkdirSync(dataFolder, { recursive: true });
  const lockFile = join(dataFolder, "instance");
  // The socket isn't in the data folder, because its path can't be longer than about a hundred characters.
  const socketPath = join(
    tmpdir(),
    `${createHash("sha256").update(dataFolder).digest("hex").slice(0, 24)}.instance`,
  );
  const ownPid = String(process.pid);

  try {
    writeFileSync(lockFile, ownPid, { flag: "wx" });
  } catch {
    const secondStart: SecondStart = {
      argv: process.argv,
      workingDirectory: process.cwd(),
      additionalData,
    };
    const holderPid = readFileSync(lockFile, "utf8");
    const sender = spawnSync(process.execPath, [
      "-e",
      SEND_SCRIPT,
      socketPath,
      JSON.stringify(secondStart),
      holderPid,
    ]);
    if (sender.status === 0) return false;
    writeFileSync(lockFile, ownPid);
  }

  rmSync(socketPath, { force: true });
  const server = createServer({ allowHalfOpen: true }, async (socket) => {
    let text = "";
    for await (const chunk of socket) text += chunk;
    socket.end();
    onSecondStart(JSON.parse(text));
  });
  server.listen(socketPath).unref();
  process.once("exit", () => {
    rmSync(lockFile, { force: true });
    rmSync(socketPath, { force: true });
  });
  return true;
}
