import { Refusal } from "@server/store/refusal";
import type {
  FetchMessageObject,
  FetchQueryObject,
  MessageAddressObject,
  MessageEnvelopeObject,
  SearchObject,
} from "imapflow";
import { EMAIL_FOLDERS, type EmailFolder, type EmailPseudoFolder } from "@/contract/constants/emailMessages";
import type { EmailMessage } from "@/contract/emailMessages";
import type { ConnectedMailbox } from "./mailboxQueue";
import {
  fetchContents,
  fetchSnippets,
  findAttachment,
  hasAttachments,
  type MailContent,
  repairHeaders,
} from "./mailContent";

/** Where a mail lies. */
export interface MailLocation {
  accountId: string;
  folder: EmailFolder;
  uid: number;
}

export const createMailNotFoundRefusal = () =>
  new Refusal("not_found", "This message isn't in its folder any more. Refresh the list to see where it is.");

const createMailId = ({ accountId, folder, uid }: MailLocation) =>
  Buffer.from(`${accountId}:${folder}:${uid}`).toString("base64url");

/** Where the mail lies that a client names. Whose mailbox it is has still to be checked. */
export function parseMailId(id: string): MailLocation {
  const [accountId, name, uid, ...rest] = Buffer.from(id, "base64url").toString().split(":");
  const folder = EMAIL_FOLDERS.find((known) => known === name);
  if (!folder || !/^[1-9]\d{0,9}$/.test(uid) || rest.length > 0) throw createMailNotFoundRefusal();
  return { accountId, folder, uid: Number(uid) };
}

const IMPORTANT = { label: "\\Important", keyword: "$Important" };
export const importantFlag = ({ hasLabels }: ConnectedMailbox) =>
  hasLabels ? IMPORTANT.label : IMPORTANT.keyword;

/**
 * A name that would read as several entries, or as an address, is left out, and so is what has no address: circulars are to
 * "undisclosed-recipients".
 */
