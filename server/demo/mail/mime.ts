import addressparser, { type Address } from "nodemailer/lib/addressparser";

/** One part of a mail, or the whole of it. Its bytes are kept as letters, one each. */
export interface Part {
  /** As they stand, with the empty line below. */
  head: string;
  body: string;
  children: Part[];
}

export function parsePart(source: string): Part {
  const end = source.startsWith("\r\n") ? 0 : source.indexOf("\r\n\r\n") + 2;
  const head = source.slice(0, end + 2);
  const body = source.slice(end + 2);
  const { value, params } = headerOf(head, "content-type");
  if (!value.startsWith("multipart/")) return { head, body, children: [] };
  const between = `\r\n${body}`.split(`\r\n--${params.get("boundary")}`).slice(1, -1);
  return { head, body, children: between.map((part) => parsePart(part.slice(part.indexOf("\r\n") + 2))) };
}

export function lineOf(head: string, name: string): string | undefined {
  const unfolded = head.replace(/\r\n(?=[ \t])/g, "");
  return unfolded.match(new RegExp(`^${name}: *(.*)$`, "im"))?.[1].trim();
}

function headerOf(head: string, name: string) {
  const [value = "", ...rest] = (lineOf(head, name) ?? "").split(/; */);
  const params = rest.flatMap((param) => {
    const [, key, quoted, plain] = param.match(/^([^=]+)=(?:"(.*)"|(.*))$/) ?? [];
    return key ? [[key.toLowerCase(), quoted ?? plain] as const] : [];
  });
  return { value: value.toLowerCase(), params: new Map(params) };
}

export const quoted = (text: string | undefined): string =>
  text === undefined ? "NIL" : `"${text.replace(/[\\"]/g, "\\$&")}"`;

const listed = (params: Map<string, string>) =>
  params.size > 0 ? `(${[...params].flat().map(quoted).join(" ")})` : "NIL";

/** What a mail is made of, as IMAP tells it. */
export function structureOf({ head, body, children }: Part): string {
  const { value, params } = headerOf(head, "content-type");
  const [type, subtype] = (value || "text/plain").split("/");
  if (children.length > 0)
    return `(${children.map(structureOf).join("")} ${quoted(subtype.toUpperCase())} ${listed(params)} NIL NIL NIL)`;
  const disposition = headerOf(head, "content-disposition");
  // In capitals, as the large providers have it.
  return `(${[
    quoted(type.toUpperCase()),
    quoted(subtype.toUpperCase()),
    listed(params),
    quoted(lineOf(head, "content-id")),
    "NIL",
    quoted((lineOf(head, "content-transfer-encoding") ?? "7bit").toUpperCase()),
    body.length,
    ...(type === "text" ? [body.split("\r\n").length] : []),
    "NIL",
    disposition.value ? `(${quoted(disposition.value.toUpperCase())} ${listed(disposition.params)})` : "NIL",
    "NIL",
    "NIL",
  ].join(" ")})`;
}

/** Who wrote to whom, when and about what, as IMAP tells it. */
export function envelopeOf(head: string): string {
  const people = (name: string) => {
    const written = (entry: Address): string => {
      if (entry.group) {
        const inner = entry.group.map(written).join("");
        return `(NIL NIL ${quoted(entry.name)} NIL)${inner}(NIL NIL NIL NIL)`;
      }
      const [box, host] = entry.address.split("@");
      return `(${quoted(entry.name || undefined)} NIL ${quoted(box)} ${quoted(host)})`;
    };
    const each = addressparser(lineOf(head, name) ?? "").map(written);
    return each.length > 0 ? `(${each.join("")})` : "NIL";
  };
  const from = people("from");
  return `(${[
    quoted(lineOf(head, "date")),
    quoted(lineOf(head, "subject")),
    from,
    from,
    lineOf(head, "reply-to") ? people("reply-to") : from,
    people("to"),
    people("cc"),
    "NIL",
    quoted(lineOf(head, "in-reply-to")),
    quoted(lineOf(head, "message-id")),
  ].join(" ")})`;
}

/** What stands under "1.2", "1.2.MIME", "HEADER" or "TEXT"; the whole mail without a name. */
export function sectionOf(mail: Part, name: string): string {
  if (name === "") return mail.head + mail.body;
  if (name === "HEADER") return mail.head;
  if (name === "TEXT") return mail.body;
  const [, fields] = name.match(/^HEADER\.FIELDS \((.*)\)$/) ?? [];
  if (fields) {
    const lines = fields.split(" ").flatMap((field) => {
      const value = lineOf(mail.head, field.replaceAll('"', ""));
      return value === undefined ? [] : [`${field}: ${value}\r\n`];
    });
    return `${lines.join("")}\r\n`;
  }
  const numbers = name.replace(/\.MIME$/, "").split(".");
  let part: Part | undefined = mail;
  for (const number of numbers) {
    part = part?.children.length ? part.children[Number(number) - 1] : number === "1" ? part : undefined;
  }
  return (name.endsWith(".MIME") ? part?.head : part?.body) ?? "";
}
