import { getHeapStatistics } from "node:v8";
import { Refusal } from "@server/store/refusal";
import { ImapFlow } from "imapflow";
import type { EmailFolder } from "@/contract/constants/emailMessages";
import { createTimeoutError, MAIL_SERVER_TIMEOUT_MS, MailLoginError, toMailError } from "./mailErrors";
import type { MailHost } from "./mailHosts";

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
export class ConnectedMailbox {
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

  findFolderPath(folder: EmailFolder): string | undefined {
    return USES[folder].flatMap((use) => this.#paths.get(use) ?? [])[0];
  }

  getFolderPathOrThrow(folder: EmailFolder): string {
    const path = this.findFolderPath(folder);
    if (path) return path;
    throw new Refusal(
      "not_found",
      `This mailbox doesn't show its folder "${folder}". Switch it on for IMAP in the provider's settings.`,
    );
  }

  /** Opens a folder, to do something with mails in it whose numbers are known. */
  async openFolder(folder: EmailFolder): Promise<void> {
    const path = this.getFolderPathOrThrow(folder);
    const { mailbox } = this.client;
    if (!mailbox || mailbox.path !== path) await this.client.mailboxOpen(path);
  }

  /** Opens a folder as it is now, and says how many mails lie in it. */
  async reopenFolder(folder: EmailFolder): Promise<number> {
    return (await this.client.mailboxOpen(this.getFolderPathOrThrow(folder))).exists;
  }
}

export interface MailboxTaskOptions {
  /**
   * Of those that wait only the newest is done. Searches were on the way to it, letter by letter, and whoever leafs through
   * his mail has left the others behind.
   */
  cancelsWaiting?: "search" | "message";
  /** Whether all that somebody looks at comes first. */
  isLowPriority?: boolean;
  /** Whether it may take minutes: it gets a connection of its own, and nothing else waits for it. */
  usesOwnConnection?: boolean;
}

const LOOK_EVERY_MS = 1000;
/** While some servers search, they say every ten seconds that they do. That is less, and holds up all that waits. */
const LEAST_BYTES = 200;

const MB = 1024 * 1024;
/** Twice what any mail has. Some servers never come to an end, and all they say is held in memory. */
const MOST_BYTES = 50 * MB;
/** Folders fill far more of it than mails, and are listed before one of them is open. */
const MOST_BYTES_OF_FOLDERS = 10 * MB;

interface Task extends MailboxTaskOptions {
  run: (mailbox: ConnectedMailbox) => Promise<unknown>;
  end: (result: Promise<unknown>) => void;
}

/** A connection to somebody's mailbox. It is opened when it is needed, and what is asked of it is done in turn. */
export class MailboxQueue {
  readonly #waiting: Task[] = [];
  #isBusy = false;
  #client?: ImapFlow;
  #open?: ConnectedMailbox;

  constructor(
    private readonly address: string,
    private readonly host: MailHost,
    private readonly password: string,
  ) {}

  run<T>(run: (mailbox: ConnectedMailbox) => Promise<T>, options: MailboxTaskOptions = {}): Promise<T> {
    const { cancelsWaiting } = options;
    for (const task of this.#waiting.filter(
      (other) => cancelsWaiting && other.cancelsWaiting === cancelsWaiting,
    )) {
      this.#drop(task, new Refusal("conflict", `A newer ${cancelsWaiting} has taken the place of this one.`));
    }
    return new Promise<T>((resolve, reject) => {
      const task: Task = {
        ...options,
        run,
        end: (result) =>
          void result
            .then(resolve as () => void, (error) => reject(toMailError(error, this.address)))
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
        if (silence < MAIL_SERVER_TIMEOUT_MS) return;
        // What still waits is never begun, and what hangs ends with its connection.
        if (!this.#waiting.includes(task)) this.disconnect();
        this.#drop(task, createTimeoutError(this.address));
      }, LOOK_EVERY_MS);
      this.#waiting.push(task);
      void this.#work();
    });
  }

  /** How many bytes have come in. A new connection counts from 0. */
  get #received(): number {
    return this.#client?.stats().received ?? 0;
  }

  disconnect(): void {
    this.#client?.close();
  }

  /** Closes it, and drops what still waits: that would sign in again. */
  cancelAll(
    reason = new Refusal("server_error", `${this.address} has just been signed out. Try again.`),
  ): void {
    this.disconnect();
    for (const task of [...this.#waiting]) this.#drop(task, reason);
  }

  #drop(task: Task, reason: Refusal): void {
    const place = this.#waiting.indexOf(task);
    if (place >= 0) this.#waiting.splice(place, 1);
    task.end(Promise.reject(reason));
  }

  #next(): Task | undefined {
    const place = this.#waiting.findIndex(({ isLowPriority }) => !isLowPriority);
    return this.#waiting.splice(Math.max(place, 0), 1)[0];
  }

  async #work(): Promise<void> {
    if (this.#isBusy) return;
    this.#isBusy = true;
    for (let task = this.#next(); task; task = this.#next()) {
      const result = this.#signedIn().then(task.run);
      task.end(result);
      // It may have rested on what was known of the mailbox, such as a folder's name. The next one asks anew.
      await result.catch(() => this.disconnect());
      // The next one may take as much.
      this.#client?.stats(true);
    }
    this.#isBusy = false;
  }

  async #signedIn(): Promise<ConnectedMailbox> {
    if (this.#open && this.#client?.usable) return this.#open;
    const client = createImapClient(this.address, this.host, this.password);
    this.#client = client;
    await client.connect().catch((error) => {
      const reason = toMailError(error, this.address);
      if (reason instanceof MailLoginError) this.cancelAll(reason);
      throw reason;
    });
    this.#open = new ConnectedMailbox(client, await client.list());
    return this.#open;
  }
}

export function createImapClient(
  address: string,
  { skipStartTls, ...host }: MailHost,
  password: string,
): ImapFlow {
  const client = new ImapFlow({
    ...host,
    auth: { user: address, pass: password },
    doSTARTTLS: !host.secure && !skipStartTls,
    clientInfo: { name: "Kavlo" },
    logger: false,
    disableAutoIdle: true,
    connectionTimeout: MAIL_SERVER_TIMEOUT_MS,
    greetingTimeout: MAIL_SERVER_TIMEOUT_MS,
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
