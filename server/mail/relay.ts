import type { Clock } from "@server/store/clock";
import { MailLoginError, MailServiceUnavailableError } from "./mailErrors";
import { encodeServerMail, type ServerMail } from "./serverMail";
import type { SmtpSender, SmtpServer } from "./smtp";

const SHUT_OUT =
  "Nothing was sent: the mail server that Kavlo's server sends over doesn't let it in. Ask whoever looks after it to check KAVLO_MAIL_RELAY.";

/** What goes there leaves nobody's machine, and its certificate is made out to another name. */
const OWN_MACHINE = /^(localhost|127(\.\d+){3})$/;

/** "smtps://name:password@smtp.firm.example", with signs of their own written as in any address. */
export function parseMailRelay(text: string): SmtpServer {
  const { protocol, hostname, port, username, password } = new URL(text);
  const secure = protocol === "smtps:";
  if (!hostname || (!secure && protocol !== "smtp:")) throw new TypeError("No mail server");
  return {
    host: {
      host: hostname,
      port: Number(port) || (secure ? 465 : 587),
      secure,
      skipStartTls: (!password && OWN_MACHINE.test(hostname)) || undefined,
    },
    user: decodeURIComponent(username),
    password: decodeURIComponent(password),
  };
}

/** Hands each message to a mail server at once. What that doesn't take isn't sent. */
export const createRelaySender =
  (relay: SmtpServer, { senderAddress }: { senderAddress: string }, clock: Clock, sender: SmtpSender) =>
  async (message: ServerMail): Promise<void> => {
    try {
      await sender.send(relay, await encodeServerMail(message, senderAddress, clock.now()));
    } catch (error) {
      if (!(error instanceof MailLoginError)) throw error;
      console.error(error.message);
      throw new MailServiceUnavailableError("server_error", SHUT_OUT);
    }
  };
