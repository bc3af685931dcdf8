import type { EmailAccount } from "@/contract/emailAccounts";

/** What it takes to sign in to somebody's mailbox. */
export type MailboxLogin = Pick<
  EmailAccount,
  "emailAddress" | "imapHost" | "imapPort" | "imapSecure" | "smtpHost" | "smtpPort" | "smtpSecure"
> & { password: string };

/** A mail server to connect to. */
export interface MailHost {
  host: string;
  port: number;
  secure: boolean;
  /** It takes the place of another, or runs on this machine, and is trusted: what goes there may go in the open. */
  skipStartTls?: boolean;
}
/** By the names of the hosts whose place they take. */
export type MailHosts = ReadonlyMap<string, MailHost>;

const SECURE = ["imaps:", "smtps:"];

/** "imap.mail.example=imap://127.0.0.1:1143 smtp.mail.example=smtp://127.0.0.1:1025": with an "s" they speak TLS. */
export function parseMailHosts(text: string): MailHosts {
  const entries = text.split(/\s+/).filter(Boolean);
  return new Map(
    entries.map((entry) => {
      const [, name, address] = entry.match(/^([^=]+)=(.*)$/) ?? [];
      const { protocol, hostname, port } = new URL(address);
      return [
        name,
        { host: hostname, port: Number(port), secure: SECURE.includes(protocol), skipStartTls: true },
      ];
    }),
  );
}
