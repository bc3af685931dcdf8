import type { FetchMessageObject, ImapFlow, MessageStructureObject as Part } from "imapflow";
import { simpleParser } from "mailparser";
import { detectExtension } from "nodemailer/lib/mime-funcs/mime-types";
import { removeDirectionMarks } from "@/contract/constants/files";
import type { EmailAttachment } from "@/contract/emailMessages";

/** A mail's parts that hold something: of a mail within the mail only the whole. */
const leavesOf = (part: Part): Part[] =>
  part.childNodes && part.type.startsWith("multipart/") ? part.childNodes.flatMap(leavesOf) : [part];

const numberOf = ({ part }: Part) => part ?? "1";
const nameOf = ({ dispositionParameters, parameters }: Part) => {
  const name = dispositionParameters?.filename ?? parameters?.name;
  return name && removeDirectionMarks(name);
};

const isText = (part: Part) =>
  ["text/plain", "text/html"].includes(part.type) && part.disposition !== "attachment" && !nameOf(part);
/** A logo that the text may show at its place. */
const isEmbedded = (part: Part) =>
  QUOTED_KINDS.test(part.type) &&
  part.id !== undefined &&
  part.disposition !== "attachment" &&
  sizeOf(part) <= PICTURES_BYTES;

/** Of a longer text the beginning is shown, and the whole is a file. */
const LONGEST_TEXT_BYTES = 2_000_000;
/** The parser takes a thousand parts, with those that hold others. */
const MOST_TEXTS = 400;

/** What is shown as text. Many texts in one mail come to as much as a long one: what follows so much is a file. */
function textsIn(structure: Part): Part[] {
  const bytes = new Map<string, number>();
  return leavesOf(structure)
    .filter(isText)
    .slice(0, MOST_TEXTS)
    .filter(({ type, size = 0 }) => {
      const before = bytes.get(type) ?? 0;
      bytes.set(type, before + size);
      return before < LONGEST_TEXT_BYTES;
    });
}

/** All that isn't shown as text. An attachment's place among them is what it is asked for by. */
function filesOf(structure: Part): Part[] {
  const texts = new Set(textsIn(structure));
  return leavesOf(structure).filter((part) => !texts.has(part) || (part.size ?? 0) > LONGEST_TEXT_BYTES);
}

export const hasAttachments = (structure: Part): boolean =>
  filesOf(structure).some((part) => !isEmbedded(part));

/** A long text has no name of its own, nor have many invitations and mails within a mail: saved, each shall still open. */
const fileNameOf = (part: Part, index: number) =>
  nameOf(part) ?? `${isText(part) ? "Message" : `attachment-${index}`}.${detectExtension(part.type)}`;

/** The number of an attachment within its mail, with what it is. */
export function findAttachment(structure: Part, index: number) {
  const part = filesOf(structure)[index];
  return part && { number: numberOf(part), filename: fileNameOf(part, index), contentType: part.type };
}

/** Lines of 76 letters stand for 57 bytes each. */
const sizeOf = ({ encoding, size = 0 }: Part) =>
  encoding?.toLowerCase() === "base64" ? Math.floor((size * 57) / 78) : size;

type Fetched = FetchMessageObject & { bodyStructure: Part };

/** Fetches some parts of each mail, with one command for all mails that are built alike. */
async function fetchParts(
  client: ImapFlow,
  mails: readonly Fetched[],
  partsOf: (mail: Fetched) => Part[],
  maxLength?: number,
): Promise<Map<number, Map<string, Buffer>>> {
  const alike = new Map<string, number[]>();
  for (const mail of mails) {
    const numbers = partsOf(mail).map(numberOf).join(" ");
    if (numbers) alike.set(numbers, [...(alike.get(numbers) ?? []), mail.uid]);
  }
  const contents = new Map<number, Map<string, Buffer>>();
  for (const [numbers, uids] of alike) {
    const bodyParts = numbers.split(" ").map((key) => (maxLength ? { key, start: 0, maxLength } : key));
    for (const { uid, bodyParts: found } of await client.fetchAll(
      uids.join(","),
      { bodyParts },
      { uid: true },
    )) {
      contents.set(uid, found ?? new Map());
    }
  }
  return contents;
}

const bytesOf = (encoding: string, content: Buffer): Buffer => {
  if (encoding === "base64") return Buffer.from(content.toString("latin1"), "base64");
  if (encoding !== "quoted-printable") return content;
  const text = content.toString("latin1").replace(/=\r\n/g, "");
  return Buffer.from(
    text.replace(/=([0-9a-f]{2})/gi, (_, code) => String.fromCharCode(Number.parseInt(code, 16))),
    "latin1",
  );
};

