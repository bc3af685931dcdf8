import type { EmailAccount } from "@/contract/emailAccounts";

/** The addresses of a mailbox's IMAP and SMTP servers, and the password for both. */
export type MailboxLogin = Pick<
  EmailAccount,
  "emailAddress" | "imapHost" | "imapPort" | "imapSecure" | "smtpHost" | "smtpPort" | "smtpSecure"
> & { password: string };

export interface MailHost {
  host: string;
  port: number;
  /** Whether the connection uses TLS from the start. */
  secure: boolean;
  /**
   * Allows an unencrypted connection, because the server runs on this machine or replaces a real one in tests. By
   * default, an unencrypted connection must switch to TLS before the password is sent.
   */
  skipStartTls?: boolean;
}

/** Mail servers for tests, by the names of the real hosts that they replace. */
export type MailHosts = ReadonlyMap<string, MailHost>;

const TLS_PROTOCOLS = ["imaps:", "smtps:"];

/**
 * Parses "imap.mail.example=imap://127.0.0.1:1143 smtp.mail.example=smtp://127.0.0.1:1025". The protocols "imaps" and
 * "smtps" use TLS.
 */
export function parseMailHosts(text: string): MailHosts {
  const entries = text.split(/\s+/).filter(Boolean);
  return new Map(
    entries.map((entry) => {
      const [, name, address] = entry.match(/^([^=]+)=(.*)$/) ?? [];
      const { protocol, hostname, port } = new URL(address);
      return [
        name,
        { host: hostname, port: Number(port), secure: TLS_PROTOCOLS.includes(protocol), skipStartTls: true },
      ];
    }),
  );
}
