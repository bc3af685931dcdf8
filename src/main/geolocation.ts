import { net } from "electron";
import type { ApproxLocation } from "@/bridge/channels";
import { handle } from "./handle";

/** Set while building: what the installed app asks. */
declare const BUILT_GEOLOCATION_URL: string;

/** A service that knows roughly where the caller's internet address is. Without one there is no location. */
const service = process.env.KAVLO_GEOLOCATION_URL || BUILT_GEOLOCATION_URL;
const TIMEOUT_MS = 2000;

/** Punching in doesn't wait for it: whatever goes wrong, there is no location. */
export async function getApproxLocation(): Promise<ApproxLocation | null> {
  if (!service) return null;
  try {
    const response = await net.fetch(`${service}/json/?fields=status,lat,lon`, {
      // A kept answer would name the place of last time.
      cache: "no-store",
      credentials: "omit",
      signal: AbortSignal.timeout(TIMEOUT_MS),
    });
    if (!response.ok) return null;
    const { status, lat, lon } = (await response.json()) as Record<string, unknown>;
    return status === "success" && typeof lat === "number" && typeof lon === "number"
      ? { lat, lng: lon }
      : null;
  } catch {
    return null;
  }
}

export function registerGeolocationIpc(): void {
  handle("geolocation:getApproxLocation", getApproxLocation, null);
}
