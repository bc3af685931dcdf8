import type { AttendanceGeo } from "@/contract/attendance";
import type { OfficeLocation } from "@/contract/constants/settings";

const EARTH_METERS = 6_371_000;

interface Coordinates {
  lat: number;
  lng: number;
}

/** Uses the haversine formula. */
export function distanceInMeters(one: Coordinates, other: Coordinates): number {
  const inRadians = (degrees: number) => (degrees * Math.PI) / 180;
  const half = (a: number, b: number) => Math.sin(inRadians(a - b) / 2) ** 2;
  const cosines = Math.cos(inRadians(one.lat)) * Math.cos(inRadians(other.lat));
  const chord = half(one.lat, other.lat) + cosines * half(one.lng, other.lng);
  return Math.round(2 * EARTH_METERS * Math.asin(Math.sqrt(Math.min(1, chord))));
}

/** Where an employee punched in or out. Outside the office radius it counts as home. Null without coordinates. */
export function punchLocation(
  { lat, lng }: Partial<Coordinates>,
  office: OfficeLocation | null,
): AttendanceGeo | null {
  if (lat === undefined || lng === undefined) return null;
  const place = { lat, lng, address: null };
  if (!office) return { ...place, workLocation: "unknown", distanceMeters: null };
  const distanceMeters = distanceInMeters({ lat, lng }, office);
  return distanceMeters <= office.radiusMeters
    ? { ...place, address: office.address, workLocation: "office", distanceMeters }
    : { ...place, workLocation: "home", distanceMeters };
}
