import type { EncodedMail } from "./encodeMail";
import {
  type ConnectedMailbox,
  createImapClient,
  MailboxQueue,
  type MailboxTaskOptions,
} from "./mailboxQueue";
import { createTimeoutError, MAIL_SERVER_TIMEOUT_MS, toMailError } from "./mailErrors";
import type { MailboxLogin, MailHost, MailHosts } from "./mailHosts";
import { connectToSmtpServer, type SmtpSender, type SmtpServer } from "./smtp";

/** The key of the second queue, for tasks that use their own connection. */
const ownConnectionQueueKey = (accountId: string) => `${accountId} large`;

/** The mailboxes that staff members have connected, on the mail servers of their providers. */
export class Mailboxes {
  readonly #queues = new Map<string, MailboxQueue>();

  constructor(
    private readonly replacementHosts: MailHosts,
    private readonly sender: SmtpSender,
  ) {}

  /** Signs in to the IMAP and the SMTP server, to check the password. */
  async checkLogin(login: MailboxLogin): Promise<void> {
    const client = createImapClient(login.emailAddress, this.#imapHost(login), login.password);
    let timer: NodeJS.Timeout | undefined;
    const timeout = new Promise<never>((_, reject) => {
      timer = setTimeout(() => reject(createTimeoutError(login.emailAddress)), MAIL_SERVER_TIMEOUT_MS);
    });
    try {
      const checkSmtpLogin = async () => (await connectToSmtpServer(this.#smtpServer(login))).quit();
      await Promise.race([timeout, Promise.all([client.connect(), checkSmtpLogin()])]);
    } catch (error) {
      throw toMailError(error, login.emailAddress);
    } finally {
      clearTimeout(timer);
      client.close();
    }
  }

  /** Runs a task in a mailbox. `getLogin` is called only if the mailbox has no queue yet. */
  run<T>(
    accountId: string,
    getLogin: () => MailboxLogin,
    run: (mailbox: ConnectedMailbox) => Promise<T>,
    options?: MailboxTaskOptions,
  ): Promise<T> {
    const key = options?.usesOwnConnection ? ownConnectionQueueKey(accountId) : accountId;
    let queue = this.#queues.get(key);
    if (!queue) {
      const login = getLogin();
      queue = new MailboxQueue(login.emailAddress, this.#imapHost(login), login.password);
      this.#queues.set(key, queue);
    }
    return queue.run(run, options);
  }

  send(login: MailboxLogin, mail: EncodedMail): Promise<void> {
    return this.sender.send(this.#smtpServer(login), mail);
  }

  /** Must be called when the account has changed or was deleted. The next task then uses the new login. */
  signOut(accountId: string): void {
    for (const key of [accountId, ownConnectionQueueKey(accountId)]) {
      this.#queues.get(key)?.cancelAll();
      this.#queues.delete(key);
    }
  }

  close(): void {
    for (const accountId of this.#queues.keys()) this.signOut(accountId);
  }

  #replaceHostInTests(host: MailHost): MailHost {
    return this.replacementHosts.get(host.host.toLowerCase()) ?? host;
  }

  #imapHost({ imapHost, imapPort, imapSecure }: MailboxLogin): MailHost {
    return this.#replaceHostInTests({ host: imapHost, port: imapPort, secure: imapSecure });
  }

  #smtpServer({ emailAddress, password, smtpHost, smtpPort, smtpSecure }: MailboxLogin): SmtpServer {
    const host = this.#replaceHostInTests({ host: smtpHost, port: smtpPort, secure: smtpSecure });
    return { host, user: emailAddress, password };
  }
}
