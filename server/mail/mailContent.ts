import type { FetchMessageObject, ImapFlow, MessageStructureObject as Part } from "imapflow";
import { simpleParser } from "mailparser";
import { detectExtension } from "nodemailer/lib/mime-funcs/mime-types";
import { removeDirectionMarks } from "@/contract/constants/files";
import type { EmailAttachment } from "@/contract/emailMessages";

/** Lists the parts that contain no further parts. An attached mail counts as one part. */
const listLeafParts = (part: Part): Part[] =>
  part.childNodes && part.type.startsWith("multipart/") ? part.childNodes.flatMap(listLeafParts) : [part];

/** The number by which the mail server finds the part, such as "1.2". A mail with a single part has no numbers. */
const partNumber = ({ part }: Part) => part ?? "1";
const partFilename = ({ dispositionParameters, parameters }: Part) => {
  const name = dispositionParameters?.filename ?? parameters?.name;
  return name && removeDirectionMarks(name);
};

const isTextPart = (part: Part) =>
  ["text/plain", "text/html"].includes(part.type) && part.disposition !== "attachment" && !partFilename(part);
/** Whether the text may show the part as an image, such as a logo. */
const isInlineImage = (part: Part) =>
  QUOTABLE_IMAGE_TYPES.test(part.type) &&
  part.id !== undefined &&
  part.disposition !== "attachment" &&
  decodedSize(part) <= MAX_INLINE_IMAGE_BYTES;

/** Only the start of a longer text is shown. The complete text is an attachment. */
const MAX_TEXT_BYTES = 2_000_000;
/**
 * The parser accepts at most 1000 parts. That includes the parts that only contain other parts, and there can be one
 * for each text.
 */
const MAX_TEXT_PARTS = 400;

/** Lists the parts that are shown as text, until their total size reaches the limit. Later texts are attachments. */
function listTextParts(structure: Part): Part[] {
  const bytesByType = new Map<string, number>();
  return listLeafParts(structure)
    .filter(isTextPart)
    .slice(0, MAX_TEXT_PARTS)
    .filter(({ type, size = 0 }) => {
      const previousBytes = bytesByType.get(type) ?? 0;
      bytesByType.set(type, previousBytes + size);
      return previousBytes < MAX_TEXT_BYTES;
    });
}

/**
 * Lists all parts that aren't completely shown as text. The app requests an attachment by its index in this list, so
 * the list also contains the images that the text shows.
 */
function listFileParts(structure: Part): Part[] {
  const textParts = new Set(listTextParts(structure));
  return listLeafParts(structure).filter((part) => !textParts.has(part) || (part.size ?? 0) > MAX_TEXT_BYTES);
}

export const hasAttachments = (structure: Part): boolean =>
  listFileParts(structure).some((part) => !isInlineImage(part));

/** Long texts, attached mails and many invitations have no file name. They get one, so that the saved file opens. */
const attachmentName = (part: Part, index: number) =>
  partFilename(part) ??
  `${isTextPart(part) ? "Message" : `attachment-${index}`}.${detectExtension(part.type)}`;

/** `index` is the index that the app received with the mail's attachments. */
export function findAttachment(structure: Part, index: number) {
  const part = listFileParts(structure)[index];
  return part && { number: partNumber(part), filename: attachmentName(part, index), contentType: part.type };
}

/** In base64, a line of 78 characters, including its line break, encodes 57 bytes. */
const decodedSize = ({ encoding, size = 0 }: Part) =>
  encoding?.toLowerCase() === "base64" ? Math.floor((size * 57) / 78) : size;

type FetchedMail = FetchMessageObject & { bodyStructure: Part };

/**
 * Fetches some parts of each mail, with a single command for all mails with the same part numbers. Returns the content
 * of the parts by the mail's uid and the part's number.
 */
