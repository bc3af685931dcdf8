/** Converts a text to a part of a file name, such as "abc-pvt-ltd". A text in another script becomes empty. */
export const slugify = (text: string): string =>
  text
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, "-")
    .replace(/^-|-$/g, "");
