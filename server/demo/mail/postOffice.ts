import { type Letter, writeLetter } from "@server/mail/letter";
import { simpleParser } from "mailparser";
import { lineOf, type Part, parsePart } from "./mime";

/** One mail in somebody's box. It lies there once, and its labels say in which folders it is seen. */
export interface BoxedMail {
  id: number;
  thread: number;
  part: Part;
  /** All its words, to be searched. */
  words: string;
  at: Date;
  flags: Set<string>;
  labels: Set<string>;
}

export interface Folder {
  path: string;
  /** What it is for, whatever it is called. */
  use: string;
  mails: Map<number, BoxedMail>;
  nextUid: number;
}

/** Their names are nobody's, so that whoever goes by names finds nothing. */
const FOLDERS = [
  ["INBOX", "\\Inbox"],
  ["Post/Gone out", "\\Sent"],
  ["Post/Begun", "\\Drafts"],
  ["Post/Unwanted", "\\Junk"],
  ["Post/Everything", "\\All"],
  ["Post/Thrown away", "\\Trash"],
] as const;

export interface PutMail {
  labels: readonly string[];
  flags?: readonly string[];
  at?: Date;
}

/** Somebody's mails, kept the way the large providers do. */
export class Box {
  readonly folders: Folder[] = FOLDERS.map(([path, use]) => ({ path, use, mails: new Map(), nextUid: 1 }));
  readonly #mails = new Set<BoxedMail>();
  #last = 1000;

  constructor(readonly password: string) {}

  /** Puts a mail there as if it had come at its own date, and tells its Message-Id. */
  async write(letter: Letter, { labels, flags }: Omit<PutMail, "at">): Promise<string> {
    const { bytes, messageId } = await writeLetter(letter);
    await this.put(bytes, { labels, flags, at: new Date(letter.date) });
    return messageId;
  }

  async put(bytes: Buffer, { labels, flags = [], at = new Date() }: PutMail): Promise<void> {
    const part = parsePart(bytes.toString("latin1"));
    const { subject, from, text } = await simpleParser(bytes);
    const known = `${lineOf(part.head, "references")} ${lineOf(part.head, "in-reply-to")}`;
    const before = [...this.#mails].find((mail) => known.includes(lineOf(mail.part.head, "message-id")!));
    const id = ++this.#last;
    this.#mails.add({
      id,
      thread: before?.thread ?? id,
      part,
      words: `${subject} ${from?.text} ${text}`.toLowerCase(),
      at,
      flags: new Set(flags),
      labels: new Set(labels),
    });
    this.sort();
  }

  move(mail: BoxedMail, from: Folder, to: Folder): void {
    mail.labels.delete(from.use);
    if (to.use !== "\\All") mail.labels.add(to.use);
    this.sort();
  }

  /** In the bin it is gone for good; elsewhere only from that folder. */
  drop(mail: BoxedMail, from: Folder): void {
    mail.labels.delete(from.use);
    if (from.use === "\\Trash") this.#mails.delete(mail);
    this.sort();
  }

  /** Puts each mail into the folders that its labels name, under a number of its own there. */
  sort(): void {
    for (const folder of this.folders) {
      const shown = new Set([...this.#mails].filter((mail) => isIn(folder, mail)));
      for (const [uid, mail] of folder.mails) if (!shown.delete(mail)) folder.mails.delete(uid);
      for (const mail of shown) folder.mails.set(folder.nextUid++, mail);
    }
  }
}

function isIn({ use }: Folder, { labels }: BoxedMail): boolean {
  const away = ["\\Trash", "\\Junk"].find((label) => labels.has(label));
  return away ? use === away : use === "\\All" || labels.has(use);
}

export class PostOffice {
  readonly boxes = new Map<string, Box>();
  /** What the servers say instead, by how a command begins: "AUTH", "RCPT TO:<asha@…" or, to whoever connects, "". */
  readonly refusals = new Map<string, string>();

  /** Whether nobody can have this address, though others of the same domain are here. What goes elsewhere is lost. */
  isUnknown(address: string): boolean {
    const domain = address.slice(address.indexOf("@"));
    return !this.boxes.has(address) && [...this.boxes.keys()].some((known) => known.endsWith(domain));
  }

  refusalOf(command: string): string | undefined {
    return [...this.refusals].find(([start]) => (start ? command.startsWith(start) : !command))?.[1];
  }

  open(address: string, password: string): Box {
    const box = new Box(password);
    this.boxes.set(address, box);
    return box;
  }

  signIn(address: string, password: string): Box | undefined {
    const box = this.boxes.get(address.toLowerCase());
    return box?.password === password ? box : undefined;
  }
}
