/** How a client password came to its portal. */
export const linkStatuses = ["Manual", "Auto"] as const;
export type LinkStatus = (typeof linkStatuses)[number];
