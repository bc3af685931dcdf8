import { Readable } from "node:stream";
import { Refusal } from "@server/store/refusal";
import SMTPConnection, { type SMTPConnectionSendInfo } from "nodemailer/lib/smtp-connection";
import { mailSizeError } from "@/rules/email/mailSize";
import type { EncodedMail } from "./encodeMail";
import {
  createDeliveryUnknownError,
  isTemporaryFailure,
  MAIL_SERVER_TIMEOUT_MS,
  PartialDeliveryError,
  toMailError,
} from "./mailErrors";
import type { MailHost } from "./mailHosts";

const MB = 1024 * 1024;
/** The other side may look through a mail before it answers, and for longer through a large one. */
const patienceFor = (bytes: number) => 30_000 + Math.floor(bytes / MB) * 4000;

/** So long a connection waits for another mail. Agents write hundreds, one after the other. */
const KEPT_MS = 5000;

/** A server that takes mails, and who signs in there. */
export interface SmtpServer {
  host: MailHost;
  user?: string;
  password?: string;
}

const hungUpOn = () => Object.assign(new Error("Hung up"), { code: "ECONNECTION" });

type Done<T> = (error?: Error | null, result?: T) => void;

/** Asks something of a server, which may hang up instead of answering. */
function ask<T>(connection: SMTPConnection, run: (done: Done<T>) => void): Promise<T> {
  let hungUp = () => {};
  let fail: (error: Error) => void = () => {};
  // `socketTimeout` only notices silence, and some servers send line after line without ever finishing their answer.
  const limit = setTimeout(() => connection.close(), 3 * connection.options.socketTimeout!);
  return new Promise<T>((resolve, reject) => {
    fail = reject;
    // Why it ended is told after that.
    hungUp = () => setImmediate(reject, hungUpOn());
    connection.once("error", fail).once("end", hungUp);
    run((error, result) => (error ? reject(error) : resolve(result as T)));
  }).finally(() => {
    clearTimeout(limit);
    connection.off("error", fail).off("end", hungUp);
  });
}

/** Connects to a server, and signs in. Until the connection ends, it is in `openConnections`. */
export async function connectToSmtpServer(
  { host: { skipStartTls, ...host }, user, password }: SmtpServer,
  socketTimeout = MAIL_SERVER_TIMEOUT_MS,
  openConnections = new Set<SMTPConnection>(),
): Promise<SMTPConnection> {
  const connection = new SMTPConnection({
    ...host,
    requireTLS: !host.secure && !skipStartTls,
    ignoreTLS: skipStartTls,
    dnsTimeout: MAIL_SERVER_TIMEOUT_MS,
    connectionTimeout: MAIL_SERVER_TIMEOUT_MS,
    greetingTimeout: MAIL_SERVER_TIMEOUT_MS,
    socketTimeout,
  });
  // Whoever waits for an answer hears of it. Between two mails the server may hang up.
  connection.on("error", () => {});
  openConnections.add(connection);
  connection.once("end", () => openConnections.delete(connection));
  try {
    await ask<void>(connection, (done) => connection.connect(done));
    if (user && connection.allowsAuth) {
      await ask(connection, (done: Done<unknown>) => connection.login({ user, pass: password }, done));
    }
    return connection;
  } catch (error) {
    connection.close();
    throw error;
  }
}

/** Hands mails to mail servers. */
export class SmtpSender {
  readonly #open = new Set<SMTPConnection>();
  /** Those that have just taken a mail, by server, user and patience. */
  readonly #kept = new Map<string, { connection: SMTPConnection; limit: NodeJS.Timeout }>();
  #isClosed = false;

  async send(server: SmtpServer, { bytes, envelope }: EncodedMail): Promise<void> {
    const refusal = mailSizeError(bytes.length);
    if (refusal) throw new Refusal("validation_failed", refusal);
    const address = String(envelope.from);
    const patience = patienceFor(bytes.length);
    const key = JSON.stringify([server, patience]);
    let isUnderWay = false;
    // It is read once the server has taken the addresses.
    const content = Readable.from(
      (function* () {
        isUnderWay = true;
        yield bytes;
      })(),
    );
    try {
      const connection = (await this.#takeKept(key)) ?? (await this.#openNew(server, patience));
      const sent = ask<SMTPConnectionSendInfo>(connection, (done) =>
        connection.send(envelope, content, done),
      );
      const { rejected, rejectedErrors = [] } = await sent.catch((error) => {
        if (error.responseCode) this.#keep(key, connection);
        else connection.close();
        throw isUnderWay && !error.responseCode ? createDeliveryUnknownError(address) : error;
      });
      this.#keep(key, connection);
      const isLater = rejectedErrors.every((each) => isTemporaryFailure(each));
      if (rejected.length > 0) throw new PartialDeliveryError(rejected, isLater);
    } catch (error) {
      throw toMailError(error, address);
    }
  }

  /** Ends all: what still went out now, nobody would write down. */
  close(): void {
    this.#isClosed = true;
    for (const connection of this.#open) connection.close();
  }

  async #openNew(server: SmtpServer, patience: number): Promise<SMTPConnection> {
    if (this.#isClosed) throw hungUpOn();
    return connectToSmtpServer(server, patience, this.#open);
  }

  #keep(key: string, connection: SMTPConnection): void {
    if (connection.destroyed) return;
    if (this.#kept.has(key)) {
      // Two were needed at once.
      connection.quit();
      return;
    }
    const letGo = () => {
      this.#kept.delete(key);
      connection.quit();
    };
    this.#kept.set(key, { connection, limit: setTimeout(letGo, KEPT_MS).unref() });
  }

  /** What a refused mail left behind is forgotten first, and a server that has hung up meanwhile is noticed. */
  async #takeKept(key: string): Promise<SMTPConnection | undefined> {
    const kept = this.#kept.get(key);
    if (!kept) return undefined;
    this.#kept.delete(key);
    clearTimeout(kept.limit);
    const { connection } = kept;
    try {
      await ask(connection, (done: Done<unknown>) => connection.reset(done));
      return connection;
    } catch {
      connection.close();
      return undefined;
    }
  }
}
