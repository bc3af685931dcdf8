/** Joins class names and leaves out what is absent. It settles no conflicts: a caller's classes place, they don't restyle. */
export const cn = (...names: (string | false | null | undefined)[]) => names.filter(Boolean).join(" ");