async function fetchParts(
  client: ImapFlow,
  mails: readonly FetchedMail[],
  selectParts: (mail: FetchedMail) => Part[],
  maxLength?: number,
): Promise<Map<number, Map<string, Buffer>>> {
  const uidsByPartNumbers = new Map<string, number[]>();
  for (const mail of mails) {
    const numbers = selectParts(mail).map(partNumber).join(" ");
    if (numbers) uidsByPartNumbers.set(numbers, [...(uidsByPartNumbers.get(numbers) ?? []), mail.uid]);
  }
  const contents = new Map<number, Map<string, Buffer>>();
  for (const [numbers, uids] of uidsByPartNumbers) {
    const bodyParts = numbers.split(" ").map((key) => (maxLength ? { key, start: 0, maxLength } : key));
    for (const { uid, bodyParts: fetchedParts } of await client.fetchAll(
      uids.join(","),
      { bodyParts },
      { uid: true },
    )) {
      contents.set(uid, fetchedParts ?? new Map());
    }
  }
  return contents;
}

const decodeContent = (encoding: string, content: Buffer): Buffer => {
  if (encoding === "base64") return Buffer.from(content.toString("latin1"), "base64");
  if (encoding !== "quoted-printable") return content;
  const text = content.toString("latin1").replace(/=\r\n/g, "");
  return Buffer.from(
    text.replace(/=([0-9a-f]{2})/gi, (_, code) => String.fromCharCode(Number.parseInt(code, 16))),
    "latin1",
  );
};

/** For a text without a charset. The text may end within a character, because lists load only its first bytes. */
function guessCharset(bytes: Buffer): string {
  try {
    new TextDecoder("utf-8", { fatal: true }).decode(bytes, { stream: true });
    return "utf-8";
  } catch {
    return "windows-1252";
  }
}

/** Some mail servers report ASCII if the mail itself names no charset, so the charset is guessed in both cases. */
const partCharset = ({ parameters, encoding = "" }: Part, content: Buffer): string =>
  parameters?.charset && !/^(us-)?ascii$/i.test(parameters.charset)
    ? parameters.charset
    : guessCharset(decodeContent(encoding.toLowerCase(), content));

const ENVELOPE_HEADERS = ["subject", "from", "reply-to", "to", "cc"];

/**
 * Corrects subjects and names that the IMAP client couldn't decode. It expects UTF-8, but some mails use other charsets
 * in their headers.
 */
export async function repairHeaderCharsets(
  client: ImapFlow,
  mails: readonly FetchMessageObject[],
): Promise<void> {
  const brokenEnvelopes = new Map(
    mails.flatMap(({ uid, envelope }) =>
      envelope && JSON.stringify(envelope).includes("\uFFFD") ? [[uid, envelope]] : [],
    ),
  );
  if (brokenEnvelopes.size === 0) return;
  const uids = [...brokenEnvelopes.keys()].join(",");
  for (const { uid, headers = Buffer.alloc(0) } of await client.fetchAll(
    uids,
    { headers: ENVELOPE_HEADERS },
    { uid: true },
  )) {
    const headerText = new TextDecoder(guessCharset(headers)).decode(headers);
    const { subject, from, replyTo, to, cc } = await simpleParser(headerText);
    const listAddresses = (field: typeof to) => [field ?? []].flat().flatMap(({ value }) => value);
    Object.assign(brokenEnvelopes.get(uid)!, {
      subject,
      from: listAddresses(from),
      replyTo: listAddresses(replyTo),
      to: listAddresses(to),
      cc: listAddresses(cc),
    });
  }
}

/**
 * Creates the source of a mail that contains only the text parts, nested as in the original mail. Most mails contain
 * their text twice, as plain text and as HTML, and the parser recognises this from the nesting.
 */
