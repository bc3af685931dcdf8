import { isIPv6 } from "node:net";

/**
 * Whose line a request came over. The server listens to its own machine alone, so the proxy before it says so, last in this
 * header: what stands before that the sender may have made up. Nobody knows it without a proxy.
 */
export function networkOf(forwardedFor: string | string[] | undefined): string | undefined {
  const address = String(forwardedFor ?? "")
    .split(",")
    .at(-1)!
    .trim()
    .replace(/^::ffff:(?=\d+\.)/i, "");
  if (!isIPv6(address)) return address || undefined;
  // Everybody has as many of these as he likes. The first half names his line.
  const [first, last] = address.toLowerCase().split("::");
  const [before, after] = [first, last].map((groups) => (groups ? groups.split(":") : []));
  const zeros = Array(8 - before.length - after.length).fill("0");
  return [...before, ...zeros, ...after].slice(0, 4).join(":");
}
