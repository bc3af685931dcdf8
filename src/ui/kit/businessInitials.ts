/** The first two letters of a business's name, for its avatar. */
export const businessInitials = (name: string): string => name.slice(0, 2).toUpperCase();
