/** "Auto": the login uses the portal's standard link. "Manual": it has a link of its own, or none. */
export const linkStatuses = ["Manual", "Auto"] as const;
export type LinkStatus = (typeof linkStatuses)[number];
