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

/** Hands a text to the instance that holds the lock; waits a moment for one that is only just starting. */
const handOver = `
const [address, text, pid] = process.argv.slice(1);
const alive = () => { try { process.kill(Number(pid), 0); return true; } catch { return false; } };
const attempt = (left) => {
  const socket = require("node:net").connect(address, () => socket.end(text));
  socket.on("close", (failed) => { if (!failed) process.exit(0); });
  socket.on("error", () => (left > 0 && alive() ? setTimeout(attempt, 50, left - 1) : process.exit(1)));
};
attempt(10);`;

/**
 * One instance a data folder. The file in it tells that somebody holds the lock, the socket whether it still runs:
 * the number of a process alone may have passed to another program.
 */
export function takeInstanceLock(
  dataFolder: string,
  data: unknown,
  onSecond: (start: SecondStart) => void,
): boolean {
  mkdirSync(dataFolder, { recursive: true });
  const file = join(dataFolder, "instance");
  // Not inside the folder: the path of a socket may have a hundred characters only.
  const address = join(
    tmpdir(),
    `${createHash("sha256").update(dataFolder).digest("hex").slice(0, 24)}.instance`,
  );
  const own = String(process.pid);

  try {
    writeFileSync(file, own, { flag: "wx" });
  } catch {
    const second: SecondStart = { argv: process.argv, workingDirectory: process.cwd(), additionalData: data };
    const holder = readFileSync(file, "utf8");
    const told = spawnSync(process.execPath, ["-e", handOver, address, JSON.stringify(second), holder]);
    if (told.status === 0) return false;
    writeFileSync(file, own);
  }

  rmSync(address, { force: true });
  const server = createServer({ allowHalfOpen: true }, async (socket) => {
    let text = "";
    for await (const chunk of socket) text += chunk;
    socket.end();
    onSecond(JSON.parse(text));
  });
  server.listen(address).unref();
  process.once("exit", () => {
    rmSync(file, { force: true });
    rmSync(address, { force: true });
  });
  return true;
}
