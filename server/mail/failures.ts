import { Refusal } from "@server/store/refusal";

/** So long may anything take that somebody waits for: his window gives up after fifteen seconds. */
export const PATIENCE_MS = 12_000;

/** Nothing was sent, and later it may be. */
export class Unreachable extends Refusal {}

export const tooSlow = (address: string) =>
  new Unreachable(
    "server_error",
    `The mail server of ${address} doesn't answer in time. Try again in a while.`,
  );

/** The mail server may have taken the mail, and only its answer got lost. Sent once more there would be two. */
export const brokenOff = (address: string) =>
  new Refusal(
    "server_error",
    `The mail server of ${address} broke off before it said whether it has this mail. Look into your "Sent" folder before you send it again.`,
  );

/** A password that is refused once is refused each time, and whoever goes on trying is locked out. */
export class LoginRefused extends Refusal {}

interface Failure extends Error {
  code?: string;
  authenticationFailed?: boolean;
  /** What an IMAP server says of a command that it refuses. */
  responseText?: string;
  /** The same of an SMTP server, with its number. */
  response?: unknown;
  responseCode?: number;
}

/** "Nobody has this address" of "550-5.1.1 Nobody has\n550 5.1.1 this address". */
const withoutNumbers = (response: string) =>
  response.replace(/^\d{3}[ -](\d\.\d+\.\d+ )?/gm, "").replace(/\s+/g, " ");

/** What went wrong with a mail server, as a sentence. Anything else is a fault of ours, and stays as it is. */
export function explained(error: unknown, address: string): unknown {
  if (error instanceof Refusal || !(error instanceof Error)) return error;
  const { code, authenticationFailed, responseText, response, responseCode } = error as Failure;
  const said = responseText ?? (responseCode ? withoutNumbers(String(response)) : undefined);
  if (authenticationFailed || code === "EAUTH") {
    return new LoginRefused(
      "validation_failed",
      `The mail server doesn't let ${address} in and says: "${said ?? error.message}". Connect it with a new app password, not with the one that you sign in with.`,
    );
  }
  if (said) {
    return new Refusal("server_error", `The mail server of ${address} refuses this and says: "${said}"`);
  }
  if (!code || error instanceof TypeError) return error;
  return new Unreachable(
    "server_error",
    `The mail server of ${address} can't be reached. Try again in a while.`,
  );
}
