import { createServer, type Server, type Socket } from "node:net";
import type { Box, PostOffice } from "./postOffice";

/** Takes mails from those who have a box here, for those who have one. */
export const smtpServer = (office: PostOffice): Server =>
  createServer({ noDelay: true }, (socket) => serve(socket, office));

const END_OF_MAIL = "\r\n.\r\n";

function serve(socket: Socket, office: PostOffice): void {
  let sender: Box | undefined;
  let recipients: Box[] = [];
  let parts: string[] = [];
  let isMail = false;
  const say = (line: string) => socket.write(`${line}\r\n`);

  const answers: Record<string, (rest: string) => void> = {
    EHLO: () => say("250-Here\r\n250-8BITMIME\r\n250 AUTH PLAIN"),
    AUTH: (rest) => {
      const [, address, password] = Buffer.from(rest.split(" ")[1] ?? "", "base64")
        .toString()
        .split("\0");
      sender = office.signIn(address, password);
      say(sender ? "235 Welcome" : "535 5.7.8 Username and password not accepted");
    },
    MAIL: () => {
      recipients = [];
      say(sender ? "250 Go on" : "530 Sign in first");
    },
    RCPT: (rest) => {
      const address = rest.match(/<(.*)>/)?.[1].toLowerCase() ?? "";
      const box = office.boxes.get(address);
      if (box) recipients.push(box);
      say(office.isUnknown(address) ? "550 5.1.1 Nobody has this address here" : "250 Fine");
    },
    DATA: () => {
      isMail = true;
      say("354 Go on");
    },
    RSET: () => say("250 Forgotten"),
    QUIT: () => socket.end("221 Goodbye\r\n"),
  };

  async function take(mail: string): Promise<void> {
    const bytes = Buffer.from(mail.replace(/^\.\./gm, "."), "latin1");
    await sender?.put(bytes, { labels: ["\\Sent"], flags: ["\\Seen"] });
    for (const box of recipients) await box.put(bytes, { labels: ["\\Inbox"] });
    say("250 Delivered");
  }

  socket.setEncoding("latin1");
  socket.on("error", () => socket.destroy());
  socket.on("data", (text: string) => {
    // Clients wait for each answer, so nothing follows a command or a mail before that.
    parts.push(text);
    const last = parts.slice(-END_OF_MAIL.length).join("");
    if (!last.endsWith(isMail ? END_OF_MAIL : "\r\n")) return;
    const taken = parts.join("");
    parts = [];
    if (isMail) {
      isMail = false;
      void take(taken.slice(0, 2 - END_OF_MAIL.length));
      return;
    }
    const [verb] = taken.trim().split(" ");
    const answer = answers[verb.toUpperCase()];
    const refusal = office.refusalOf(taken);
    if (refusal) say(refusal);
    else if (answer) answer(taken.trim().slice(verb.length + 1));
    else say("502 Unknown here");
  });
  const refusal = office.refusalOf("");
  if (refusal) socket.end(`${refusal}\r\n`);
  else say("220 Ready ESMTP");
}
