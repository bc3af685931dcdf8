import type { Clock } from "@server/store/clock";
import { MailLoginError, MailServiceUnavailableError } from "./mailErrors";
import { encodeServerMail, type ServerMail } from "./serverMail";
import type { SmtpSender, SmtpServer } from "./smtp";

const LOGIN_REFUSED_MESSAGE =
  "Nothing was sent, because Kavlo's server can't sign in to its mail server. Ask the person who manages the server to check KAVLO_MAIL_RELAY.";

/** Mails to a server on this machine need no encryption. Its certificate would be for another host name anyway. */
const LOCAL_HOST = /^(localhost|127(\.\d+){3})$/;

/**
 * Parses "smtps://name:password@smtp.firm.example". Special characters are escaped as in any URL, such as "%40" for
 * "@".
 */
export function parseMailRelay(text: string): SmtpServer {
  const { protocol, hostname, port, username, password } = new URL(text);
  const secure = protocol === "smtps:";
  if (!hostname || (!secure && protocol !== "smtp:")) throw new TypeError("No mail server");
  return {
    host: {
      host: hostname,
      port: Number(port) || (secure ? 465 : 587),
      secure,
      skipStartTls: (!password && LOCAL_HOST.test(hostname)) || undefined,
    },
    user: decodeURIComponent(username),
    password: decodeURIComponent(password),
  };
}

/** Returns a function that sends the server's own mails over the mail server `relay`. */
export const createRelaySender =
  (relay: SmtpServer, { senderAddress }: { senderAddress: string }, clock: Clock, sender: SmtpSender) =>
  async (mail: ServerMail): Promise<void> => {
    try {
      await sender.send(relay, await encodeServerMail(mail, senderAddress, clock.now()));
    } catch (error) {
      if (!(error instanceof MailLoginError)) throw error;
      console.error(error.message);
      throw new MailServiceUnavailableError("server_error", LOGIN_REFUSED_MESSAGE);
    }
  };
