/** An element with its attributes as they are written, and what it encloses. */
export interface Element {
  tag: string;
  content: string;
}

/** All elements of a name. None of them may enclose another of its name. */
export function elements(name: string, xml: string): Element[] {
  const pattern = new RegExp(`<${name}((?:\\s[^>]*?)?)(?:/>|>(.*?)</${name}>)`, "gs");
  return Array.from(xml.matchAll(pattern), ([, tag, content = ""]) => ({ tag, content }));
}

export const attribute = (tag: string, name: string): string =>
  new RegExp(`\\s${name}=(["'])(.*?)\\1`).exec(tag)?.[2] ?? "";

const NAMED: Record<string, string> = { amp: "&", lt: "<", gt: ">", quot: '"', apos: "'" };

export const decode = (text: string): string =>
  text.replace(/&(?:#(\d+)|#x([\da-f]+)|(\w+));/gi, (written, decimal, hexadecimal, name) =>
    name
      ? (NAMED[name] ?? written)
      : String.fromCodePoint(decimal ? Number(decimal) : Number.parseInt(hexadecimal, 16)),
  );

/** What is read of a text whose parts have formats of their own, without the hints on how to pronounce it. */
export const textOf = (xml: string): string =>
  elements("t", xml.replace(/<rPh.*?<\/rPh>/gs, ""))
    .map(({ content }) => decode(content))
    .join("");
