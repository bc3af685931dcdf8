import { getHeapStatistics } from "node:v8";
import { Refusal } from "@server/store/refusal";
import { ImapFlow } from "imapflow";
import type { EmailFolder } from "@/contract/constants/emailMessages";
import type { MailHost } from "./account";
import { explained, LoginRefused, PATIENCE_MS, tooSlow } from "./failures";

/** What each folder is for. Their names differ by provider and language. */
const USES: Record<EmailFolder, readonly string[]> = {
  INBOX: ["\\Inbox"],
  Sent: ["\\Sent"],
  Drafts: ["\\Drafts"],
  Spam: ["\\Junk"],
  "All Mail": ["\\All", "\\Archive"],
  Trash: ["\\Trash"],
};

/** A mailbox that is signed in to. */
export class OpenMailbox {
  readonly #paths: ReadonlyMap<string, string>;

  constructor(
    readonly client: ImapFlow,
    folders: Awaited<ReturnType<ImapFlow["list"]>>,
  ) {
    this.#paths = new Map(
      folders.flatMap(({ specialUse, path }) => (specialUse ? [[specialUse, path]] : [])),
    );
  }

  /** Whether mails carry the provider's labels. Otherwise they have keywords. */
  get hasLabels(): boolean {
    return this.client.capabilities.has("X-GM-EXT-1");
  }

  pathOf(folder: EmailFolder): string | undefined {
    return USES[folder].flatMap((use) => this.#paths.get(use) ?? [])[0];
  }

  getPathOrThrow(folder: EmailFolder): string {
    const path = this.pathOf(folder);
    if (path) return path;
    throw new Refusal(
      "not_found",
      `This mailbox doesn't show its folder "${folder}". Switch it on for IMAP in the provider's settings.`,
    );
  }

  /** Opens a folder, to do something with mails in it whose numbers are known. */
  async open(folder: EmailFolder): Promise<void> {
    const path = this.getPathOrThrow(folder);
    const { mailbox } = this.client;
    if (!mailbox || mailbox.path !== path) await this.client.mailboxOpen(path);
  }

  /** Opens a folder as it is now, and says how many mails lie in it. */
  async openAnew(folder: EmailFolder): Promise<number> {
    return (await this.client.mailboxOpen(this.getPathOrThrow(folder))).exists;
  }
}

export interface AskOptions {
  /**
   * Of those that wait only the newest is done. Searches were on the way to it, letter by letter, and whoever leafs through
   * his mail has left the others behind.
   */
  newestOf?: "search" | "message";
  /** Whether all that somebody looks at comes first. */
  canWait?: boolean;
  /** Whether it may take minutes: it gets a connection of its own, and nothing else waits for it. */
  isLarge?: boolean;
}

const LOOK_EVERY_MS = 1000;
/** While some servers search, they say every ten seconds that they do. That is less, and holds up all that waits. */
const LEAST_BYTES = 200;

const MB = 1024 * 1024;
/** Twice what any mail has. Some servers never come to an end, and all they say is held in memory. */
const MOST_BYTES = 50 * MB;
/** Folders fill far more of it than mails, and are listed before one of them is open. */
const MOST_BYTES_OF_FOLDERS = 10 * MB;

interface Task extends AskOptions {
  run: (mailbox: OpenMailbox) => Promise<unknown>;
  end: (result: Promise<unknown>) => void;
}

/** A connection to somebody's mailbox. It is opened when it is needed, and what is asked of it is done in turn. */
export class Mailbox {
  readonly #waiting: Task[] = [];
  #isBusy = false;
  #client?: ImapFlow;
  #open?: OpenMailbox;

  constructor(
    private readonly address: string,
    private readonly host: MailHost,
    private readonly password: string,
  ) {}

