import { join } from "node:path";
import { type MailHosts, readMailHosts } from "@server/mail/account";
import { readRelay } from "@server/mail/relay";
import type { SmtpServer } from "@server/mail/smtp";
import type { FolderSettings } from "@server/store/dataFolder";

/** What is settled when the server starts. Of all that only the relay's password is secret. */
export interface StartSettings extends FolderSettings {
  /** The instant at which the clock starts; the real time without it. */
  clock?: string;
  /** Who reviews the firms that sign up. Without it nobody can. */
  platformAdministrator?: string;
  /** Where clients sign in and hand in their documents. Without it no mail leads there. */
  portalAddress?: string;
  /** Whom the mails are from that the server sends itself. */
  senderAddress: string;
  /** The mail server that delivers these. Without it they stay in the outbox. */
  mailRelay?: SmtpServer;
  /** Mail servers that take the place of those which clients name. */
  mailHosts: MailHosts;
  /** How many sign-in codes a device may ask for in ten minutes: twice as many in an hour, with all that are new there. */
  codesInTenMinutes: number;
  accessTokenSeconds: number;
  /** To how many people a firm may write in a day from the server's own address. Codes don't count. */
  recipientsADay: number;
  /** How much a firm may store in a day, and how much of it each of its clients' contacts. */
  firmMegabytesADay: number;
  contactMegabytesADay: number;
}

/** Takes a text that fits, and throws otherwise. */
const only = (pattern: RegExp) => (text: string) => text.match(pattern)![0];
const eMail = only(/^[^\s@<>]+@[^\s@<>]+$/);

export function readStartSettings(env: NodeJS.ProcessEnv): StartSettings {
  /** What can't be read would stop some of the server's work much later, and nobody would know why. */
  const read = <T>(name: string, like: string, take: (text: string) => T): T | undefined => {
    const text = env[name]?.trim();
    if (!text) return undefined;
    try {
      return take(text);
    } catch {
      throw new Error(`${name} must read like ${like}.`);
    }
  };
  const count = (name: string, usual: number) =>
    Number(read(name, `${usual}, in digits alone`, only(/^[1-9]\d*$/)) ?? usual);
  const sender = read("KAVLO_SENDER_ADDRESS", "office@firm.example", eMail);
  const mailRelay = read(
    "KAVLO_MAIL_RELAY",
    "smtps://name:password@smtp.firm.example, with any @, : or / in name and password written as %40, %3A or %2F",
    readRelay,
  );
  if (mailRelay && !sender) {
    throw new Error(
      "KAVLO_MAIL_RELAY needs KAVLO_SENDER_ADDRESS too: the address that mails of the server itself are from.",
    );
  }
  return {
    port: Number(read("KAVLO_PORT", "4600", only(/^\d+$/)) ?? 4600),
    dataFolder: env.KAVLO_DATA || join(process.cwd(), ".local", "server"),
    withoutKey: env.KAVLO_WITHOUT_KEY === "yes",
    clock: read("KAVLO_CLOCK", "2027-01-05T09:30:00Z", (text) => new Date(text).toISOString()),
    platformAdministrator: read("KAVLO_PLATFORM_ADMINISTRATOR", "name@firm.example", eMail),
    portalAddress: read("KAVLO_PORTAL_URL", "https://portal.firm.example", (text) =>
      only(/^https?:.*/)(new URL(text).href),
    ),
    senderAddress: sender ?? "no-reply@kavlo.example",
    mailRelay,
    mailHosts:
      read("KAVLO_MAIL_HOSTS", "imap.mail.example=imap://127.0.0.1:1143", readMailHosts) ?? new Map(),
    codesInTenMinutes: count("KAVLO_CODES_IN_TEN_MINUTES", 5),
    accessTokenSeconds: count("KAVLO_ACCESS_TOKEN_SECONDS", 15 * 60),
    recipientsADay: count("KAVLO_RECIPIENTS_A_DAY", 20_000),
    firmMegabytesADay: count("KAVLO_FIRM_MEGABYTES_A_DAY", 20_000),
    contactMegabytesADay: count("KAVLO_CONTACT_MEGABYTES_A_DAY", 500),
  };
}