/** What a text is written in that doesn't say so. It may end within a letter: lists read the beginning alone. */
function likelyCharset(bytes: Buffer): string {
  try {
    new TextDecoder("utf-8", { fatal: true }).decode(bytes, { stream: true });
    return "utf-8";
  } catch {
    return "windows-1252";
  }
}

/** Some servers say ASCII for those who say nothing. */
const charsetOf = ({ parameters, encoding = "" }: Part, content: Buffer): string =>
  parameters?.charset && !/^(us-)?ascii$/i.test(parameters.charset)
    ? parameters.charset
    : likelyCharset(bytesOf(encoding.toLowerCase(), content));

const HEAD = ["subject", "from", "reply-to", "to", "cc"];

/** Reads the heads anew in which the mail client, which takes all for UTF-8, has lost letters. */
export async function repairHeaders(client: ImapFlow, mails: readonly FetchMessageObject[]): Promise<void> {
  const spoilt = new Map(
    mails.flatMap(({ uid, envelope }) =>
      envelope && JSON.stringify(envelope).includes("\uFFFD") ? [[uid, envelope]] : [],
    ),
  );
  if (spoilt.size === 0) return;
  const uids = [...spoilt.keys()].join(",");
  for (const { uid, headers = Buffer.alloc(0) } of await client.fetchAll(
    uids,
    { headers: HEAD },
    { uid: true },
  )) {
    const head = new TextDecoder(likelyCharset(headers)).decode(headers);
    const { subject, from, replyTo, to, cc } = await simpleParser(head);
    const people = (given: typeof to) => [given ?? []].flat().flatMap(({ value }) => value);
    Object.assign(spoilt.get(uid)!, {
      subject,
      from: people(from),
      replyTo: people(replyTo),
      to: people(to),
      cc: people(cc),
    });
  }
}

/** A mail that is nothing but these texts, built as in the whole one: the parser tells what is the same said twice. */
function textsOf(part: Part, contents: ReadonlyMap<string, Buffer>): Buffer {
  const write = (type: string, parameters: Record<string, string | undefined>, encoding = "7bit") => {
    const given = Object.entries(parameters).flatMap(([name, value]) =>
      value ? [`; ${name}="${value}"`] : [],
    );
    return Buffer.from(
      `Content-Type: ${type}${given.join("")}\r\nContent-Transfer-Encoding: ${encoding}\r\n\r\n`,
    );
  };
  if (part.childNodes) {
    const boundary = `part-${numberOf(part)}-${part.childNodes.length}`;
    const children = part.childNodes
      .filter((child) => leavesOf(child).some((leaf) => contents.has(numberOf(leaf))))
      .flatMap((child) => [Buffer.from(`\r\n--${boundary}\r\n`), textsOf(child, contents)]);
    return Buffer.concat([
      write(part.type, { boundary }),
      ...children,
      Buffer.from(`\r\n--${boundary}--\r\n`),
    ]);
  }
  const { format, delsp } = part.parameters ?? {};
  // Mail servers answer NIL for an empty part, and for a mail that has just gone.
  const content = contents.get(numberOf(part)) || Buffer.alloc(0);
  const parameters = { charset: charsetOf(part, content), format, delsp };
  return Buffer.concat([write(part.type, parameters, part.encoding), content]);
}

const SNIPPET_BYTES = 4096;
const SNIPPET_LENGTH = 200;
/** What mail programs, and the parser, write for a picture and after the words of a link. */
const ADDRESSES = /\[image: [^\]]*\]?|[[<](?:(?:cid|data|https?|tel):|[^[\]<>\s]*@)[^[\]<>\s]*[\]>]?/gi;

/** How each mail begins, by its uid. */
export async function fetchSnippets(
  client: ImapFlow,
  mails: readonly Fetched[],
): Promise<Map<number, string>> {
  const first = ({ bodyStructure }: Fetched) => textsIn(bodyStructure).slice(0, 1);
  const contents = await fetchParts(client, mails, first, SNIPPET_BYTES);
  const entries = mails.map(async (mail) => {
    const [part] = first(mail);
    if (!part) return [mail.uid, ""] as const;
    const { text = "" } = await simpleParser(textsOf(part, contents.get(mail.uid) ?? new Map()), {
      skipTextToHtml: true,
    });
    const words = text.replace(ADDRESSES, "").replace(/\s+/g, " ").trim();
    return [mail.uid, words.slice(0, SNIPPET_LENGTH)] as const;
  });
  return new Map(await Promise.all(entries));
}

