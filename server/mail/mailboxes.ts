import { Readable } from "node:stream";
import { Refusal } from "@server/store/refusal";
import { createTransport } from "nodemailer";
import { refusalOfSize } from "@/rules/email/mailSize";
import type { Login, MailHost, MailHosts } from "./account";
import { brokenOff, explained, PATIENCE_MS, tooSlow } from "./failures";
import type { WrittenLetter } from "./letter";
import { type AskOptions, imapClient, Mailbox, type OpenMailbox } from "./mailbox";

const MB = 1024 * 1024;
/** The other side may look through a mail before it answers, and for longer through a large one. */
const patienceFor = (bytes: number) => 30_000 + (bytes / MB) * 4000;

/** The mailboxes that the staff have connected, at their own providers. */
export class Mailboxes {
  readonly #known = new Map<string, Mailbox>();

  constructor(private readonly standIns: MailHosts) {}

  /** Signs in to both servers of a mailbox, to see whether they take the password. */
  async tryLogin(login: Login): Promise<void> {
    const client = imapClient(login.emailAddress, this.#imapHostOf(login), login.password);
    let limit: NodeJS.Timeout | undefined;
    const late = new Promise<never>((_, reject) => {
      limit = setTimeout(() => reject(tooSlow(login.emailAddress)), PATIENCE_MS);
    });
    try {
      await Promise.race([late, Promise.all([client.connect(), this.#transportOf(login).verify()])]);
    } catch (error) {
      throw explained(error, login.emailAddress);
    } finally {
      clearTimeout(limit);
      client.close();
    }
  }

  /** Does something in a mailbox, over its one connection. */
  ask<T>(
    id: string,
    loginOf: () => Login,
    run: (mailbox: OpenMailbox) => Promise<T>,
    options?: AskOptions,
  ): Promise<T> {
    let mailbox = this.#known.get(id);
    if (!mailbox) {
      const login = loginOf();
      mailbox = new Mailbox(login.emailAddress, this.#imapHostOf(login), login.password);
      this.#known.set(id, mailbox);
    }
    return mailbox.ask(run, options);
  }

  async send(login: Login, { bytes, envelope }: WrittenLetter): Promise<void> {
    const refusal = refusalOfSize(bytes.length);
    if (refusal) throw new Refusal("validation_failed", refusal);
    let isUnderWay = false;
    const raw = Readable.from(
      (function* () {
        isUnderWay = true;
        yield bytes;
      })(),
    );
    const { rejected } = await this.#transportOf(login, patienceFor(bytes.length))
      .sendMail({ envelope, raw })
      .catch((error) => {
        throw isUnderWay && !error.responseCode
          ? brokenOff(login.emailAddress)
          : explained(error, login.emailAddress);
      });
    if (rejected.length > 0) {
      const missed = rejected.join(", ");
      throw new Refusal(
        "validation_failed",
        `The others have this mail, but the mail server refused ${missed}. Correct that, and send it there alone.`,
      );
    }
  }

  /** Signs out of a mailbox, whose account has changed or is gone. */
  forget(id: string): void {
    this.#known.get(id)?.end();
    this.#known.delete(id);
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

  #transportOf(
    { emailAddress, password, smtpHost, smtpPort, smtpSecure }: Login,
    socketTimeout = PATIENCE_MS,
  ) {
    const { isStandIn, ...host } = this.#hostOf({ host: smtpHost, port: smtpPort, secure: smtpSecure });
    return createTransport({
      ...host,
      requireTLS: !host.secure && !isStandIn,
      auth: { user: emailAddress, pass: password },
      dnsTimeout: PATIENCE_MS,
      connectionTimeout: PATIENCE_MS,
      greetingTimeout: PATIENCE_MS,
      socketTimeout,
    });
  }
}
