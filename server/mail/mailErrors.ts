import { Refusal } from "@server/store/refusal";

/** How long a mail server may take to answer. The app's own requests fail after fifteen seconds. */
export const MAIL_SERVER_TIMEOUT_MS = 12_000;

/** Nobody has the mail. If its recipients are refused permanently, the error is a plain `Refusal` instead. */
export class MailNotSentError extends Refusal {}

/** The password was refused. Don't try it again, because mail providers lock accounts after repeated failures. */
export class MailLoginError extends MailNotSentError {}

/** The mail server may accept this mail later, for example when the recipient's mailbox isn't full any more. */
export class TemporaryMailError extends MailNotSentError {}

/** Other mails can't be sent now either, for example because the mail server can't be reached. */
export class MailServiceUnavailableError extends TemporaryMailError {}

export const createTimeoutError = (address: string) =>
  new MailServiceUnavailableError(
    "server_error",
    `The mail server of ${address} doesn't answer in time. Try again in a while.`,
  );

/** The mail may have been sent, because the connection failed before the mail server's answer. Don't send it again. */
export class DeliveryUnknownError extends Refusal {}

export const createDeliveryUnknownError = (address: string) =>
  new DeliveryUnknownError(
    "server_error",
    `The connection to the mail server of ${address} failed, so this mail may or may not have been sent. Check your "Sent" folder before you send it again.`,
  );

/** The mail server refused some recipients. All others have the mail. */
export class PartialDeliveryError extends Refusal {
  constructor(
    private readonly addresses: readonly string[],
    isTemporary: boolean,
  ) {
    super(
      "validation_failed",
      `All other recipients have this mail, but the mail server refused ${addresses.join(", ")}. ${isTemporary ? "Remove the other recipients, and send it again in a while." : "Correct the address, remove the other recipients, and send it again."}`,
    );
  }

  readonly isRefused = (address: string): boolean =>
    this.addresses.some((refusedAddress) => refusedAddress.toLowerCase() === address.toLowerCase());
}

/** An error from the IMAP or the SMTP client. */
interface MailServerError extends Error {
  code?: string;
  authenticationFailed?: boolean;
  /** IMAP: the text and the code with which the server refused a command. */
  responseText?: string;
  serverResponseCode?: string;
  /** IMAP: the text with which the server closed the connection. */
  reason?: string;
  /** SMTP: the server's answer, its status code, and the command that was answered. */
  response?: unknown;
  responseCode?: number;
  command?: string;
}

/** Returns "No such address" for "550-5.1.1 No such\n550 5.1.1 address". */
const removeStatusCodes = (response: string) =>
  response.replace(/^\d{3}[ -](\d\.\d+\.\d+ )?/gm, "").replace(/\s+/g, " ");

const TEMPORARY_IMAP_CODES = ["UNAVAILABLE", "INUSE", "LIMIT", "OVERQUOTA", "SERVERBUG"];

/** When a mailbox has reached its daily limit, mail servers answer with the code for a permanent error. */
const isDailyLimitReached = ({ response = "" }: MailServerError) =>
  /^5\d\d[ -]5\.4\.5\b|\b(sending|daily( \w+)?) (limit|quota)/im.test(String(response));

/** Whether the same request may succeed later. Some mail servers also refuse correct passwords for a while. */
export function isTemporaryFailure(error: MailServerError, serverMessage = ""): boolean {
  const { responseCode, serverResponseCode = "", reason } = error;
  if (responseCode) return (responseCode >= 400 && responseCode < 500) || isDailyLimitReached(error);
  return (
    reason !== undefined ||
    TEMPORARY_IMAP_CODES.includes(serverResponseCode) ||
    /too many/i.test(serverMessage)
  );
}

/** Whether other mails can still be sent. With the code 421, the server refuses all of them. */
const concernsOneMail = (error: MailServerError) =>
  ["RCPT TO", "DATA"].includes(error.command ?? "") &&
  error.responseCode !== 421 &&
  !isDailyLimitReached(error);

/**
 * Converts an error of the IMAP or the SMTP client to a refusal with a message for the user. Other errors are bugs, and
 * are returned unchanged.
 */
export function toMailError(error: unknown, address: string): unknown {
  if (error instanceof Refusal || !(error instanceof Error)) return error;
  const mailServerError: MailServerError = error;
  const { code, authenticationFailed, responseText, reason, response, responseCode } = mailServerError;
  const serverMessage =
    responseText ?? reason ?? (responseCode ? removeStatusCodes(String(response)) : undefined);
  if (serverMessage && isTemporaryFailure(mailServerError, serverMessage)) {
    return new (concernsOneMail(mailServerError) ? TemporaryMailError : MailServiceUnavailableError)(
      "server_error",
      `The mail server of ${address} can't do this now and says: "${serverMessage}". Try again in a while.`,
    );
  }
  if (authenticationFailed || code === "EAUTH") {
    return new MailLoginError(
      "validation_failed",
      `The mail server refused the password of ${address} and says: "${serverMessage ?? error.message}". Connect the mailbox with a new app password, not with your normal password.`,
    );
  }
  if (serverMessage) {
    return new (concernsOneMail(mailServerError) ? Refusal : MailNotSentError)(
      "server_error",
      `The mail server of ${address} refuses this and says: "${serverMessage}"`,
    );
  }
  if (!code || error instanceof TypeError) return error;
  return new MailServiceUnavailableError(
    "server_error",
    `The mail server of ${address} can't be reached. Try again in a while.`,
  );
}