function createTextOnlyMail(part: Part, contentsByPartNumber: ReadonlyMap<string, Buffer>): Buffer {
  const createHeaders = (type: string, parameters: Record<string, string | undefined>, encoding = "7bit") => {
    const parameterTexts = Object.entries(parameters).flatMap(([name, value]) =>
      value ? [`; ${name}="${value}"`] : [],
    );
    return Buffer.from(
      `Content-Type: ${type}${parameterTexts.join("")}\r\nContent-Transfer-Encoding: ${encoding}\r\n\r\n`,
    );
  };
  if (part.childNodes) {
    const boundary = `part-${partNumber(part)}-${part.childNodes.length}`;
    const children = part.childNodes
      .filter((child) => listLeafParts(child).some((leaf) => contentsByPartNumber.has(partNumber(leaf))))
      .flatMap((child) => [
        Buffer.from(`\r\n--${boundary}\r\n`),
        createTextOnlyMail(child, contentsByPartNumber),
      ]);
    return Buffer.concat([
      createHeaders(part.type, { boundary }),
      ...children,
      Buffer.from(`\r\n--${boundary}--\r\n`),
    ]);
  }
  const { format, delsp } = part.parameters ?? {};
  // Without content if the part is empty, or if the mail has just been deleted.
  const content = contentsByPartNumber.get(partNumber(part)) || Buffer.alloc(0);
  const parameters = { charset: partCharset(part, content), format, delsp };
  return Buffer.concat([createHeaders(part.type, parameters, part.encoding), content]);
}

const SNIPPET_SOURCE_BYTES = 4096;
const SNIPPET_LENGTH = 200;
/**
 * The addresses that mail programs and the parser add to a plain text, in place of an image and after a link's text.
 */
const IMAGE_AND_LINK_ADDRESSES =
  /\[image: [^\]]*\]?|[[<](?:(?:cid|data|https?|tel):|[^[\]<>\s]*@)[^[\]<>\s]*[\]>]?/gi;

/** Fetches the first words of each mail, by its uid. */
export async function fetchSnippets(
  client: ImapFlow,
  mails: readonly FetchedMail[],
): Promise<Map<number, string>> {
  const firstTextPart = ({ bodyStructure }: FetchedMail) => listTextParts(bodyStructure).slice(0, 1);
  const contents = await fetchParts(client, mails, firstTextPart, SNIPPET_SOURCE_BYTES);
  const entries = mails.map(async (mail) => {
    const [part] = firstTextPart(mail);
    if (!part) return [mail.uid, ""] as const;
    const { text = "" } = await simpleParser(createTextOnlyMail(part, contents.get(mail.uid) ?? new Map()), {
      skipTextToHtml: true,
    });
    const words = text.replace(IMAGE_AND_LINK_ADDRESSES, "").replace(/\s+/g, " ").trim();
    return [mail.uid, words.slice(0, SNIPPET_LENGTH)] as const;
  });
  return new Map(await Promise.all(entries));
}

export interface MailContent {
  bodyText?: string;
  bodyHtml?: string;
  attachments: EmailAttachment[];
}

