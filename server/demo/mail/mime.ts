import addressparser, { type Address } from "nodemailer/lib/addressparser";

/** A mail, or one part of it. Each character of its strings is one byte (latin1). */
export interface MimePart {
  /** All headers, and the empty line after them. */
  headerText: string;
  body: string;
  children: MimePart[];
}

export function parseMimePart(source: string): MimePart {
  const headersEnd = source.startsWith("\r\n") ? 0 : source.indexOf("\r\n\r\n") + 2;
  const headerText = source.slice(0, headersEnd + 2);
  const body = source.slice(headersEnd + 2);
  const { value, parameters } = parseHeader(headerText, "content-type");
  if (!value.startsWith("multipart/")) return { headerText, body, children: [] };
  const childSources = `\r\n${body}`.split(`\r\n--${parameters.get("boundary")}`).slice(1, -1);
  return {
    headerText,
    body,
    children: childSources.map((child) => parseMimePart(child.slice(child.indexOf("\r\n") + 2))),
  };
}

export function getHeader(headerText: string, name: string): string | undefined {
  const unfolded = headerText.replace(/\r\n(?=[ \t])/g, "");
  return unfolded.match(new RegExp(`^${name}: *(.*)$`, "im"))?.[1].trim();
}

/** Splits "text/plain; charset=utf-8" into its value and parameters. */
function parseHeader(headerText: string, name: string) {
  const [value = "", ...rest] = (getHeader(headerText, name) ?? "").split(/; */);
  const parameters = rest.flatMap((parameter) => {
    const [, key, quotedValue, plainValue] = parameter.match(/^([^=]+)=(?:"(.*)"|(.*))$/) ?? [];
    return key ? [[key.toLowerCase(), quotedValue ?? plainValue] as const] : [];
  });
  return { value: value.toLowerCase(), parameters: new Map(parameters) };
}

/** Formats an IMAP string. */
export const quote = (text: string | undefined): string =>
  text === undefined ? "NIL" : `"${text.replace(/[\\"]/g, "\\$&")}"`;

const formatParameters = (parameters: Map<string, string>) =>
  parameters.size > 0 ? `(${[...parameters].flat().map(quote).join(" ")})` : "NIL";

/** Formats the IMAP item BODYSTRUCTURE, which describes the parts of a mail. */
export function formatBodyStructure({ headerText, body, children }: MimePart): string {
  const { value, parameters } = parseHeader(headerText, "content-type");
  const [type, subtype] = (value || "text/plain").split("/");
  if (children.length > 0)
    return `(${children.map(formatBodyStructure).join("")} ${quote(subtype.toUpperCase())} ${formatParameters(parameters)} NIL NIL NIL)`;
  const disposition = parseHeader(headerText, "content-disposition");
  // Large providers send these values in capitals.
  return `(${[
    quote(type.toUpperCase()),
    quote(subtype.toUpperCase()),
    formatParameters(parameters),
    quote(getHeader(headerText, "content-id")),
    "NIL",
    quote((getHeader(headerText, "content-transfer-encoding") ?? "7bit").toUpperCase()),
    body.length,
    ...(type === "text" ? [body.split("\r\n").length] : []),
    "NIL",
    disposition.value
      ? `(${quote(disposition.value.toUpperCase())} ${formatParameters(disposition.parameters)})`
      : "NIL",
    "NIL",
    "NIL",
  ].join(" ")})`;
}

/** Formats the IMAP item ENVELOPE: date, subject, sender and recipients. */
export function formatEnvelope(headerText: string): string {
  const formatAddressList = (name: string) => {
    const formatAddress = (entry: Address): string => {
      if (entry.group) {
        const members = entry.group.map(formatAddress).join("");
        return `(NIL NIL ${quote(entry.name)} NIL)${members}(NIL NIL NIL NIL)`;
      }
      const [localPart, host] = entry.address.split("@");
      return `(${quote(entry.name || undefined)} NIL ${quote(localPart)} ${quote(host)})`;
    };
    const addresses = addressparser(getHeader(headerText, name) ?? "").map(formatAddress);
    return addresses.length > 0 ? `(${addresses.join("")})` : "NIL";
  };
  const from = formatAddressList("from");
  return `(${[
    quote(getHeader(headerText, "date")),
    quote(getHeader(headerText, "subject")),
    from,
    from,
    getHeader(headerText, "reply-to") ? formatAddressList("reply-to") : from,
    formatAddressList("to"),
    formatAddressList("cc"),
    "NIL",
    quote(getHeader(headerText, "in-reply-to")),
    quote(getHeader(headerText, "message-id")),
  ].join(" ")})`;
}

/**
 * Returns a section of a mail, such as "1.2", "1.2.MIME", "HEADER" or "TEXT". An empty name stands for the whole mail.
 */
export function getSection(mail: MimePart, name: string): string {
  if (name === "") return mail.headerText + mail.body;
  if (name === "HEADER") return mail.headerText;
  if (name === "TEXT") return mail.body;
  const [, fields] = name.match(/^HEADER\.FIELDS \((.*)\)$/) ?? [];
  if (fields) {
    const lines = fields.split(" ").flatMap((field) => {
      const value = getHeader(mail.headerText, field.replaceAll('"', ""));
      return value === undefined ? [] : [`${field}: ${value}\r\n`];
    });
    return `${lines.join("")}\r\n`;
  }
  const numbers = name.replace(/\.MIME$/, "").split(".");
  let part: MimePart | undefined = mail;
  for (const number of numbers) {
    part = part?.children.length ? part.children[Number(number) - 1] : number === "1" ? part : undefined;
  }
  return (name.endsWith(".MIME") ? part?.headerText : part?.body) ?? "";
}
