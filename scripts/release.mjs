import { resolve } from "node:path";
import { giveUp, run, setUp } from "./setup.mjs";

/**
 * Why installers can't carry this address, or nothing when they can: whoever sits between could read and change all
 * that passes unencrypted.
 * @param {string} name
 * @param {string | undefined} address
 */
export function whyUnfit(name, address) {
  if (!address) return `Set ${name} first: it goes into the installers (README, "Releasing").`;
  if (!URL.canParse(address)) return `${name} is no address: "${address}".`;
  const { protocol, hostname } = new URL(address);
  const isThisMachine = ["localhost", "127.0.0.1", "[::1]"].includes(hostname);
  if (protocol === "https:" || (protocol === "http:" && isThisMachine)) return undefined;
  return `${name} must begin with https:// unless it names this machine: "${address}".`;
}

if (process.argv[1] === import.meta.filename) {
  process.chdir(resolve(import.meta.dirname, ".."));
  for (const name of ["KAVLO_API_URL", "KAVLO_UPDATE_URL"]) {
    const reason = whyUnfit(name, process.env[name]);
    if (reason) giveUp(reason);
  }
  await setUp({ standIn: false });
  for (const [command, ...args] of [
    ["node", "scripts/build.mjs", "page", "host", "reader", "writer", "bridge"],
    ["npx", "--yes", "electron-builder@26.18.1", "--publish", "never"],
  ]) {
    const { code } = await run(command, args);
    if (code !== 0) process.exit(code);
  }
}
