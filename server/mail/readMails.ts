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
  repairHeaderCharsets,
} from "./mailContent";

export interface MailLocation {
  accountId: string;
  folder: EmailFolder;
  uid: number;
}

export const createMailNotFoundRefusal = () =>
  new Refusal("not_found", "This message isn't in its folder any more. Refresh the list to see where it is.");

const createMailId = ({ accountId, folder, uid }: MailLocation) =>
  Buffer.from(`${accountId}:${folder}:${uid}`).toString("base64url");

/** The id comes from the app, so the caller must check that the mailbox belongs to the user. */
export function parseMailId(id: string): MailLocation {
  const [accountId, name, uid, ...rest] = Buffer.from(id, "base64url").toString().split(":");
  const folder = EMAIL_FOLDERS.find((emailFolder) => emailFolder === name);
  if (!folder || !/^[1-9]\d{0,9}$/.test(uid) || rest.length > 0) throw createMailNotFoundRefusal();
  return { accountId, folder, uid: Number(uid) };
}

const IMPORTANT = { label: "\\Important", keyword: "$Important" };
export const importantFlag = ({ hasLabels }: ConnectedMailbox) =>
  hasLabels ? IMPORTANT.label : IMPORTANT.keyword;

/**
 * Returns "Asha Rao <asha@rao.example>, bina@rao.example". Names with commas, quotes or angle brackets are left out,
 * because the result couldn't be split any more. So are entries without an address, such as "undisclosed-recipients".
 */
