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

function relayIn({ KAVLO_MAIL_RELAY: relay, KAVLO_SENDER_ADDRESS: sender }: NodeJS.ProcessEnv) {
  if (!relay) return undefined;
  if (!sender) {
    throw new Error(
      "KAVLO_MAIL_RELAY needs KAVLO_SENDER_ADDRESS too: the address that mails of the server itself are from.",
    );
  }
  try {
    return readRelay(relay);
  } catch {
    throw new Error(
      "KAVLO_MAIL_RELAY must read like smtps://name:password@smtp.firm.example, with any @, : or / in name and password written as %40, %3A or %2F.",
    );
  }
}

export function readStartSettings(env: NodeJS.ProcessEnv): StartSettings {
  return {
    port: Number(env.KAVLO_PORT ?? 4600),
    dataFolder: env.KAVLO_DATA ?? join(process.cwd(), ".local", "server"),
    withoutKey: env.KAVLO_WITHOUT_KEY === "yes",
    clock: env.KAVLO_CLOCK,
    platformAdministrator: env.KAVLO_PLATFORM_ADMINISTRATOR,
    portalAddress: env.KAVLO_PORTAL_URL,
    senderAddress: env.KAVLO_SENDER_ADDRESS ?? "no-reply@kavlo.example",
    mailRelay: relayIn(env),
    mailHosts: readMailHosts(env.KAVLO_MAIL_HOSTS ?? ""),
    codesInTenMinutes: Number(env.KAVLO_CODES_IN_TEN_MINUTES ?? 5),
    accessTokenSeconds: Number(env.KAVLO_ACCESS_TOKEN_SECONDS ?? 15 * 60),
    recipientsADay: Number(env.KAVLO_RECIPIENTS_A_DAY ?? 20_000),
    firmMegabytesADay: Number(env.KAVLO_FIRM_MEGABYTES_A_DAY ?? 20_000),
    contactMegabytesADay: Number(env.KAVLO_CONTACT_MEGABYTES_A_DAY ?? 500),
  };
}
