import { isIPv6 } from "node:net";

/**
 * Identifies the network from which a request was sent: by the IPv4 address, or by the first half of the IPv6 address.
 * Only the last address in the header "x-forwarded-for" is reliable, because the reverse proxy adds it. The caller may
 * have invented the others. Returns undefined without a reverse proxy.
 */
export function getCallerNetwork(forwardedFor: string | string[] | undefined): string | undefined {
  const address = String(forwardedFor ?? "")
    .split(",")
    .at(-1)!
    .trim()
    .replace(/^::ffff:(?=\d+\.)/i, "");
  if (!isIPv6(address)) return address || undefined;
  // The second half can be any number that the caller chooses.
  const [beforeGap, afterGap] = address.toLowerCase().split("::");
  const [firstGroups, lastGroups] = [beforeGap, afterGap].map((groups) => (groups ? groups.split(":") : []));
  const zeros = Array(8 - firstGroups.length - lastGroups.length).fill("0");
  return [...firstGroups, ...zeros, ...lastGroups].slice(0, 4).join(":");
}
