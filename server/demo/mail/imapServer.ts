import { createServer, type Server, type Socket } from "node:net";
import { createCommandReader, type ImapArgument, parseCommand } from "./imapCommands";
import type { DemoMailbox, MailFolder, MailServerState, StoredMail } from "./mailServerState";
import { formatBodyStructure, formatEnvelope, getHeader, getSection, quote } from "./mime";

const CAPABILITIES = "IMAP4rev1 ID SPECIAL-USE MOVE UIDPLUS";
const LABEL_EXTENSION = "X-GM-EXT-1";

interface ImapServerOptions {
  /** Whether mails have labels and thread ids. Otherwise they only have folders and flags, as with most providers. */
  hasLabels?: boolean;
}

export const createImapServer = (
  state: MailServerState,
  { hasLabels = true }: ImapServerOptions = {},
): Server => createServer({ noDelay: true }, (socket) => new ImapSession(socket, state, hasLabels));

/** Its message is sent as the reply to the command. */
class ErrorReply extends Error {}

/** A mail of the selected folder. */
interface NumberedMail {
  /** The mail's position in the folder, from 1. It changes when earlier mails are removed. */
  sequenceNumber: number;
  uid: number;
  mail: StoredMail;
}

class ImapSession {
  #mailbox?: DemoMailbox;
  /** The selected folder. */
  #folder?: MailFolder;
  /** The mails of the selected folder that were reported to the other side, in the order of their sequence numbers. */
  #reportedUids: number[] = [];

  constructor(
    private readonly socket: Socket,
    private readonly state: MailServerState,
    private readonly hasLabels: boolean,
  ) {
    socket.setEncoding("latin1");
    socket.on("error", () => socket.destroy());
    socket.on(
      "data",
      createCommandReader(
        () => this.#sendLine("+ Go on"),
        (command) => this.#handleCommand(command),
      ),
    );
    this.#sendLine("* OK Ready");
  }

