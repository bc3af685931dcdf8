/** A text as part of a file's name: "abc-pvt-ltd". Nothing is left of one in other letters. */
export const slugify = (text: string): string =>
  text
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, "-")
    .replace(/^-|-$/g, "");
