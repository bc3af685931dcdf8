import { getHeapStatistics } from "node:v8";
import { Refusal } from "@server/store/refusal";
import { ImapFlow } from "imapflow";
import type { EmailFolder } from "@/contract/constants/emailMessages";
import { createTimeoutError, MAIL_SERVER_TIMEOUT_MS, MailLoginError, toMailError } from "./mailErrors";
import type { MailHost } from "./mailHosts";

/** The IMAP attributes by which a folder is found. Its name depends on the provider and the language. */
const FOLDER_ATTRIBUTES: Record<EmailFolder, readonly string[]> = {
  INBOX: ["\\Inbox"],
  Sent: ["\\Sent"],
  Drafts: ["\\Drafts"],
  Spam: ["\\Junk"],
  "All Mail": ["\\All", "\\Archive"],
  Trash: ["\\Trash"],
};

/** An IMAP connection that is signed in to a mailbox, with the paths of the mailbox's folders. */
export class ConnectedMailbox {
  readonly #pathsByAttribute: ReadonlyMap<string, string>;

  constructor(
    readonly client: ImapFlow,
    folders: Awaited<ReturnType<ImapFlow["list"]>>,
  ) {
    this.#pathsByAttribute = new Map(
      folders.flatMap(({ specialUse, path }) => (specialUse ? [[specialUse, path]] : [])),
    );
  }

  /** Whether mails have Gmail's labels. With other providers, they have IMAP keywords. */
  get hasLabels(): boolean {
    return this.client.capabilities.has("X-GM-EXT-1");
  }

  findFolderPath(folder: EmailFolder): string | undefined {
    return FOLDER_ATTRIBUTES[folder].flatMap((attribute) => this.#pathsByAttribute.get(attribute) ?? [])[0];
  }

  getFolderPathOrThrow(folder: EmailFolder): string {
    const path = this.findFolderPath(folder);
    if (path) return path;
    throw new Refusal(
      "not_found",
      `Kavlo can't open the folder "${folder}" of this mailbox. Switch on IMAP for this folder in your mail provider's settings.`,
    );
  }

  /** Opens a folder unless it is already open. That is enough to read or change mails by their uids. */
  async openFolder(folder: EmailFolder): Promise<void> {
    const path = this.getFolderPathOrThrow(folder);
    const { mailbox } = this.client;
    if (!mailbox || mailbox.path !== path) await this.client.mailboxOpen(path);
  }

  /** Opens a folder again, to see its current mails. Returns their number. */
  async reopenFolder(folder: EmailFolder): Promise<number> {
    return (await this.client.mailboxOpen(this.getFolderPathOrThrow(folder))).exists;
  }
}

export interface MailboxTaskOptions {
  /**
   * Cancels waiting tasks with the same value. The user doesn't need them any more after typing another letter of a
   * search, or opening another mail.
   */
  cancelsWaiting?: "search" | "message";
  /** Whether other waiting tasks run first, because no user is waiting for this one. */
  isLowPriority?: boolean;
  /** Whether the task may take minutes. It gets a connection of its own, so that other tasks don't wait for it. */
  usesOwnConnection?: boolean;
}

const WATCH_INTERVAL_MS = 1000;
/**
 * A task fails if the mail server sends fewer bytes than this within `MAIL_SERVER_TIMEOUT_MS`. During a search, some
 * mail servers send only a short line every ten seconds, and other tasks would wait for minutes.
 */
const MIN_PROGRESS_BYTES = 200;

const MB = 1024 * 1024;
/** Twice the size of the largest mails. The client keeps an answer in memory, and a faulty server may never end it. */
const MAX_RECEIVED_BYTES = 50 * MB;
/**
 * For the list of folders, which is read before a folder is open. It needs far more memory for each byte than mails.
 */
const MAX_FOLDER_LIST_BYTES = 10 * MB;

interface Task extends MailboxTaskOptions {
  run: (mailbox: ConnectedMailbox) => Promise<unknown>;
  finish: (result: Promise<unknown>) => void;
}

/** Runs tasks in a mailbox, one after another. Connects to the mail server when a task needs it. */
export class MailboxQueue {
  readonly #waitingTasks: Task[] = [];
  #isRunning = false;
  #client?: ImapFlow;
  #connectedMailbox?: ConnectedMailbox;

  constructor(
    private readonly address: string,
    private readonly host: MailHost,
    private readonly password: string,
  ) {}

