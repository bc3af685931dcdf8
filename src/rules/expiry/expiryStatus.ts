import type { DscStatus } from "@/contract/constants/dsc";

const DAY_MS = 24 * 60 * 60 * 1000;
/** Long enough to order a renewal. */
const SOON_DAYS = 30;

/** How a certificate or a licence stands on a day. It is good up to the end of its last day. */
export function expiryStatus(expiryDate: string, today: string): DscStatus {
  if (expiryDate < today) return "Expired";
  return Date.parse(expiryDate) - Date.parse(today) <= SOON_DAYS * DAY_MS ? "Expiring soon" : "Active";
}
