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
/** Mail servers may check a mail for viruses before they answer, which takes longer for large mails. */
const sendTimeoutMs = (bytes: number) => 30_000 + Math.floor(bytes / MB) * 4000;

/** How long a connection stays open for the next mail. Agents send hundreds of mails, one after another. */
const IDLE_CONNECTION_MS = 5000;

/** An SMTP server, and the account to sign in with. */
export interface SmtpServer {
  host: MailHost;
  user?: string;
  password?: string;
}

const createConnectionClosedError = () => Object.assign(new Error("Hung up"), { code: "ECONNECTION" });

type Callback<T> = (error?: Error | null, result?: T) => void;

/**
 * Runs one command of a connection as a promise. Also rejects if the server closes the connection without an answer.
 */
function runCommand<T>(connection: SMTPConnection, command: (callback: Callback<T>) => void): Promise<T> {
  let handleEnd = () => {};
  let handleError: (error: Error) => void = () => {};
  // `socketTimeout` only notices silence, and some servers send line after line without ever finishing their answer.
  const timeout = setTimeout(() => connection.close(), 3 * connection.options.socketTimeout!);
  return new Promise<T>((resolve, reject) => {
    handleError = reject;
    // The "error" event with the reason may follow the "end" event, so it gets the chance to reject first.
    handleEnd = () => setImmediate(reject, createConnectionClosedError());
    connection.once("error", handleError).once("end", handleEnd);
    command((error, result) => (error ? reject(error) : resolve(result as T)));
  }).finally(() => {
    clearTimeout(timeout);
    connection.off("error", handleError).off("end", handleEnd);
  });
}

/** Connects and signs in to a server. The connection is in `openConnections` until it ends. */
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
  // Without this listener, a connection that fails between two mails would end the server. A running command reports
  // its error itself.
  connection.on("error", () => {});
  openConnections.add(connection);
  connection.once("end", () => openConnections.delete(connection));
  try {
    await runCommand<void>(connection, (callback) => connection.connect(callback));
    if (user && connection.allowsAuth) {
      await runCommand(connection, (callback: Callback<unknown>) =>
        connection.login({ user, pass: password }, callback),
      );
    }
    return connection;
  } catch (error) {
    connection.close();
    throw error;
  }
}

/** Sends mails over SMTP, and reuses connections for mails that follow each other. */
export class SmtpSender {
  readonly #openConnections = new Set<SMTPConnection>();
  /**
   * Connections that have just sent a mail and can send the next one. The key contains the server, and the timeout,
   * which can't be changed for an open connection.
   */
  readonly #idleConnections = new Map<string, { connection: SMTPConnection; timer: NodeJS.Timeout }>();
  #isClosed = false;

  async send(server: SmtpServer, { bytes, envelope }: EncodedMail): Promise<void> {
    const refusal = mailSizeError(bytes.length);
    if (refusal) throw new Refusal("validation_failed", refusal);
    const senderAddress = String(envelope.from);
    const timeoutMs = sendTimeoutMs(bytes.length);
    const key = JSON.stringify([server, timeoutMs]);
    let isContentSent = false;
    // The connection reads this stream after the server has accepted the addresses. If the connection fails before
    // that, the mail certainly wasn't sent.
    const content = Readable.from(
      (function* () {
        isContentSent = true;
        yield bytes;
      })(),
    );
    try {
      const connection = (await this.#takeIdleConnection(key)) ?? (await this.#connect(server, timeoutMs));
      const result = runCommand<SMTPConnectionSendInfo>(connection, (callback) =>
        connection.send(envelope, content, callback),
      );
      const { rejected, rejectedErrors = [] } = await result.catch((error) => {
        if (error.responseCode) this.#keepOpen(key, connection);
        else connection.close();
        throw isContentSent && !error.responseCode ? createDeliveryUnknownError(senderAddress) : error;
      });
      this.#keepOpen(key, connection);
      const isTemporary = rejectedErrors.every((error) => isTemporaryFailure(error));
      if (rejected.length > 0) throw new PartialDeliveryError(rejected, isTemporary);
    } catch (error) {
      throw toMailError(error, senderAddress);
    }
  }

  /** Ends all connections when the server stops, because the result of later mails couldn't be stored any more. */
  close(): void {
    this.#isClosed = true;
    for (const connection of this.#openConnections) connection.close();
  }

  async #connect(server: SmtpServer, timeoutMs: number): Promise<SMTPConnection> {
    if (this.#isClosed) throw createConnectionClosedError();
    return connectToSmtpServer(server, timeoutMs, this.#openConnections);
  }

  #keepOpen(key: string, connection: SMTPConnection): void {
    if (connection.destroyed) return;
    if (this.#idleConnections.has(key)) {
      // Two mails were sent at the same time. One connection is enough for the next mail.
      connection.quit();
      return;
    }
    const endConnection = () => {
      this.#idleConnections.delete(key);
      connection.quit();
    };
    this.#idleConnections.set(key, {
      connection,
      timer: setTimeout(endConnection, IDLE_CONNECTION_MS).unref(),
    });
  }

  /**
   * Returns undefined if there is no usable connection. The reset discards what remains of a refused mail, and fails if
   * the server has closed the connection in the meantime.
   */
  async #takeIdleConnection(key: string): Promise<SMTPConnection | undefined> {
    const idle = this.#idleConnections.get(key);
    if (!idle) return undefined;
    this.#idleConnections.delete(key);
    clearTimeout(idle.timer);
    const { connection } = idle;
    try {
      await runCommand(connection, (callback: Callback<unknown>) => connection.reset(callback));
      return connection;
    } catch {
      connection.close();
      return undefined;
    }
  }
}
