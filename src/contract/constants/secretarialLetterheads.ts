export const LETTERHEAD_LAYOUTS = ["center", "left", "footer"] as const;
export type LetterheadLayout = (typeof LETTERHEAD_LAYOUTS)[number];
