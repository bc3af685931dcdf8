import { encodeMail, type MailFields } from "@server/mail/encodeMail";
import { simpleParser } from "mailparser";
import { getHeader, type MimePart, parseMimePart } from "./mime";

/** A mail is stored once. Its labels determine in which folders it appears. */
export interface StoredMail {
  id: number;
  threadId: number;
  part: MimePart;
  /** The subject, sender and text in lower case. */
  searchText: string;
  receivedAt: Date;
  flags: Set<string>;
  labels: Set<string>;
}

export interface MailFolder {
  path: string;
  /** The purpose of the folder, such as "\\Sent". Its path can have any name. */
  specialUse: string;
  /** The mails by their UID in this folder. */
  mails: Map<number, StoredMail>;
  nextUid: number;
}

/** No provider uses these names, so tests fail if the server looks for folders by name instead of `specialUse`. */
const FOLDERS = [
  ["INBOX", "\\Inbox"],
  ["Post/Gone out", "\\Sent"],
  ["Post/Begun", "\\Drafts"],
  ["Post/Unwanted", "\\Junk"],
  ["Post/Everything", "\\All"],
  ["Post/Thrown away", "\\Trash"],
] as const;

export interface MailAttributes {
  labels: readonly string[];
  flags?: readonly string[];
  receivedAt?: Date;
}

/** A mailbox that uses labels and one folder with all mails, like those of large providers. */
export class DemoMailbox {
  readonly folders: MailFolder[] = FOLDERS.map(([path, specialUse]) => ({
    path,
    specialUse,
    mails: new Map(),
    nextUid: 1,
  }));
  readonly #mails = new Set<StoredMail>();
  #lastId = 1000;

  constructor(readonly password: string) {}

  /** Adds a mail as if it was received at its own date. Returns its Message-Id. */
  async addMail(letter: MailFields, { labels, flags }: Omit<MailAttributes, "receivedAt">): Promise<string> {
    const { bytes, messageId } = await encodeMail(letter);
    await this.addMailSource(bytes, { labels, flags, receivedAt: new Date(letter.date) });
    return messageId;
  }

  async addMailSource(
    source: Buffer,
    { labels, flags = [], receivedAt = new Date() }: MailAttributes,
  ): Promise<void> {
    const part = parseMimePart(source.toString("latin1"));
    const { subject, from, text } = await simpleParser(source);
    const earlierIds = `${getHeader(part.headerText, "references")} ${getHeader(part.headerText, "in-reply-to")}`;
    const earlierMail = [...this.#mails].find((mail) =>
      earlierIds.includes(getHeader(mail.part.headerText, "message-id")!),
    );
    const id = ++this.#lastId;
    this.#mails.add({
      id,
      threadId: earlierMail?.threadId ?? id,
      part,
      searchText: `${subject} ${from?.text} ${text}`.toLowerCase(),
      receivedAt,
      flags: new Set(flags),
      labels: new Set(labels),
    });
    this.updateFolders();
  }

  move(mail: StoredMail, from: MailFolder, to: MailFolder): void {
    mail.labels.delete(from.specialUse);
    if (to.specialUse !== "\\All") mail.labels.add(to.specialUse);
    this.updateFolders();
  }

  /** Deletes the mail permanently if the folder is the trash. */
  removeFromFolder(mail: StoredMail, folder: MailFolder): void {
    mail.labels.delete(folder.specialUse);
    if (folder.specialUse === "\\Trash") this.#mails.delete(mail);
    this.updateFolders();
  }

  /** Must be called after the labels of a mail have changed. */
  updateFolders(): void {
    for (const folder of this.folders) {
      const newMails = new Set([...this.#mails].filter((mail) => belongsToFolder(folder, mail)));
      for (const [uid, mail] of folder.mails) if (!newMails.delete(mail)) folder.mails.delete(uid);
      for (const mail of newMails) folder.mails.set(folder.nextUid++, mail);
    }
  }
}

function belongsToFolder({ specialUse }: MailFolder, { labels }: StoredMail): boolean {
  const exclusiveLabel = ["\\Trash", "\\Junk"].find((label) => labels.has(label));
  return exclusiveLabel ? specialUse === exclusiveLabel : specialUse === "\\All" || labels.has(specialUse);
}

/** The mailboxes and simulated errors of the IMAP and the SMTP server. */
export class MailServerState {
  /** By e-mail address. */
  readonly mailboxes = new Map<string, DemoMailbox>();
  /**
   * Error replies that a test sets, by the beginning of the command that they answer: "AUTH" or "RCPT TO:<asha@". The
   * key "" refuses new SMTP connections.
   */
  readonly errorReplies = new Map<string, string>();

  /**
   * Returns whether the address doesn't exist, although its domain has mailboxes here. Mails to all other domains are
   * accepted and discarded.
   */
  isUnknownAddress(address: string): boolean {
    const domain = address.slice(address.indexOf("@"));
    return !this.mailboxes.has(address) && [...this.mailboxes.keys()].some((known) => known.endsWith(domain));
  }

  findErrorReply(command: string): string | undefined {
    return [...this.errorReplies].find(([prefix]) => (prefix ? command.startsWith(prefix) : !command))?.[1];
  }

  /** Replaces an existing mailbox with the same address. */
  createMailbox(address: string, password: string): DemoMailbox {
    const mailbox = new DemoMailbox(password);
    this.mailboxes.set(address, mailbox);
    return mailbox;
  }

  signIn(address: string, password: string): DemoMailbox | undefined {
    const mailbox = this.mailboxes.get(address.toLowerCase());
    return mailbox?.password === password ? mailbox : undefined;
  }
}
