import { join } from "node:path";
import { type MailHosts, parseMailHosts } from "@server/mail/mailHosts";
import { parseMailRelay } from "@server/mail/relay";
import type { SmtpServer } from "@server/mail/smtp";
import type { FolderSettings } from "@server/store/dataFolder";

/** Settings that are read from environment variables when the server starts. Only the relay's password is secret. */
export interface StartSettings extends FolderSettings {
  /** The time at which the clock starts, such as "2027-01-05T09:30:00Z". By default it is the real time. */
  clock?: string;
  /** The e-mail address of the person who approves new firms. Without it, no firm can be approved. */
  platformAdministrator?: string;
  /** The URL of the client portal. Without it, mails contain no link to the portal. */
  portalAddress?: string;
  /** The sender of mails that the server sends itself, such as sign-in codes. */
  senderAddress: string;
  /** The mail server that delivers the server's own mails. Without it, they stay in the outbox folder. */
  mailRelay?: SmtpServer;
  /** Mail servers that are used instead of those that users enter for their mailboxes. */
  mailHosts: MailHosts;
  /**
   * How many sign-in codes a device may request in ten minutes. Within an hour it may request twice as many, and all
   * unknown devices share that limit.
   */
  codesInTenMinutes: number;
  accessTokenSeconds: number;
  /** How many recipients a firm may write to in a day from the server's own address. Sign-in codes don't count. */
  recipientsADay: number;
  /** How many megabytes a firm may store in a day, and each of its clients' contacts. */
  firmMegabytesADay: number;
  contactMegabytesADay: number;
}

/** Returns a function that checks a text: it returns the matching part, or throws if nothing matches. */
const matchOrThrow = (pattern: RegExp) => (text: string) => text.match(pattern)![0];
const matchEmailAddressOrThrow = matchOrThrow(/^\w[^\s@<>",;]*@[^\s@<>",;]*\w$/);

/** For limits where 0 is useful: it forbids something completely. */
const COUNT_OR_ZERO = /^\d{1,9}$/;

function parsePort(text: string): number {
  const port = Number(matchOrThrow(/^\d+$/)(text));
  if (port > 65_535) throw new RangeError("Not a port");
  return port;
}

export function readStartSettings(env: NodeJS.ProcessEnv): StartSettings {
  /**
   * Refuses an invalid value when the server starts. Otherwise some operations would fail much later, without a visible
   * cause.
   */
  const readVariable = <T>(name: string, example: string, parse: (text: string) => T): T | undefined => {
    const text = env[name]?.trim();
    if (!text) return undefined;
    try {
      return parse(text);
    } catch {
      throw new Error(`${name} must look like ${example}.`);
    }
  };
  const readCount = (name: string, defaultCount: number, pattern = /^[1-9]\d{0,8}$/) =>
    Number(readVariable(name, `${defaultCount}, with digits only`, matchOrThrow(pattern)) ?? defaultCount);
  const sender = readVariable("KAVLO_SENDER_ADDRESS", "office@firm.example", matchEmailAddressOrThrow);
  const mailRelay = readVariable(
    "KAVLO_MAIL_RELAY",
    "smtps://name:password@smtp.firm.example, with any @, : or / in name and password written as %40, %3A or %2F",
    parseMailRelay,
  );
  if (mailRelay && !sender) {
    throw new Error(
      "KAVLO_MAIL_RELAY also needs KAVLO_SENDER_ADDRESS, the sender's address of the server's own mails.",
    );
  }
  return {
    port: readVariable("KAVLO_PORT", "4600", parsePort) ?? 4600,
    dataFolder: env.KAVLO_DATA || join(process.cwd(), ".local", "server"),
    withoutKey: env.KAVLO_WITHOUT_KEY === "yes",
    clock: readVariable("KAVLO_CLOCK", "2027-01-05T09:30:00Z", (text) => new Date(text).toISOString()),
    platformAdministrator: readVariable(
      "KAVLO_PLATFORM_ADMINISTRATOR",
      "name@firm.example",
      matchEmailAddressOrThrow,
    ),
    portalAddress: readVariable("KAVLO_PORTAL_URL", "https://portal.firm.example", (text) =>
      matchOrThrow(/^https?:.*/)(new URL(text).href),
    ),
    senderAddress: sender ?? "no-reply@kavlo.example",
    mailRelay,
    mailHosts:
      readVariable("KAVLO_MAIL_HOSTS", "imap.mail.example=imap://127.0.0.1:1143", parseMailHosts) ??
      new Map(),
    codesInTenMinutes: readCount("KAVLO_CODES_IN_TEN_MINUTES", 5),
    accessTokenSeconds: readCount("KAVLO_ACCESS_TOKEN_SECONDS", 15 * 60),
    recipientsADay: readCount("KAVLO_RECIPIENTS_A_DAY", 20_000, COUNT_OR_ZERO),
    firmMegabytesADay: readCount("KAVLO_FIRM_MEGABYTES_A_DAY", 20_000),
    contactMegabytesADay: readCount("KAVLO_CONTACT_MEGABYTES_A_DAY", 500, COUNT_OR_ZERO),
  };
}
