import { Refusal } from "@server/store/refusal";

/** So long may a mail server be silent while somebody waits: his window gives up after fifteen seconds. */
export const MAIL_SERVER_TIMEOUT_MS = 12_000;

/** Nobody has the mail, and whom it was for isn't the reason. */
export class MailNotSentError extends Refusal {}

/** Whoever goes on trying with a refused password is locked out. */
export class MailLoginError extends MailNotSentError {}

/** The mail server may take this mail later: somebody's mailbox is full. */
export class TemporaryMailError extends MailNotSentError {}

/** Nor does it take any other now. */
export class MailServiceUnavailableError extends TemporaryMailError {}

export const createTimeoutError = (address: string) =>
  new MailServiceUnavailableError(
    "server_error",
    `The mail server of ${address} doesn't answer in time. Try again in a while.`,
  );

/** The mail server may have taken the mail, and only its answer got lost. Sent once more there would be two. */
export class DeliveryUnknownError extends Refusal {}

export const createDeliveryUnknownError = (address: string) =>
  new DeliveryUnknownError(
    "server_error",
    `The mail server of ${address} broke off before it said whether it has this mail. Look into your "Sent" folder before you send it again.`,
  );

export class PartialDeliveryError extends Refusal {
  constructor(
    private readonly addresses: readonly string[],
    isForNow: boolean,
  ) {
    super(
      "validation_failed",
      `The others have this mail, but the mail server refused ${addresses.join(", ")}. ${isForNow ? "Send it there alone in a while." : "Correct that, and send it there alone."}`,
    );
  }

  readonly isRefused = (address: string): boolean =>
    this.addresses.some((refused) => refused.toLowerCase() === address.toLowerCase());
}

interface Failure extends Error {
  code?: string;
  authenticationFailed?: boolean;
  /** What an IMAP server says of a command that it refuses, with the word for why. */
  responseText?: string;
  serverResponseCode?: string;
  /** What it says as it hangs up. */
  reason?: string;
  /** What an SMTP server says, with its number, to which command. */
  response?: unknown;
  responseCode?: number;
  command?: string;
}

/** "Nobody has this address" of "550-5.1.1 Nobody has\n550 5.1.1 this address". */
const withoutNumbers = (response: string) =>
  response.replace(/^\d{3}[ -](\d\.\d+\.\d+ )?/gm, "").replace(/\s+/g, " ");

/** IMAP's words for what passes. */
const FOR_NOW = ["UNAVAILABLE", "INUSE", "LIMIT", "OVERQUOTA", "SERVERBUG"];

/** Whoever has sent enough for one day is refused as if for good. */
const isEnoughForToday = ({ response = "" }: Failure) =>
  /^5\d\d[ -]5\.4\.5\b|\b(sending|daily( \w+)?) (limit|quota)/im.test(String(response));

/** Whether the mail server asks for patience. Some do so when somebody signs in, with the right password. */
export function isTemporaryFailure(failure: Failure, said = ""): boolean {
  const { responseCode, serverResponseCode = "", reason } = failure;
  if (responseCode) return (responseCode >= 400 && responseCode < 500) || isEnoughForToday(failure);
  return reason !== undefined || FOR_NOW.includes(serverResponseCode) || /too many/i.test(said);
}

/** After 421 the server hangs up, whatever it was asked. */
const isAboutOneMail = (failure: Failure) =>
  ["RCPT TO", "DATA"].includes(failure.command ?? "") &&
  failure.responseCode !== 421 &&
  !isEnoughForToday(failure);

/** What went wrong with a mail server, as a sentence. Anything else is a fault of ours, and stays as it is. */
export function toMailError(error: unknown, address: string): unknown {
  if (error instanceof Refusal || !(error instanceof Error)) return error;
  const failure: Failure = error;
  const { code, authenticationFailed, responseText, reason, response, responseCode } = failure;
  const said = responseText ?? reason ?? (responseCode ? withoutNumbers(String(response)) : undefined);
  if (said && isTemporaryFailure(failure, said)) {
    return new (isAboutOneMail(failure) ? TemporaryMailError : MailServiceUnavailableError)(
      "server_error",
      `The mail server of ${address} can't do this now and says: "${said}". Try again in a while.`,
    );
  }
  if (authenticationFailed || code === "EAUTH") {
    return new MailLoginError(
      "validation_failed",
      `The mail server doesn't let ${address} in and says: "${said ?? error.message}". Connect it with a new app password, not with the one that you sign in with.`,
    );
  }
  if (said) {
    return new (isAboutOneMail(failure) ? Refusal : MailNotSentError)(
      "server_error",
      `The mail server of ${address} refuses this and says: "${said}"`,
    );
  }
  if (!code || error instanceof TypeError) return error;
  return new MailServiceUnavailableError(
    "server_error",
    `The mail server of ${address} can't be reached. Try again in a while.`,
  );
}
