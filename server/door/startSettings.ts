import { join } from "node:path";
import { type MailHosts, readMailHosts } from "@server/mail/account";

/** What is settled when the server starts. Nothing secret is among it. */
export interface StartSettings {
  port: number;
  dataFolder: string;
  /** The instant at which the clock starts; the real time without it. */
  clock?: string;
  /** Who reviews the firms that sign up. Without it nobody can. */
  platformAdministrator?: string;
  /** Where clients sign in and hand in their documents. Without it no mail leads there. */
  portalAddress?: string;
  /** Whom the mails are from that the server sends itself. */
  senderAddress: string;
  /** Mail servers that take the place of those which clients name. */
  mailHosts: MailHosts;
  /** How many sign-in codes a device may ask for in ten minutes: twice as many in an hour, with all that are new there. */
  codesInTenMinutes: number;
  accessTokenSeconds: number;
}

export function readStartSettings(env: NodeJS.ProcessEnv): StartSettings {
  return {
    port: Number(env.KAVLO_PORT ?? 4600),
    dataFolder: env.KAVLO_DATA ?? join(process.cwd(), ".local", "server"),
    clock: env.KAVLO_CLOCK,
    platformAdministrator: env.KAVLO_PLATFORM_ADMINISTRATOR,
    portalAddress: env.KAVLO_PORTAL_URL,
    senderAddress: env.KAVLO_SENDER_ADDRESS ?? "no-reply@kavlo.example",
    mailHosts: readMailHosts(env.KAVLO_MAIL_HOSTS ?? ""),
    codesInTenMinutes: Number(env.KAVLO_CODES_IN_TEN_MINUTES ?? 5),
    accessTokenSeconds: Number(env.KAVLO_ACCESS_TOKEN_SECONDS ?? 15 * 60),
  };
}