const formatAddresses = (addresses: MessageAddressObject[] = []): string =>
  addresses
    .flatMap(({ name, address }) => {
      if (!address) return [];
      return name && name !== address && !/[",<>]/.test(name) ? `${name} <${address}>` : address;
    })
    .join(", ");

/** Returns undefined if replies go to the sender. Mail servers fill an empty `replyTo` with the sender. */
function listReplyToAddresses({ from = [], replyTo = [] }: MessageEnvelopeObject): string | undefined {
  const joinAddresses = (list: MessageAddressObject[]) => list.map(({ address }) => address).join();
  return joinAddresses(replyTo) === joinAddresses(from) ? undefined : formatAddresses(replyTo) || undefined;
}

const firstValidTimestamp = (...dates: (Date | string | undefined)[]) =>
  dates
    .map((date) => new Date(date ?? Number.NaN))
    .find((date) => !Number.isNaN(date.getTime()))
    ?.toISOString();

type FetchedSummary = FetchMessageObject &
  Required<Pick<FetchMessageObject, "bodyStructure" | "envelope" | "flags">>;

const SUMMARY_FIELDS: FetchQueryObject = {
  uid: true,
  flags: true,
  envelope: true,
  bodyStructure: true,
  internalDate: true,
};

async function fetchSummaries(
  { client, hasLabels }: ConnectedMailbox,
  range: string,
  rangeType: { uid: boolean },
): Promise<FetchedSummary[]> {
  const mails = (await client.fetchAll(
    range,
    { ...SUMMARY_FIELDS, labels: hasLabels },
    rangeType,
  )) as FetchedSummary[];
  await repairHeaderCharsets(client, mails);
  return mails;
}

function describe(
  { accountId, folder }: Omit<MailLocation, "uid">,
  { uid, envelope, flags, labels, internalDate, bodyStructure }: FetchedSummary,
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
    replyToAddresses: listReplyToAddresses(envelope),
    toAddresses: formatAddresses(envelope.to),
    ccAddresses: formatAddresses(envelope.cc) || undefined,
    subject: envelope.subject ?? "",
    isRead: flags.has("\\Seen"),
    isFlagged: flags.has("\\Flagged"),
    isImportant: labels?.has(IMPORTANT.label) || flags.has(IMPORTANT.keyword),
    hasAttachments: hasAttachments(bodyStructure),
    sentAt: firstValidTimestamp(envelope.date, internalDate),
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

function createSearchQuery(
  { hasLabels }: ConnectedMailbox,
  { search, pseudoFolder }: Pick<MailListQuery, "search" | "pseudoFolder">,
): SearchObject {
  const isImportant = pseudoFolder === "Important";
  const searchText = [isImportant && hasLabels && "is:important", search].filter(Boolean).join(" ");
  return {
    ...(pseudoFolder === "Starred" && { flagged: true }),
    ...(isImportant && !hasLabels && { keyword: IMPORTANT.keyword }),
    // Gmail's own search is much faster than the IMAP search for text.
    ...(searchText && (hasLabels ? { gmraw: searchText } : { text: searchText })),
  };
}

async function searchUids({ client }: ConnectedMailbox, query: SearchObject): Promise<number[]> {
  const foundUids = await client.search(query, { uid: true });
  if (!foundUids) throw new Refusal("server_error", "The mail server can't search for this.");
  return foundUids;
}

/** Returns one page of a folder or of the search results, newest first. */
export async function listMails(
  mailbox: ConnectedMailbox,
  { accountId, limit, offset, ...query }: MailListQuery,
): Promise<{ items: EmailMessage[]; hasMore: boolean }> {
  const folder = query.pseudoFolder ? "All Mail" : query.folder;
  const count = await mailbox.reopenFolder(folder);
  const isSearch = Boolean(query.search || query.pseudoFolder);
  const foundUids = isSearch ? await searchUids(mailbox, createSearchQuery(mailbox, query)) : undefined;
  const last = (foundUids?.length ?? count) - offset;
  const first = Math.max(last - limit, 0);
  if (last <= 0) return { items: [], hasMore: false };
  const range = foundUids ? foundUids.slice(first, last).join(",") : `${first + 1}:${last}`;
  const mails = await fetchSummaries(mailbox, range, { uid: isSearch });
  const snippets = await fetchSnippets(mailbox.client, mails);
  const items = mails
    .sort((one, other) => other.uid - one.uid)
    .map((mail) => ({
      ...describe({ accountId, folder }, mail),
      snippet: snippets.get(mail.uid) || undefined,
    }));
  return { items, hasMore: first > 0 };
}

/** Reads a mail as it is in lists: with a snippet, and without its content. Its folder must be open. */
export async function readMailSummary(
  mailbox: ConnectedMailbox,
  { uid, ...location }: MailLocation,
): Promise<EmailMessage> {
  const [mail] = await fetchSummaries(mailbox, String(uid), { uid: true });
  if (!mail) throw createMailNotFoundRefusal();
  const snippets = await fetchSnippets(mailbox.client, [mail]);
  return { ...describe(location, mail), snippet: snippets.get(uid) || undefined };
}

const addContent = (message: EmailMessage, content: MailContent): EmailMessage => ({
  ...message,
  ...content,
});

export async function readMail(
  mailbox: ConnectedMailbox,
  { uid, ...location }: MailLocation,
): Promise<EmailMessage> {
  await mailbox.openFolder(location.folder);
  const [mail] = await fetchSummaries(mailbox, String(uid), { uid: true });
  if (!mail) throw createMailNotFoundRefusal();
  return addContent(describe(location, mail), (await fetchContents(mailbox.client, [mail])).get(uid)!);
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

/** A mail can be in several folders, with a different `uid` in each. This id is the same in all of them. */
const folderIndependentId = ({ emailId, envelope, uid }: FetchedSummary) =>
  emailId ?? envelope.messageId ?? String(uid);

/**
 * Returns all mails of the conversation that contains the requested mail, oldest first. A mail has a different id in
 * each of its folders. The requested mail is returned with the id from the request.
 */
export async function readThread(
  mailbox: ConnectedMailbox,
  requestedLocation: MailLocation,
): Promise<EmailMessage[]> {
  const { client } = mailbox;
  await mailbox.openFolder(requestedLocation.folder);
  const requestedMail = await client.fetchOne(
    String(requestedLocation.uid),
    { envelope: true, threadId: mailbox.hasLabels, headers: ["references"] },
    { uid: true },
  );
  if (!requestedMail) throw createMailNotFoundRefusal();
  const query = createThreadQuery(requestedMail);

  const otherFolders: EmailFolder[] = mailbox.findFolderPath("All Mail") ? ["All Mail"] : ["INBOX", "Sent"];
  const folders = new Set([requestedLocation.folder, ...otherFolders]);
  const messages = new Map<string, EmailMessage>();
  for (const folder of folders) {
    await mailbox.openFolder(folder);
    const threadUids = query ? await searchUids(mailbox, query) : [];
    const uids =
      folder === requestedLocation.folder ? [...new Set([requestedLocation.uid, ...threadUids])] : threadUids;
    if (uids.length === 0) continue;
    const mails = await fetchSummaries(mailbox, uids.join(","), { uid: true });
    const location = { accountId: requestedLocation.accountId, folder };
    const newMails = mails.filter((mail) => !messages.has(folderIndependentId(mail)));
    const contents = await fetchContents(client, newMails);
    for (const mail of newMails) {
      const message = addContent(describe(location, mail), contents.get(mail.uid)!);
      // A folder may contain the same mail twice.
      if (!messages.has(folderIndependentId(mail)) || message.id === createMailId(requestedLocation))
        messages.set(folderIndependentId(mail), message);
    }
  }
  return [...messages.values()].sort((one, other) => ((one.sentAt ?? "") < (other.sentAt ?? "") ? -1 : 1));
}

/**
 * Finds the mails of a conversation by its id. Mail servers without such ids find mails that refer to each other in
 * their headers.
 */
function createThreadQuery({ threadId, envelope, headers }: FetchMessageObject): SearchObject | undefined {
  if (threadId) return { threadId };
  const ids = new Set(
    [envelope?.messageId, ...(headers?.toString().match(/<[^>]+>/g) ?? [])].filter(Boolean),
  );
  const searches = [...ids].flatMap((id) =>
    ["message-id", "references"].map((header) => ({ header: { [header]: id! } })),
  );
  return searches.length > 0 ? { or: searches } : undefined;
}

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
    const query = createSearchQuery(mailbox, { pseudoFolder });
    const [allUids, unreadUids] = [
      await searchUids(mailbox, query),
      await searchUids(mailbox, { ...query, seen: false }),
    ];
    counts[pseudoFolder] = { total: allUids.length, unread: unreadUids.length };
  }
  return counts;
}