  run<T>(run: (mailbox: ConnectedMailbox) => Promise<T>, options: MailboxTaskOptions = {}): Promise<T> {
    const { cancelsWaiting } = options;
    for (const task of this.#waitingTasks.filter(
      (other) => cancelsWaiting && other.cancelsWaiting === cancelsWaiting,
    )) {
      this.#cancel(
        task,
        new Refusal("conflict", `This was cancelled, because you have opened another ${cancelsWaiting}.`),
      );
    }
    return new Promise<T>((resolve, reject) => {
      const task: Task = {
        ...options,
        run,
        finish: (result) =>
          void result
            .then(resolve as () => void, (error) => reject(toMailError(error, this.address)))
            .finally(() => clearInterval(watch)),
      };
      let lastReceivedBytes = this.#receivedBytes;
      let silenceMs = 0;
      const watch = setInterval(() => {
        silenceMs += WATCH_INTERVAL_MS;
        if (Math.abs(this.#receivedBytes - lastReceivedBytes) >= MIN_PROGRESS_BYTES) {
          lastReceivedBytes = this.#receivedBytes;
          silenceMs = 0;
        }
        if (silenceMs < MAIL_SERVER_TIMEOUT_MS) return;
        // Only the running task needs the connection closed. A waiting one is removed before it starts.
        if (!this.#waitingTasks.includes(task)) this.disconnect();
        this.#cancel(task, createTimeoutError(this.address));
      }, WATCH_INTERVAL_MS);
      this.#waitingTasks.push(task);
      void this.#runTasks();
    });
  }

  /** Starts at 0 again with each task and each connection. */
  get #receivedBytes(): number {
    return this.#client?.stats().received ?? 0;
  }

  disconnect(): void {
    this.#client?.close();
  }

  /** Disconnects, and cancels all waiting tasks. They would sign in again. */
  cancelAll(
    reason = new Refusal(
      "server_error",
      `Kavlo was disconnected from the mailbox ${this.address}. Try again.`,
    ),
  ): void {
    this.disconnect();
    for (const task of [...this.#waitingTasks]) this.#cancel(task, reason);
  }

  #cancel(task: Task, reason: Refusal): void {
    const index = this.#waitingTasks.indexOf(task);
    if (index >= 0) this.#waitingTasks.splice(index, 1);
    task.finish(Promise.reject(reason));
  }

  #takeNextTask(): Task | undefined {
    const index = this.#waitingTasks.findIndex(({ isLowPriority }) => !isLowPriority);
    return this.#waitingTasks.splice(Math.max(index, 0), 1)[0];
  }

  async #runTasks(): Promise<void> {
    if (this.#isRunning) return;
    this.#isRunning = true;
    for (let task = this.#takeNextTask(); task; task = this.#takeNextTask()) {
      const result = this.#connect().then(task.run);
      task.finish(result);
      // The known folder paths may be outdated, so the next task connects again and reads them.
      await result.catch(() => this.disconnect());
      // Resets the number of received bytes, because its limit is for a single task.
      this.#client?.stats(true);
    }
    this.#isRunning = false;
  }

  async #connect(): Promise<ConnectedMailbox> {
    if (this.#connectedMailbox && this.#client?.usable) return this.#connectedMailbox;
    const client = createImapClient(this.address, this.host, this.password);
    this.#client = client;
    await client.connect().catch((error) => {
      const reason = toMailError(error, this.address);
      if (reason instanceof MailLoginError) this.cancelAll(reason);
      throw reason;
    });
    this.#connectedMailbox = new ConnectedMailbox(client, await client.list());
    return this.#connectedMailbox;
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
    maxResponseSize: MAX_RECEIVED_BYTES,
  });
  // Without this listener, a connection that fails between two commands would end the server. A running command reports
  // its error itself.
  client.on("error", () => {});
  const watch = setInterval(() => {
    const { used_heap_size, heap_size_limit } = getHeapStatistics();
    // Several faulty mail servers together could fill the memory, though each stays below its limit.
    const isMemoryLow = used_heap_size > heap_size_limit * 0.8;
    const maxBytes = client.mailbox ? MAX_RECEIVED_BYTES : MAX_FOLDER_LIST_BYTES;
    if (client.stats().received > (isMemoryLow ? MB : maxBytes)) client.close();
  }, WATCH_INTERVAL_MS);
  client.once("close", () => clearInterval(watch));
  return client;
}
