import { createServer, type Server, type Socket } from "node:net";
import type { DemoMailbox, MailServerState } from "./mailServerState";

/** The server only accepts mails from its own mailboxes, and only delivers to them. */
export const createSmtpServer = (state: MailServerState): Server =>
  createServer({ noDelay: true }, (socket) => handleConnection(socket, state));

const END_OF_MAIL = "\r\n.\r\n";

function handleConnection(socket: Socket, state: MailServerState): void {
  let sender: DemoMailbox | undefined;
  let recipients: DemoMailbox[] = [];
  let receivedChunks: string[] = [];
  /** Whether a mail is being received, not a command. */
  let isReceivingMail = false;
  const sendLine = (line: string) => socket.write(`${line}\r\n`);

  const commandHandlers: Record<string, (argument: string) => void> = {
    EHLO: () => sendLine("250-Here\r\n250-8BITMIME\r\n250 AUTH PLAIN"),
    AUTH: (argument) => {
      const [, address, password] = Buffer.from(argument.split(" ")[1] ?? "", "base64")
        .toString()
        .split("\0");
      sender = state.signIn(address, password);
      sendLine(sender ? "235 Welcome" : "535 5.7.8 Username and password not accepted");
    },
    MAIL: () => {
      recipients = [];
      sendLine(sender ? "250 Go on" : "530 Sign in first");
    },
    RCPT: (argument) => {
      const address = argument.match(/<(.*)>/)?.[1].toLowerCase() ?? "";
      const mailbox = state.mailboxes.get(address);
      if (mailbox) recipients.push(mailbox);
      sendLine(state.isUnknownAddress(address) ? "550 5.1.1 Nobody has this address here" : "250 Fine");
    },
    DATA: () => {
      isReceivingMail = true;
      sendLine("354 Go on");
    },
    RSET: () => sendLine("250 Forgotten"),
    QUIT: () => socket.end("221 Goodbye\r\n"),
  };

  async function deliver(mail: string): Promise<void> {
    // In SMTP, a line that starts with a dot is sent with a second one.
    const source = Buffer.from(mail.replace(/^\.\./gm, "."), "latin1");
    await sender?.addMailSource(source, { labels: ["\\Sent"], flags: ["\\Seen"] });
    for (const mailbox of recipients) await mailbox.addMailSource(source, { labels: ["\\Inbox"] });
    sendLine("250 Delivered");
  }

  socket.setEncoding("latin1");
  socket.on("error", () => socket.destroy());
  socket.on("data", (chunk: string) => {
    // The sender waits for each reply, so received data never continues after the end of a command or mail.
    receivedChunks.push(chunk);
    const lastCharacters = receivedChunks.slice(-END_OF_MAIL.length).join("");
    if (!lastCharacters.endsWith(isReceivingMail ? END_OF_MAIL : "\r\n")) return;
    const received = receivedChunks.join("");
    receivedChunks = [];
    if (isReceivingMail) {
      isReceivingMail = false;
      void deliver(received.slice(0, 2 - END_OF_MAIL.length));
      return;
    }
    const [name] = received.trim().split(" ");
    const handler = commandHandlers[name.toUpperCase()];
    const errorReply = state.findErrorReply(received);
    if (errorReply) sendLine(errorReply);
    else if (handler) handler(received.trim().slice(name.length + 1));
    else sendLine("502 Unknown here");
  });
  const connectionError = state.findErrorReply("");
  if (connectionError) socket.end(`${connectionError}\r\n`);
  else sendLine("220 Ready ESMTP");
}
