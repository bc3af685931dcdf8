import { net } from "electron";
import type { ApproxLocation } from "@/bridge/channels";
import { handleRequest } from "./handleRequest";

/** The geolocation service of the installed app. The build replaces this name by the URL. */
declare const BUILT_GEOLOCATION_URL: string;

/** A service that estimates the location of the caller's IP address. Empty when there is none. */
const serviceUrl = process.env.KAVLO_GEOLOCATION_URL || BUILT_GEOLOCATION_URL;
const TIMEOUT_MS = 2000;

/** Returns null after any failure, because employees can punch in without a location. */
export async function getApproxLocation(): Promise<ApproxLocation | null> {
  if (!serviceUrl) return null;
  try {
    const response = await net.fetch(`${serviceUrl}/json/?fields=status,lat,lon`, {
      // A cached answer could contain an earlier location.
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
  handleRequest("geolocation:getApproxLocation", getApproxLocation, null);
}
