import type { AttendanceGeo } from "@/contract/attendance";
import type { OfficeLocation } from "@/contract/choices/settings";

const EARTH_METERS = 6_371_000;

interface Point {
  lat: number;
  lng: number;
}

/** As the crow flies. */
export function metersBetween(one: Point, other: Point): number {
  const inRadians = (degrees: number) => (degrees * Math.PI) / 180;
  const half = (a: number, b: number) => Math.sin(inRadians(a - b) / 2) ** 2;
  const across = Math.cos(inRadians(one.lat)) * Math.cos(inRadians(other.lat));
  const chord = half(one.lat, other.lat) + across * half(one.lng, other.lng);
  return Math.round(2 * EARTH_METERS * Math.asin(Math.sqrt(Math.min(1, chord))));
}

/** Where a punch was made: at the firm's office, or from home. Nothing without both coordinates. */
export function placeOf({ lat, lng }: Partial<Point>, office: OfficeLocation | null): AttendanceGeo | null {
  if (lat === undefined || lng === undefined) return null;
  const place = { lat, lng, address: null };
  if (!office) return { ...place, workLocation: "unknown", distanceMeters: null };
  const distanceMeters = metersBetween({ lat, lng }, office);
  return distanceMeters <= office.radiusMeters
    ? { ...place, address: office.address, workLocation: "office", distanceMeters }
    : { ...place, workLocation: "home", distanceMeters };
}
