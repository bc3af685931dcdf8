import { createServer, type Server, type Socket } from "node:net";
import { commandReader, type Word, wordsOf } from "./imapWords";
import { envelopeOf, lineOf, quoted, sectionOf, structureOf } from "./mime";
import type { Box, BoxedMail, Folder, PostOffice } from "./postOffice";

const CAPABILITIES = "IMAP4rev1 ID SPECIAL-USE MOVE UIDPLUS";
const LABELS = "X-GM-EXT-1";

interface Options {
  /** Whether mails have labels and threads, as with the client's own provider. Others know folders and flags alone. */
  hasLabels?: boolean;
}

/** Shows those who have a box here their mails. */
export const imapServer = (office: PostOffice, { hasLabels = true }: Options = {}): Server =>
  createServer({ noDelay: true }, (socket) => new Session(socket, office, hasLabels));

class Refusal extends Error {}

/** A mail with its place and its number in the folder that is open. */
interface Shown {
  place: number;
  uid: number;
  mail: BoxedMail;
}

class Session {
  #box?: Box;
  #folder?: Folder;
  /** What the other side knows to be there. */
  #known: number[] = [];

  constructor(
    private readonly socket: Socket,
    private readonly office: PostOffice,
    private readonly hasLabels: boolean,
  ) {
    socket.setEncoding("latin1");
    socket.on("error", () => socket.destroy());
    socket.on(
      "data",
      commandReader(
        () => this.#say("+ Go on"),
        (command) => this.#take(command),
      ),
    );
    this.#say("* OK Ready");
  }

