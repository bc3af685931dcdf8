import type { Database } from "./database";

/**
 * What stored records need when their shape changes, oldest first. A file remembers how many it has had, so a step
 * is never changed or removed once it has been released.
 */
export const upgrades: ((database: Database) => void)[] = [];