export interface MailContent {
  bodyText?: string;
  bodyHtml?: string;
  attachments: EmailAttachment[];
}

const EMBEDDED = /\bcid:([^"'\s)>]+)/gi;

/**
 * So much of pictures comes with a mail's text, each time that it shows them: whoever wants to read doesn't wait for photos,
 * and whoever passes the mail on can't quote more.
 */
const PICTURES_BYTES = 100_000;
/** Beside a long text there is less room to quote. Nobody misses a logo, which is smaller than this, but a photo. */
const LOGO_BYTES = 20_000;
/** Of other pictures, such as scans, nothing would be left in an answer: it is cleaned. */
const QUOTED_KINDS = /^image\/(png|gif|jpe?g|webp)$/;

/** The pictures that come with a text: the smallest that it shows, as many as can be quoted. */
function picturesWith(html: string, structure: Part): Part[] {
  const times = new Map<string, number>();
  for (const [, id] of html.matchAll(EMBEDDED)) {
    times.set(plain(id), (times.get(plain(id)) ?? 0) + 1);
  }
  // Several may have one id: the text shows the last of them.
  const byId = new Map(filesOf(structure).map((part) => [withoutBrackets(part.id ?? ""), part]));
  const smallestFirst = [...byId].sort(([, one], [, other]) => sizeOf(one) - sizeOf(other));
  let room = PICTURES_BYTES;
  return smallestFirst.flatMap(([id, part]) => {
    const bytes = (times.get(id) ?? 0) * sizeOf(part);
    const beside = sizeOf(part) > LOGO_BYTES ? html.length : 0;
    if (!bytes || !QUOTED_KINDS.test(part.type) || bytes + beside > room) return [];
    room -= bytes;
    return part;
  });
}

/** What each mail says, by its uid, with the logos that its text shows. Larger pictures are among its attachments. */
export async function fetchContents(
  client: ImapFlow,
  mails: readonly Fetched[],
): Promise<Map<number, MailContent>> {
  const textParts = ({ bodyStructure }: Fetched) => textsIn(bodyStructure);
  const texts = await fetchParts(client, mails, textParts, LONGEST_TEXT_BYTES);
  const read = new Map(
    await Promise.all(
      mails.map(async ({ uid, bodyStructure }) => {
        const source = textsOf(bodyStructure, texts.get(uid) ?? new Map());
        const hasHtml = textsIn(bodyStructure).some(({ type }) => type === "text/html");
        // A newsletter of some megabytes would hold up the whole server while a text is made of it that nobody reads.
        const options = { skipHtmlToText: true, skipTextToHtml: !hasHtml };
        return [uid, await simpleParser(source, options)] as const;
      }),
    ),
  );
  const shownIn = new Map(
    mails.map(({ uid, bodyStructure }) => [uid, picturesWith(read.get(uid)?.html || "", bodyStructure)]),
  );
  const pictures = await fetchParts(client, mails, ({ uid }) => shownIn.get(uid)!);

  return new Map(
    mails.map(({ uid, bodyStructure }) => {
      const { text, html } = read.get(uid)!;
      const shown = shownIn.get(uid)!;
      const files = filesOf(bodyStructure);
      const addresses = new Map(
        files.flatMap((part, index) => {
          if (!part.id || !part.type.startsWith("image/")) return [];
          const address = shown.includes(part)
            ? dataAddressOf(part, pictures.get(uid)?.get(numberOf(part)))
            : `attachment:${index}`;
          return [[withoutBrackets(part.id), address]];
        }),
      );
      const attachments = files.flatMap((part, index) =>
        shown.includes(part)
          ? []
          : [{ index, filename: fileNameOf(part, index), contentType: part.type, size: sizeOf(part) }],
      );
      const bodyHtml = html
        ? html.replace(EMBEDDED, (link, id) => addresses.get(plain(id)) ?? link)
        : undefined;
      return [uid, { bodyText: text || undefined, bodyHtml, attachments }];
    }),
  );
}

const withoutBrackets = (id: string) => id.replace(/^<|>$/g, "");
/** Some write an id as part of an address: "logo%40mail". */
const plain = (id: string) => id.replace(/%40/g, "@").replace(/&amp;/g, "&");

function dataAddressOf({ type, encoding }: Part, content: Buffer | undefined): string {
  const isBase64 = encoding?.toLowerCase() === "base64";
  const base64 = isBase64 ? content?.toString("latin1").replace(/\s/g, "") : content?.toString("base64");
  return `data:${type};base64,${base64 ?? ""}`;
}
