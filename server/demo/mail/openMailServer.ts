import { once } from "node:events";
import type { AddressInfo, Server, Socket } from "node:net";
import type { MailHosts } from "@server/mail/account";
import { GMAIL } from "@/contract/constants/emailAccounts";
import { imapServer } from "./imapServer";
import { PostOffice } from "./postOffice";
import { smtpServer } from "./smtpServer";

export interface MailServer {
  office: PostOffice;
  /** It takes the place of Gmail's servers. */
  hosts: MailHosts;
  /** Lets the connections that are open fall silent. */
  hang: () => void;
  close: () => Promise<void>;
}

/** A mail server on this machine, for its own addresses alone. */
export async function openMailServer(options: { hasLabels?: boolean } = {}): Promise<MailServer> {
  const office = new PostOffice();
  const servers = [imapServer(office, options), smtpServer(office)];
  const sockets = new Set<Socket>();
  const listen = async (server: Server) => {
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
      isStandIn: true,
    };
  };
  const [imap, smtp] = await Promise.all(servers.map(listen));
  return {
    office,
    hosts: new Map([
      [GMAIL.imapHost, imap],
      [GMAIL.smtpHost, smtp],
    ]),
    hang: () => {
      for (const socket of sockets) socket.pause();
    },
    close: async () => {
      const closed = servers.map((server) => once(server, "close"));
      for (const server of servers) server.close();
      for (const socket of sockets) socket.destroy();
      await Promise.all(closed);
    },
  };
}
