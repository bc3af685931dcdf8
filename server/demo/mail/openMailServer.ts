import { once } from "node:events";
import type { AddressInfo, Server, Socket } from "node:net";
import type { MailHosts } from "@server/mail/mailHosts";
import { GMAIL } from "@/contract/constants/emailAccounts";
import { createImapServer } from "./imapServer";
import { MailServerState } from "./mailServerState";
import { createSmtpServer } from "./smtpServer";

export interface MailServer {
  state: MailServerState;
  /** The addresses of this server, under the names of the Gmail servers that it replaces. */
  hosts: MailHosts;
  /** Stops answering on all open connections, without closing them. */
  pauseConnections: () => void;
  close: () => Promise<void>;
}

/** Starts an IMAP and an SMTP server on this machine. They deliver mails only to their own mailboxes. */
export async function openMailServer(options: { hasLabels?: boolean } = {}): Promise<MailServer> {
  const state = new MailServerState();
  const servers = [createImapServer(state, options), createSmtpServer(state)];
  const sockets = new Set<Socket>();
  const startListening = async (server: Server) => {
    server.on("connection", (socket) => {
      sockets.add(socket);
      socket.on("close", () => sockets.delete(socket));
    });
    server.listen(0, "127.0.0.1");
    await once(server, "listening");
    return {
      host: "127.0.0.1",
      port: (server.address() as AddressInfo).port,
      secure: false,
      skipStartTls: true,
    };
  };
  const [imap, smtp] = await Promise.all(servers.map(startListening));
  return {
    state,
    hosts: new Map([
      [GMAIL.imapHost, imap],
      [GMAIL.smtpHost, smtp],
    ]),
    pauseConnections: () => {
      for (const socket of sockets) socket.pause();
    },
    close: async () => {
      const closeEvents = servers.map((server) => once(server, "close"));
      for (const server of servers) server.close();
      for (const socket of sockets) socket.destroy();
      await Promise.all(closeEvents);
    },
  };
}