const written = (people: MessageAddressObject[] = []): string =>
  people
    .flatMap(({ name, address }) => {
      if (!address) return [];
      return name && name !== address && !/[",<>]/.test(name) ? `${name} <${address}>` : address;
    })
    .join(", ");

/** Where answers go. Mail servers name the sender when he hasn't said. */
function answerTo({ from = [], replyTo = [] }: MessageEnvelopeObject): string | undefined {
  const addressesOf = (people: MessageAddressObject[]) => people.map(({ address }) => address).join();
  return addressesOf(replyTo) === addressesOf(from) ? undefined : written(replyTo) || undefined;
}

const instantOf = (...dates: (Date | string | undefined)[]) =>
  dates
    .map((date) => new Date(date ?? Number.NaN))
    .find((date) => !Number.isNaN(date.getTime()))
    ?.toISOString();

type Listed = FetchMessageObject & Required<Pick<FetchMessageObject, "bodyStructure" | "envelope" | "flags">>;

const LISTED: FetchQueryObject = {
  uid: true,
  flags: true,
  envelope: true,
  bodyStructure: true,
  internalDate: true,
};

async function fetchListed(
  { client, hasLabels }: ConnectedMailbox,
  range: string,
  by: { uid: boolean },
): Promise<Listed[]> {
  const mails = (await client.fetchAll(range, { ...LISTED, labels: hasLabels }, by)) as Listed[];
  await repairHeaders(client, mails);
  return mails;
}

function describe(
  { accountId, folder }: Omit<MailLocation, "uid">,
  { uid, envelope, flags, labels, internalDate, bodyStructure }: Listed,
): EmailMessage {
  const [from] = envelope.from ?? [];
  return {
    id: createMailId({ accountId, folder, uid }),
    accountId,
    folder,
    uid,
    messageId: envelope.messageId || undefined,
    fromAddress: from?.address ?? "",
    fromName: from?.name || undefined,
    replyToAddresses: answerTo(envelope),
    toAddresses: written(envelope.to),
    ccAddresses: written(envelope.cc) || undefined,
    subject: envelope.subject ?? "",
    isRead: flags.has("\\Seen"),
    isFlagged: flags.has("\\Flagged"),
    isImportant: labels?.has(IMPORTANT.label) || flags.has(IMPORTANT.keyword),
    hasAttachments: hasAttachments(bodyStructure),
    sentAt: instantOf(envelope.date, internalDate),
  };
}

export interface MailListQuery {
  accountId: string;
  folder: EmailFolder;
  pseudoFolder?: EmailPseudoFolder;
  search?: string;
  limit: number;
  offset: number;
}

function searchFor(
  { hasLabels }: ConnectedMailbox,
  { search, pseudoFolder }: Pick<MailListQuery, "search" | "pseudoFolder">,
): SearchObject {
  const isImportant = pseudoFolder === "Important";
  const words = [isImportant && hasLabels && "is:important", search].filter(Boolean).join(" ");
  return {
    ...(pseudoFolder === "Starred" && { flagged: true }),
    ...(isImportant && !hasLabels && { keyword: IMPORTANT.keyword }),
    // The provider's own search is by far the faster one.
    ...(words && (hasLabels ? { gmraw: words } : { text: words })),
  };
}

async function find({ client }: ConnectedMailbox, query: SearchObject): Promise<number[]> {
  const found = await client.search(query, { uid: true });
  if (!found) throw new Refusal("server_error", "The mail server can't search for this.");
  return found;
}

/** One page of a folder, or of what is searched for, the newest first. */
export async function listMails(
  mailbox: ConnectedMailbox,
  { accountId, limit, offset, ...query }: MailListQuery,
): Promise<{ items: EmailMessage[]; hasMore: boolean }> {
  const folder = query.pseudoFolder ? "All Mail" : query.folder;
  const count = await mailbox.reopenFolder(folder);
  const isSearch = Boolean(query.search || query.pseudoFolder);
  const found = isSearch ? await find(mailbox, searchFor(mailbox, query)) : undefined;
  const last = (found?.length ?? count) - offset;
  const first = Math.max(last - limit, 0);
  if (last <= 0) return { items: [], hasMore: false };
  const range = found ? found.slice(first, last).join(",") : `${first + 1}:${last}`;
  const mails = await fetchListed(mailbox, range, { uid: isSearch });
  const snippets = await fetchSnippets(mailbox.client, mails);
  const items = mails
    .sort((one, other) => other.uid - one.uid)
    .map((mail) => ({
      ...describe({ accountId, folder }, mail),
      snippet: snippets.get(mail.uid) || undefined,
    }));
  return { items, hasMore: first > 0 };
}

/** One mail as lists show it. */
export async function readMailSummary(
  mailbox: ConnectedMailbox,
  { uid, ...place }: MailLocation,
): Promise<EmailMessage> {
  const [mail] = await fetchListed(mailbox, String(uid), { uid: true });
  if (!mail) throw createMailNotFoundRefusal();
  const snippets = await fetchSnippets(mailbox.client, [mail]);
  return { ...describe(place, mail), snippet: snippets.get(uid) || undefined };
}

const whole = (message: EmailMessage, content: MailContent): EmailMessage => ({ ...message, ...content });

export async function readMail(
  mailbox: ConnectedMailbox,
  { uid, ...place }: MailLocation,
): Promise<EmailMessage> {
  await mailbox.openFolder(place.folder);
  const [mail] = await fetchListed(mailbox, String(uid), { uid: true });
  if (!mail) throw createMailNotFoundRefusal();
  return whole(describe(place, mail), (await fetchContents(mailbox.client, [mail])).get(uid)!);
}

export async function readAttachment(
  mailbox: ConnectedMailbox,
  { folder, uid }: MailLocation,
  index: number,
) {
  const { client } = mailbox;
  await mailbox.openFolder(folder);
  const mail = await client.fetchOne(String(uid), { bodyStructure: true }, { uid: true });
  if (!mail) throw createMailNotFoundRefusal();
  const attachment = findAttachment(mail.bodyStructure!, index);
  if (!attachment) throw createMailNotFoundRefusal();
  const { number, filename, contentType } = attachment;
  const { [number]: part } = await client.downloadMany(String(uid), [number], { uid: true });
  if (!part?.content) throw createMailNotFoundRefusal();
  return { filename, contentType, base64Data: part.content.toString("base64") };
}

/** The same for one mail in all folders. */
const identityOf = ({ emailId, envelope, uid }: Listed) => emailId ?? envelope.messageId ?? String(uid);

/** All mails of a conversation, oldest first. The one that was asked for keeps its place, whatever else it lies in. */
export async function readThread(mailbox: ConnectedMailbox, asked: MailLocation): Promise<EmailMessage[]> {
  const { client } = mailbox;
  await mailbox.openFolder(asked.folder);
  const known = await client.fetchOne(
    String(asked.uid),
    { envelope: true, threadId: mailbox.hasLabels, headers: ["references"] },
    { uid: true },
  );
  if (!known) throw createMailNotFoundRefusal();
  const query = sameThread(known);

  const elsewhere: EmailFolder[] = mailbox.findFolderPath("All Mail") ? ["All Mail"] : ["INBOX", "Sent"];
  const folders = new Set([asked.folder, ...elsewhere]);
  const messages = new Map<string, EmailMessage>();
  for (const folder of folders) {
    await mailbox.openFolder(folder);
    const others = query ? await find(mailbox, query) : [];
    const uids = folder === asked.folder ? [...new Set([asked.uid, ...others])] : others;
    if (uids.length === 0) continue;
    const mails = await fetchListed(mailbox, uids.join(","), { uid: true });
    const place = { accountId: asked.accountId, folder };
    const fresh = mails.filter((mail) => !messages.has(identityOf(mail)));
    const contents = await fetchContents(client, fresh);
    for (const mail of fresh) {
      const message = whole(describe(place, mail), contents.get(mail.uid)!);
      // It may lie there twice.
      if (!messages.has(identityOf(mail)) || message.id === createMailId(asked))
        messages.set(identityOf(mail), message);
    }
  }
  return [...messages.values()].sort((one, other) => ((one.sentAt ?? "") < (other.sentAt ?? "") ? -1 : 1));
}

/** What finds the other mails of a conversation: its number, or that they name each other. */
function sameThread({ threadId, envelope, headers }: FetchMessageObject): SearchObject | undefined {
  if (threadId) return { threadId };
  const ids = new Set(
    [envelope?.messageId, ...(headers?.toString().match(/<[^>]+>/g) ?? [])].filter(Boolean),
  );
  const searches = [...ids].flatMap((id) =>
    ["message-id", "references"].map((header) => ({ header: { [header]: id! } })),
  );
  return searches.length > 0 ? { or: searches } : undefined;
}

/** How many mails lie in each folder, and how many of them are unread. */
export async function countMails(
  mailbox: ConnectedMailbox,
): Promise<Record<string, { total: number; unread: number }>> {
  const counts: Record<string, { total: number; unread: number }> = {};
  for (const folder of EMAIL_FOLDERS) {
    const path = mailbox.findFolderPath(folder);
    const status = path && (await mailbox.client.status(path, { messages: true, unseen: true }));
    if (status) counts[folder] = { total: status.messages ?? 0, unread: status.unseen ?? 0 };
  }
  if (!mailbox.findFolderPath("All Mail")) return counts;
  await mailbox.reopenFolder("All Mail");
  for (const pseudoFolder of ["Starred", "Important"] as const) {
    const query = searchFor(mailbox, { pseudoFolder });
    const [all, unread] = [await find(mailbox, query), await find(mailbox, { ...query, seen: false })];
    counts[pseudoFolder] = { total: all.length, unread: unread.length };
  }
  return counts;
}