  #sendLine(line: string): void {
    this.socket.write(`${line}\r\n`, "latin1");
  }

  #handleCommand(command: string): void {
    const [tag, firstWord, ...rest] = parseCommand(command) as [string, string, ...ImapArgument[]];
    const byUid = firstWord.toUpperCase() === "UID";
    const name = byUid ? String(rest.shift()).toUpperCase() : firstWord.toUpperCase();
    try {
      const handler = this.#commandHandlers[name];
      const errorReply = this.state.findErrorReply(name);
      if (errorReply) throw new ErrorReply(errorReply);
      if (!handler) throw new ErrorReply("BAD Unknown here");
      const reply = handler(rest, byUid) ?? "OK Done";
      // IMAP forbids reports of removed mails during these commands, because they would change the sequence numbers.
      if (!["FETCH", "STORE", "SEARCH"].includes(name)) this.#reportChanges();
      this.#sendLine(`${tag} ${reply}`);
    } catch (error) {
      if (!(error instanceof ErrorReply)) throw error;
      this.#sendLine(`${tag} ${error.message}`);
    }
    if (name === "LOGOUT") this.socket.end();
  }

  /**
   * Each handler returns the reply to its command, or undefined for "OK Done". With `byUid`, ranges contain UIDs
   * instead of sequence numbers.
   */
  readonly #commandHandlers: Record<string, (args: ImapArgument[], byUid: boolean) => string | undefined> = {
    CAPABILITY: () =>
      this.#sendUntagged(`CAPABILITY ${CAPABILITIES}${this.hasLabels ? ` ${LABEL_EXTENSION}` : ""}`),
    ID: () => this.#sendUntagged("ID NIL"),
    NOOP: () => undefined,
    LOGOUT: () => this.#sendUntagged("BYE Goodbye"),
    LOGIN: ([address, password]) => {
      this.#mailbox = this.state.signIn(String(address), String(password));
      if (!this.#mailbox) throw new ErrorReply("NO [AUTHENTICATIONFAILED] Invalid credentials");
      return undefined;
    },
    LIST: ([, pattern]) => {
      if (pattern === "") return this.#sendUntagged('LIST (\\Noselect) "/" ""');
      for (const { path, specialUse } of this.#getMailboxOrThrow().folders) {
        if (pattern !== "*" && pattern !== path) continue;
        this.#sendUntagged(
          `LIST (\\HasNoChildren${specialUse === "\\Inbox" ? "" : ` ${specialUse}`}) "/" ${quote(path)}`,
        );
      }
      return undefined;
    },
    LSUB: () => undefined,
    STATUS: ([path, items]) => {
      const { mails, nextUid } = this.#getFolderOrThrow(path);
      const unseen = [...mails.values()].filter(({ flags }) => !flags.has("\\Seen")).length;
      const counts: Record<string, number> = {
        MESSAGES: mails.size,
        UNSEEN: unseen,
        UIDNEXT: nextUid,
        UIDVALIDITY: 1,
      };
      const values = (items as string[]).map((item) => `${item} ${counts[item] ?? 0}`);
      return this.#sendUntagged(`STATUS ${quote(String(path))} (${values.join(" ")})`);
    },
    SELECT: ([path]) => this.#selectFolder(path),
    EXAMINE: ([path]) => this.#selectFolder(path),
    FETCH: ([range, items], byUid) => {
      for (const mail of this.#selectMails(String(range), byUid))
        this.#sendMailData(mail, [items].flat() as string[]);
      return undefined;
    },
    STORE: ([range, item, values], byUid) => {
      const [, sign, attribute] = String(item).match(/^([+-]?)(FLAGS|X-GM-LABELS)/i)!;
      for (const numberedMail of this.#selectMails(String(range), byUid)) {
        const storedValues =
          attribute.toUpperCase() === "FLAGS" ? numberedMail.mail.flags : numberedMail.mail.labels;
        if (!sign) storedValues.clear();
        for (const value of [values].flat() as string[])
          sign === "-" ? storedValues.delete(value) : storedValues.add(value);
        if (!String(item).endsWith(".SILENT")) this.#sendMailData(numberedMail, ["FLAGS"]);
      }
      this.#getMailboxOrThrow().updateFolders();
      return undefined;
    },
    SEARCH: (args, byUid) => {
      const searchKeys = (args[0] === "CHARSET" ? args.slice(2) : args).flat(9) as string[];
      const conditions: ((mail: NumberedMail) => boolean)[] = [];
      while (searchKeys.length > 0) conditions.push(this.#takeSearchCondition(searchKeys));
      const found = this.#listMails().filter((mail) => conditions.every((matches) => matches(mail)));
      return this.#sendUntagged(
        `SEARCH ${found.map(({ uid, sequenceNumber }) => (byUid ? uid : sequenceNumber)).join(" ")}`.trim(),
      );
    },
    MOVE: ([range, path], byUid) => {
      const targetFolder = this.#getFolderOrThrow(path);
      for (const { mail } of this.#selectMails(String(range), byUid))
        this.#getMailboxOrThrow().move(mail, this.#folder!, targetFolder);
      return undefined;
    },
    EXPUNGE: ([range], byUid) => {
      for (const { mail } of this.#selectMails(String(range ?? "1:*"), byUid)) {
        if (mail.flags.has("\\Deleted")) this.#getMailboxOrThrow().removeFromFolder(mail, this.#folder!);
      }
      return undefined;
    },
  };

  /** Sends a line that isn't the reply to a certain command. */
  #sendUntagged(text: string): undefined {
    this.#sendLine(`* ${text}`);
  }

  #getMailboxOrThrow(): DemoMailbox {
    if (!this.#mailbox) throw new ErrorReply("NO Sign in first");
    return this.#mailbox;
  }

  #getFolderOrThrow(path: ImapArgument): MailFolder {
    const folder = this.#getMailboxOrThrow().folders.find((other) => other.path === path);
    if (!folder) throw new ErrorReply("NO [NONEXISTENT] Unknown folder");
    return folder;
  }

  #selectFolder(path: ImapArgument): string {
    this.#folder = this.#getFolderOrThrow(path);
    this.#reportedUids = [...this.#folder.mails.keys()];
    this.#sendUntagged("FLAGS (\\Answered \\Flagged \\Draft \\Deleted \\Seen)");
    this.#sendUntagged("OK [PERMANENTFLAGS (\\Answered \\Flagged \\Draft \\Deleted \\Seen \\*)] Any");
    this.#sendUntagged(`${this.#reportedUids.length} EXISTS`);
    this.#sendUntagged("OK [UIDVALIDITY 1] Valid");
    this.#sendUntagged(`OK [UIDNEXT ${this.#folder.nextUid}] Next`);
    return "OK [READ-WRITE] Open";
  }

  /** Reports mails that were removed from or added to the selected folder since the last report. */
  #reportChanges(): void {
    if (!this.#folder) return;
    const { mails } = this.#folder;
    for (const uid of this.#reportedUids.filter((reportedUid) => !mails.has(reportedUid))) {
      this.#sendUntagged(`${this.#reportedUids.indexOf(uid) + 1} EXPUNGE`);
      this.#reportedUids = this.#reportedUids.filter((reportedUid) => reportedUid !== uid);
    }
    if (mails.size === this.#reportedUids.length) return;
    this.#reportedUids = [...mails.keys()];
    this.#sendUntagged(`${this.#reportedUids.length} EXISTS`);
  }

  #listMails(): NumberedMail[] {
    return this.#reportedUids.flatMap((uid, index) => {
      const mail = this.#folder!.mails.get(uid);
      return mail ? [{ uid, sequenceNumber: index + 1, mail }] : [];
    });
  }

  /** Returns the mails in ranges such as "3", "1:5" or "7,9:*". */
  #selectMails(ranges: string, byUid: boolean): NumberedMail[] {
    const mails = this.#listMails();
    const getNumber = ({ uid, sequenceNumber }: NumberedMail) => (byUid ? uid : sequenceNumber);
    const last = mails.length > 0 ? getNumber(mails.at(-1)!) : 0;
    const parsedRanges = ranges.split(",").map((range) => {
      const [from, to = from] = range.split(":").map((end) => (end === "*" ? last : Number(end)));
      return [Math.min(from, to), Math.max(from, to)];
    });
    return mails.filter((mail) =>
      parsedRanges.some(([from, to]) => getNumber(mail) >= from && getNumber(mail) <= to),
    );
  }

  #sendMailData({ sequenceNumber, uid, mail }: NumberedMail, items: string[]): void {
    const { part, flags, labels, receivedAt } = mail;
    const formatItem: Record<string, () => string> = {
      UID: () => String(uid),
      FLAGS: () => `(${[...flags].join(" ")})`,
      INTERNALDATE: () =>
        quote(receivedAt.toUTCString().replace(/^\w+, (\d+) (\w+) (\d+) (.*) GMT$/, "$1-$2-$3 $4 +0000")),
      "RFC822.SIZE": () => String(part.headerText.length + part.body.length),
      ENVELOPE: () => formatEnvelope(part.headerText),
      BODYSTRUCTURE: () => formatBodyStructure(part),
      "X-GM-MSGID": () => String(mail.id),
      "X-GM-THRID": () => String(mail.threadId),
      "X-GM-LABELS": () => `(${[...labels].map(quote).join(" ")})`,
    };
    const formattedItems = [...new Set(["UID", ...items])].map((item) => {
      const [, section, start, length] = item.match(/^BODY(?:\.PEEK)?\[(.*?)\](?:<(\d+)\.(\d+)>)?$/i) ?? [];
      if (section === undefined) return `${item} ${formatItem[item.toUpperCase()]()}`;
      const sectionText = getSection(part, section.toUpperCase());
      const text = start ? sectionText.slice(Number(start), Number(start) + Number(length)) : sectionText;
      return `BODY[${section}]${start ? `<${start}>` : ""} ${text ? `{${text.length}}\r\n${text}` : "NIL"}`;
    });
    this.#sendUntagged(`${sequenceNumber} FETCH (${formattedItems.join(" ")})`);
  }

  /** Removes the first condition from `searchKeys`, and returns a function that checks it. */
  #takeSearchCondition(searchKeys: string[]): (mail: NumberedMail) => boolean {
    const key = searchKeys.shift()!.toUpperCase();
    const takeText = () => Buffer.from(searchKeys.shift()!, "latin1").toString().toLowerCase();
    const checkFlag = (flag: string, isSet: boolean) => (numberedMail: NumberedMail) =>
      numberedMail.mail.flags.has(flag) === isSet;
    switch (key) {
      case "ALL":
        return () => true;
      case "SEEN":
      case "UNSEEN":
        return checkFlag("\\Seen", key === "SEEN");
      case "FLAGGED":
        return checkFlag("\\Flagged", true);
      case "KEYWORD":
        return checkFlag(searchKeys.shift()!, true);
      case "NOT": {
        const matches = this.#takeSearchCondition(searchKeys);
        return (mail) => !matches(mail);
      }
      case "OR": {
        const conditions = [this.#takeSearchCondition(searchKeys), this.#takeSearchCondition(searchKeys)];
        return (mail) => conditions.some((matches) => matches(mail));
      }
      case "HEADER": {
        const [name, value] = [takeText(), takeText()];
        return ({ mail }) => getHeader(mail.part.headerText, name)?.toLowerCase().includes(value) ?? false;
      }
      case "X-GM-THRID": {
        const threadId = Number(takeText());
        return ({ mail }) => mail.threadId === threadId;
      }
      case "TEXT":
      case "X-GM-RAW": {
        const words = takeText().split(/\s+/);
        return ({ mail }) =>
          words.every((word) =>
            word === "is:important" ? mail.labels.has("\\Important") : mail.searchText.includes(word),
          );
      }
      default:
        throw new ErrorReply(`BAD Can't search by ${key}`);
    }
  }
}