const INLINE_IMAGE_LINKS = /\bcid:([^"'\s)>]+)/gi;

/**
 * The total size of the images that are loaded with a mail's text. An image counts each time that the text shows it.
 * More images would delay the text, and wouldn't fit into a reply that quotes the mail, so they are attachments.
 */
const MAX_INLINE_IMAGE_BYTES = 100_000;
/**
 * A larger image is only loaded if it fits into `MAX_INLINE_IMAGE_BYTES` together with the mail's text, because a reply
 * quotes both. Logos are loaded with a text of any length.
 */
const MAX_LOGO_BYTES = 20_000;
/** Replies can't quote images of other types, such as scans, because the app removes them from the quoted text. */
const QUOTABLE_IMAGE_TYPES = /^image\/(png|gif|jpe?g|webp)$/;

/** Selects the images that are loaded with a text: those that the text shows, smallest first, up to the limit. */
function selectInlineImages(html: string, structure: Part): Part[] {
  const usesById = new Map<string, number>();
  for (const [, id] of html.matchAll(INLINE_IMAGE_LINKS)) {
    usesById.set(unescapeContentId(id), (usesById.get(unescapeContentId(id)) ?? 0) + 1);
  }
  // If several images have the same id, the text shows the last one.
  const partsById = new Map(listFileParts(structure).map((part) => [removeBrackets(part.id ?? ""), part]));
  const smallestFirst = [...partsById].sort(([, one], [, other]) => decodedSize(one) - decodedSize(other));
  let remainingBytes = MAX_INLINE_IMAGE_BYTES;
  return smallestFirst.flatMap(([id, part]) => {
    const bytes = (usesById.get(id) ?? 0) * decodedSize(part);
    const textLength = decodedSize(part) > MAX_LOGO_BYTES ? html.length : 0;
    if (!bytes || !QUOTABLE_IMAGE_TYPES.test(part.type) || bytes + textLength > remainingBytes) return [];
    remainingBytes -= bytes;
    return part;
  });
}

/** Fetches the text of each mail with its small images, and the list of its attachments, by the mail's uid. */
export async function fetchContents(
  client: ImapFlow,
  mails: readonly FetchedMail[],
): Promise<Map<number, MailContent>> {
  const textParts = ({ bodyStructure }: FetchedMail) => listTextParts(bodyStructure);
  const texts = await fetchParts(client, mails, textParts, MAX_TEXT_BYTES);
  const parsedMails = new Map(
    await Promise.all(
      mails.map(async ({ uid, bodyStructure }) => {
        const source = createTextOnlyMail(bodyStructure, texts.get(uid) ?? new Map());
        const hasHtml = listTextParts(bodyStructure).some(({ type }) => type === "text/html");
        // Converting a newsletter of several megabytes to plain text would block the whole server, and nobody reads it.
        const options = { skipHtmlToText: true, skipTextToHtml: !hasHtml };
        return [uid, await simpleParser(source, options)] as const;
      }),
    ),
  );
  const inlineImagesByUid = new Map(
    mails.map(({ uid, bodyStructure }) => [
      uid,
      selectInlineImages(parsedMails.get(uid)?.html || "", bodyStructure),
    ]),
  );
  const imageContents = await fetchParts(client, mails, ({ uid }) => inlineImagesByUid.get(uid)!);

  return new Map(
    mails.map(({ uid, bodyStructure }) => {
      const { text, html } = parsedMails.get(uid)!;
      const inlineImages = inlineImagesByUid.get(uid)!;
      const fileParts = listFileParts(bodyStructure);
      const imageUrls = new Map(
        fileParts.flatMap((part, index) => {
          if (!part.id || !part.type.startsWith("image/")) return [];
          const url = inlineImages.includes(part)
            ? createDataUrl(part, imageContents.get(uid)?.get(partNumber(part)))
            : `attachment:${index}`;
          return [[removeBrackets(part.id), url]];
        }),
      );
      const attachments = fileParts.flatMap((part, index) =>
        inlineImages.includes(part)
          ? []
          : [
              {
                index,
                filename: attachmentName(part, index),
                contentType: part.type,
                size: decodedSize(part),
              },
            ],
      );
      const bodyHtml = html
        ? html.replace(INLINE_IMAGE_LINKS, (link, id) => imageUrls.get(unescapeContentId(id)) ?? link)
        : undefined;
      return [uid, { bodyText: text || undefined, bodyHtml, attachments }];
    }),
  );
}

const removeBrackets = (id: string) => id.replace(/^<|>$/g, "");
/** Some mail programs escape the id in a link to an image, such as "logo%40mail". */
const unescapeContentId = (id: string) => id.replace(/%40/g, "@").replace(/&amp;/g, "&");

function createDataUrl({ type, encoding }: Part, content: Buffer | undefined): string {
  const isBase64 = encoding?.toLowerCase() === "base64";
  const base64 = isBase64 ? content?.toString("latin1").replace(/\s/g, "") : content?.toString("base64");
  return `data:${type};base64,${base64 ?? ""}`;
}