  ask<T>(run: (mailbox: OpenMailbox) => Promise<T>, options: AskOptions = {}): Promise<T> {
    const { newestOf } = options;
    for (const task of this.#waiting.filter((other) => newestOf && other.newestOf === newestOf)) {
      this.#drop(task, new Refusal("conflict", `A newer ${newestOf} has taken the place of this one.`));
    }
    return new Promise<T>((resolve, reject) => {
      const task: Task = {
        ...options,
        run,
        end: (result) =>
          void result
            .then(resolve as () => void, (error) => reject(explained(error, this.address)))
            .finally(() => clearInterval(watch)),
      };
      let received = this.#received;
      let silence = 0;
      const watch = setInterval(() => {
        silence += LOOK_EVERY_MS;
        if (Math.abs(this.#received - received) >= LEAST_BYTES) {
          received = this.#received;
          silence = 0;
        }
        if (silence < PATIENCE_MS) return;
        // What still waits is never begun, and what hangs ends with its connection.
        if (!this.#waiting.includes(task)) this.close();
        this.#drop(task, tooSlow(this.address));
      }, LOOK_EVERY_MS);
      this.#waiting.push(task);
      void this.#work();
    });
  }

  /** How many bytes have come in. A new connection counts from 0. */
  get #received(): number {
    return this.#client?.stats().received ?? 0;
  }

  close(): void {
    this.#client?.close();
  }

  /** Closes it, and drops what still waits: that would sign in again. */
  end(reason = new Refusal("server_error", `${this.address} has just been signed out. Try again.`)): void {
    this.close();
    for (const task of [...this.#waiting]) this.#drop(task, reason);
  }

  #drop(task: Task, reason: Refusal): void {
    const place = this.#waiting.indexOf(task);
    if (place >= 0) this.#waiting.splice(place, 1);
    task.end(Promise.reject(reason));
  }

  #next(): Task | undefined {
    const place = this.#waiting.findIndex(({ canWait }) => !canWait);
    return this.#waiting.splice(Math.max(place, 0), 1)[0];
  }

  async #work(): Promise<void> {
    if (this.#isBusy) return;
    this.#isBusy = true;
    for (let task = this.#next(); task; task = this.#next()) {
      const result = this.#signedIn().then(task.run);
      task.end(result);
      // It may have rested on what was known of the mailbox, such as a folder's name. The next one asks anew.
      await result.catch(() => this.close());
      // The next one may take as much.
      this.#client?.stats(true);
    }
    this.#isBusy = false;
  }

  async #signedIn(): Promise<OpenMailbox> {
    if (this.#open && this.#client?.usable) return this.#open;
    const client = imapClient(this.address, this.host, this.password);
    this.#client = client;
    await client.connect().catch((error) => {
      const reason = explained(error, this.address);
      if (reason instanceof LoginRefused) this.end(reason);
      throw reason;
    });
    this.#open = new OpenMailbox(client, await client.list());
    return this.#open;
  }
}

export function imapClient(address: string, { isStandIn, ...host }: MailHost, password: string): ImapFlow {
  const client = new ImapFlow({
    ...host,
    auth: { user: address, pass: password },
    doSTARTTLS: !host.secure && !isStandIn,
    clientInfo: { name: "Kavlo" },
    logger: false,
    disableAutoIdle: true,
    connectionTimeout: PATIENCE_MS,
    greetingTimeout: PATIENCE_MS,
    maxResponseSize: MOST_BYTES,
  });
  // Whoever waits for an answer hears of it. Between two of them the connection may end, and is opened again.
  client.on("error", () => {});
  const watch = setInterval(() => {
    const { used_heap_size, heap_size_limit } = getHeapStatistics();
    // Several such servers would fill the memory together.
    const isFull = used_heap_size > heap_size_limit * 0.8;
    const most = client.mailbox ? MOST_BYTES : MOST_BYTES_OF_FOLDERS;
    if (client.stats().received > (isFull ? MB : most)) client.close();
  }, LOOK_EVERY_MS);
  client.once("close", () => clearInterval(watch));
  return client;
}
