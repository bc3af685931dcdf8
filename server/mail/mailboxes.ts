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

const largeIn = (id: string) => `${id} large`;

/** The mailboxes that the staff have connected, at their own providers. */
export class Mailboxes {
  /** By their ids, and for what is large under a name of its own. */
  readonly #known = new Map<string, MailboxQueue>();

  constructor(
    private readonly standIns: MailHosts,
    private readonly sender: SmtpSender,
  ) {}

  /** Signs in to both servers of a mailbox, to see whether they take the password. */
  async checkLogin(login: MailboxLogin): Promise<void> {
    const client = createImapClient(login.emailAddress, this.#imapHostOf(login), login.password);
    let limit: NodeJS.Timeout | undefined;
    const late = new Promise<never>((_, reject) => {
      limit = setTimeout(() => reject(createTimeoutError(login.emailAddress)), MAIL_SERVER_TIMEOUT_MS);
    });
    try {
      const trySending = async () => (await connectToSmtpServer(this.#smtpServerOf(login))).quit();
      await Promise.race([late, Promise.all([client.connect(), trySending()])]);
    } catch (error) {
      throw toMailError(error, login.emailAddress);
    } finally {
      clearTimeout(limit);
      client.close();
    }
  }

  /** Does something in a mailbox, over its connection for such things. */
  run<T>(
    id: string,
    loginOf: () => MailboxLogin,
    run: (mailbox: ConnectedMailbox) => Promise<T>,
    options?: MailboxTaskOptions,
  ): Promise<T> {
    const key = options?.usesOwnConnection ? largeIn(id) : id;
    let mailbox = this.#known.get(key);
    if (!mailbox) {
      const login = loginOf();
      mailbox = new MailboxQueue(login.emailAddress, this.#imapHostOf(login), login.password);
      this.#known.set(key, mailbox);
    }
    return mailbox.run(run, options);
  }

  send(login: MailboxLogin, letter: EncodedMail): Promise<void> {
    return this.sender.send(this.#smtpServerOf(login), letter);
  }

  /** Signs out of a mailbox, whose account has changed or is gone. */
  signOut(id: string): void {
    for (const key of [id, largeIn(id)]) {
      this.#known.get(key)?.cancelAll();
      this.#known.delete(key);
    }
  }

  close(): void {
    for (const id of this.#known.keys()) this.signOut(id);
  }

  #hostOf(named: MailHost): MailHost {
    return this.standIns.get(named.host.toLowerCase()) ?? named;
  }

  #imapHostOf({ imapHost, imapPort, imapSecure }: MailboxLogin): MailHost {
    return this.#hostOf({ host: imapHost, port: imapPort, secure: imapSecure });
  }

  #smtpServerOf({ emailAddress, password, smtpHost, smtpPort, smtpSecure }: MailboxLogin): SmtpServer {
    const host = this.#hostOf({ host: smtpHost, port: smtpPort, secure: smtpSecure });
    return { host, user: emailAddress, password };
  }
}
