/** Neighbours differ clearly, also for those who see few colours. */
const PALETTE = ["blue", "orange", "teal", "amber", "pink", "green", "purple", "red"] as const;

/** What has no category counts among these. */
export const UNCATEGORIZED = "Others";

/** The colour of a category in every calendar, on every machine. */
export function categoryHue(category: string): (typeof PALETTE)[number] {
  let hash = 0;
  for (let i = 0; i < category.length; i++) hash = (Math.imul(hash, 31) + category.charCodeAt(i)) | 0;
  return PALETTE[Math.abs(hash) % PALETTE.length];
}
