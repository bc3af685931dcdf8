/** Neighbouring colours are easy to distinguish, also for colour-blind users. */
const PALETTE = ["blue", "orange", "teal", "amber", "pink", "green", "purple", "red"] as const;

/** The category of services and tasks without one. */
export const UNCATEGORIZED = "Others";

/** A category's colour in all calendars. It is calculated from the name, so it is the same for all users. */
export function categoryHue(category: string): (typeof PALETTE)[number] {
  let hash = 0;
  for (let i = 0; i < category.length; i++) hash = (Math.imul(hash, 31) + category.charCodeAt(i)) | 0;
  return PALETTE[Math.abs(hash) % PALETTE.length];
}
