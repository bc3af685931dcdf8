/**
 * Joins class names and skips missing ones. If two classes set the same property, both remain, so callers should only
 * add classes for the layout.
 */
export const cn = (...names: (string | false | null | undefined)[]) => names.filter(Boolean).join(" ");