  #say(line: string): void {
    this.socket.write(`${line}\r\n`, "latin1");
  }

  #take(command: string): void {
    const [tag, first, ...rest] = wordsOf(command) as [string, string, ...Word[]];
    const byUid = first.toUpperCase() === "UID";
    const name = byUid ? String(rest.shift()).toUpperCase() : first.toUpperCase();
    try {
      const answer = this.#commands[name];
      const refusal = this.office.refusalOf(name);
      if (refusal) throw new Refusal(refusal);
      if (!answer) throw new Refusal("BAD Unknown here");
      const said = answer(rest, byUid) ?? "OK Done";
      if (!["FETCH", "STORE", "SEARCH"].includes(name)) this.#tellChanges();
      this.#say(`${tag} ${said}`);
    } catch (error) {
      if (!(error instanceof Refusal)) throw error;
      this.#say(`${tag} ${error.message}`);
    }
    if (name === "LOGOUT") this.socket.end();
  }

  readonly #commands: Record<string, (words: Word[], byUid: boolean) => string | undefined> = {
    CAPABILITY: () => this.#tell(`CAPABILITY ${CAPABILITIES}${this.hasLabels ? ` ${LABELS}` : ""}`),
    ID: () => this.#tell("ID NIL"),
    NOOP: () => undefined,
    LOGOUT: () => this.#tell("BYE Goodbye"),
    LOGIN: ([address, password]) => {
      this.#box = this.office.signIn(String(address), String(password));
      if (!this.#box) throw new Refusal("NO [AUTHENTICATIONFAILED] Invalid credentials");
      return undefined;
    },
    LIST: ([, pattern]) => {
      if (pattern === "") return this.#tell('LIST (\\Noselect) "/" ""');
      for (const { path, use } of this.#getBoxOrThrow().folders) {
        if (pattern !== "*" && pattern !== path) continue;
        this.#tell(`LIST (\\HasNoChildren${use === "\\Inbox" ? "" : ` ${use}`}) "/" ${quoted(path)}`);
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
      const told = (items as string[]).map((item) => `${item} ${counts[item] ?? 0}`);
      return this.#tell(`STATUS ${quoted(String(path))} (${told.join(" ")})`);
    },
    SELECT: ([path]) => this.#open(path),
    EXAMINE: ([path]) => this.#open(path),
    FETCH: ([range, items], byUid) => {
      for (const shown of this.#among(String(range), byUid)) this.#fetch(shown, [items].flat() as string[]);
      return undefined;
    },
    STORE: ([range, item, values], byUid) => {
      const [, sign, what] = String(item).match(/^([+-]?)(FLAGS|X-GM-LABELS)/i)!;
      for (const shown of this.#among(String(range), byUid)) {
        const kept = what.toUpperCase() === "FLAGS" ? shown.mail.flags : shown.mail.labels;
        if (!sign) kept.clear();
        for (const value of [values].flat() as string[]) sign === "-" ? kept.delete(value) : kept.add(value);
        if (!String(item).endsWith(".SILENT")) this.#fetch(shown, ["FLAGS"]);
      }
      this.#getBoxOrThrow().sort();
      return undefined;
    },
    SEARCH: (words, byUid) => {
      const keys = (words[0] === "CHARSET" ? words.slice(2) : words).flat(9) as string[];
      const tests: ((shown: Shown) => boolean)[] = [];
      while (keys.length > 0) tests.push(this.#test(keys));
      const found = this.#shown().filter((shown) => tests.every((test) => test(shown)));
      return this.#tell(`SEARCH ${found.map(({ uid, place }) => (byUid ? uid : place)).join(" ")}`.trim());
    },
    MOVE: ([range, path], byUid) => {
      const to = this.#getFolderOrThrow(path);
      for (const { mail } of this.#among(String(range), byUid))
        this.#getBoxOrThrow().move(mail, this.#folder!, to);
      return undefined;
    },
    EXPUNGE: ([range], byUid) => {
      for (const { mail } of this.#among(String(range ?? "1:*"), byUid)) {
        if (mail.flags.has("\\Deleted")) this.#getBoxOrThrow().drop(mail, this.#folder!);
      }
      return undefined;
    },
  };

  #tell(text: string): undefined {
    this.#say(`* ${text}`);
  }

  #getBoxOrThrow(): Box {
    if (!this.#box) throw new Refusal("NO Sign in first");
    return this.#box;
  }

  #getFolderOrThrow(path: Word): Folder {
    const folder = this.#getBoxOrThrow().folders.find((known) => known.path === path);
    if (!folder) throw new Refusal("NO [NONEXISTENT] Unknown folder");
    return folder;
  }

  #open(path: Word): string {
    this.#folder = this.#getFolderOrThrow(path);
    this.#known = [...this.#folder.mails.keys()];
    this.#tell("FLAGS (\\Answered \\Flagged \\Draft \\Deleted \\Seen)");
    this.#tell("OK [PERMANENTFLAGS (\\Answered \\Flagged \\Draft \\Deleted \\Seen \\*)] Any");
    this.#tell(`${this.#known.length} EXISTS`);
    this.#tell("OK [UIDVALIDITY 1] Valid");
    this.#tell(`OK [UIDNEXT ${this.#folder.nextUid}] Next`);
    return "OK [READ-WRITE] Open";
  }

  /** Says which mails have gone from the open folder since, and how many are there now. */
  #tellChanges(): void {
    if (!this.#folder) return;
    const { mails } = this.#folder;
    for (const uid of this.#known.filter((known) => !mails.has(known))) {
      this.#tell(`${this.#known.indexOf(uid) + 1} EXPUNGE`);
      this.#known = this.#known.filter((known) => known !== uid);
    }
    if (mails.size === this.#known.length) return;
    this.#known = [...mails.keys()];
    this.#tell(`${this.#known.length} EXISTS`);
  }

  #shown(): Shown[] {
    return this.#known.flatMap((uid, index) => {
      const mail = this.#folder!.mails.get(uid);
      return mail ? [{ uid, place: index + 1, mail }] : [];
    });
  }

  /** Those in "3", "1:5" or "7,9:*". */
  #among(ranges: string, byUid: boolean): Shown[] {
    const shown = this.#shown();
    const numberOf = ({ uid, place }: Shown) => (byUid ? uid : place);
    const last = shown.length > 0 ? numberOf(shown.at(-1)!) : 0;
    const among = ranges.split(",").map((range) => {
      const [from, to = from] = range.split(":").map((end) => (end === "*" ? last : Number(end)));
      return [Math.min(from, to), Math.max(from, to)];
    });
    return shown.filter((one) => among.some(([from, to]) => numberOf(one) >= from && numberOf(one) <= to));
  }

  #fetch({ place, uid, mail }: Shown, items: string[]): void {
    const { part, flags, labels, at } = mail;
    const values: Record<string, () => string> = {
      UID: () => String(uid),
      FLAGS: () => `(${[...flags].join(" ")})`,
      INTERNALDATE: () =>
        quoted(at.toUTCString().replace(/^\w+, (\d+) (\w+) (\d+) (.*) GMT$/, "$1-$2-$3 $4 +0000")),
      "RFC822.SIZE": () => String(part.head.length + part.body.length),
      ENVELOPE: () => envelopeOf(part.head),
      BODYSTRUCTURE: () => structureOf(part),
      "X-GM-MSGID": () => String(mail.id),
      "X-GM-THRID": () => String(mail.thread),
      "X-GM-LABELS": () => `(${[...labels].map(quoted).join(" ")})`,
    };
    const told = [...new Set(["UID", ...items])].map((item) => {
      const [, section, start, length] = item.match(/^BODY(?:\.PEEK)?\[(.*?)\](?:<(\d+)\.(\d+)>)?$/i) ?? [];
      if (section === undefined) return `${item} ${values[item.toUpperCase()]()}`;
      const all = sectionOf(part, section.toUpperCase());
      const some = start ? all.slice(Number(start), Number(start) + Number(length)) : all;
      return `BODY[${section}]${start ? `<${start}>` : ""} ${some ? `{${some.length}}\r\n${some}` : "NIL"}`;
    });
    this.#tell(`${place} FETCH (${told.join(" ")})`);
  }

  /** Takes the next condition from the front of what is searched for. */
  #test(keys: string[]): (shown: Shown) => boolean {
    const key = keys.shift()!.toUpperCase();
    const next = () => Buffer.from(keys.shift()!, "latin1").toString().toLowerCase();
    const flag = (name: string, is: boolean) => (shown: Shown) => shown.mail.flags.has(name) === is;
    switch (key) {
      case "ALL":
        return () => true;
      case "SEEN":
      case "UNSEEN":
        return flag("\\Seen", key === "SEEN");
      case "FLAGGED":
        return flag("\\Flagged", true);
      case "KEYWORD":
        return flag(keys.shift()!, true);
      case "NOT": {
        const test = this.#test(keys);
        return (shown) => !test(shown);
      }
      case "OR": {
        const tests = [this.#test(keys), this.#test(keys)];
        return (shown) => tests.some((test) => test(shown));
      }
      case "HEADER": {
        const [name, value] = [next(), next()];
        return ({ mail }) => lineOf(mail.part.head, name)?.toLowerCase().includes(value) ?? false;
      }
      case "X-GM-THRID": {
        const thread = Number(next());
        return ({ mail }) => mail.thread === thread;
      }
      case "TEXT":
      case "X-GM-RAW": {
        const words = next().split(/\s+/);
        return ({ mail }) =>
          words.every((word) =>
            word === "is:important" ? mail.labels.has("\\Important") : mail.words.includes(word),
          );
      }
      default:
        throw new Refusal(`BAD Can't search by ${key}`);
    }
  }
}
