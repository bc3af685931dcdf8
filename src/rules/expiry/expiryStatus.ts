import type { DscStatus } from "@/contract/constants/dsc";

const DAY_MS = 24 * 60 * 60 * 1000;
/** This leaves enough time to order a renewal. */
const EXPIRING_SOON_DAYS = 30;

/** The status of a certificate or licence. It is still valid on its expiry date. */
export function expiryStatus(expiryDate: string, today: string): DscStatus {
  if (expiryDate < today) return "Expired";
  return Date.parse(expiryDate) - Date.parse(today) <= EXPIRING_SOON_DAYS * DAY_MS
    ? "Expiring soon"
    : "Active";
}
