/** Which records a permission covers: all, those of the user's team, or only the user's own. */
export const roleGrantScopes = ["all", "team", "own"] as const;
export type RoleGrantScope = (typeof roleGrantScopes)[number];

export const overrideEffects = ["grant", "revoke"] as const;
