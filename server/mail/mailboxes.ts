import type { Login, MailHost, MailHosts } from "./account";
import { explained, PATIENCE_MS, tooSlow } from "./failures";
import type { WrittenLetter } from "./letter";
import { type AskOptions, imapClient, Mailbox, type OpenMailbox } from "./mailbox";
import { openSmtp, type SmtpSender, type SmtpServer } from "./smtp";

const largeIn = (id: string) => `${id} large`;

/** The mailboxes that the staff have connected, at their own providers. */
export class Mailboxes {
  /** By their ids, and for what is large under a name of its own. */
  readonly #known = new Map<string, Mailbox>();

  constructor(
    private readonly standIns: MailHosts,
    private readonly sender: SmtpSender,
  ) {}

  /** Signs in to both servers of a mailbox, to see whether they take the password. */
  async tryLogin(login: Login): Promise<void> {
    const client = imapClient(login.emailAddress, this.#imapHostOf(login), login.password);
    let limit: NodeJS.Timeout | undefined;
    const late = new Promise<never>((_, reject) => {
      limit = setTimeout(() => reject(tooSlow(login.emailAddress)), PATIENCE_MS);
    });
    try {
      const trySending = async () => (await openSmtp(this.#smtpServerOf(login))).quit();
      await Promise.race([late, Promise.all([client.connect(), trySending()])]);
    } catch (error) {
      throw explained(error, login.emailAddress);
    } finally {
      clearTimeout(limit);
      client.close();
    }
  }

  /** Does something in a mailbox, over its connection for such things. */
  ask<T>(
    id: string,
    loginOf: () => Login,
    run: (mailbox: OpenMailbox) => Promise<T>,
    options?: AskOptions,
  ): Promise<T> {
    const key = options?.isLarge ? largeIn(id) : id;
    let mailbox = this.#known.get(key);
    if (!mailbox) {
      const login = loginOf();
      mailbox = new Mailbox(login.emailAddress, this.#imapHostOf(login), login.password);
      this.#known.set(key, mailbox);
    }
    return mailbox.ask(run, options);
  }

  send(login: Login, letter: WrittenLetter): Promise<void> {
    return this.sender.send(this.#smtpServerOf(login), letter);
  }

  /** Signs out of a mailbox, whose account has changed or is gone. */
  forget(id: string): void {
    for (const key of [id, largeIn(id)]) {
      this.#known.get(key)?.end();
      this.#known.delete(key);
    }
  }

  close(): void {
    for (const id of this.#known.keys()) this.forget(id);
  }

  #hostOf(named: MailHost): MailHost {
    return this.standIns.get(named.host.toLowerCase()) ?? named;
  }

  #imapHostOf({ imapHost, imapPort, imapSecure }: Login): MailHost {
    return this.#hostOf({ host: imapHost, port: imapPort, secure: imapSecure });
  }

  #smtpServerOf({ emailAddress, password, smtpHost, smtpPort, smtpSecure }: Login): SmtpServer {
    const host = this.#hostOf({ host: smtpHost, port: smtpPort, secure: smtpSecure });
    return { host, user: emailAddress, password };
  }
}
