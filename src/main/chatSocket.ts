import { net } from "electron";
import { io, type Socket, WebSocket } from "socket.io-client";
import type { ChatSocketEvent } from "@/contract/liveEvents";
import { getMainWindow, sendToRenderer } from "./mainWindow";
import type { AuthSession } from "./session";

const RETRY_MIN_MS = 1000;
const RETRY_MAX_MS = 30_000;
const RECONNECTION_DELAY_MS = 1000;
const RECONNECTION_DELAY_MAX_MS = 15_000;

/** Node's own sockets know neither the system's proxy nor its certificates, and would never connect in some offices. */
class SystemWebSocket extends WebSocket {
  override createSocket(url: string) {
    return new net.WebSocket(url);
  }
}

interface ServerEvents {
  event: (event: ChatSocketEvent) => void;
}

interface ChatSocketOptions {
  baseUrl: string;
  session: Pick<AuthSession, "isAuthenticated" | "getAccessToken" | "refreshAccessToken">;
}

/** The live connection to the server. What it tells goes to the page as it is. */
export class ChatSocketClient {
  #socket: Socket<ServerEvents> | undefined;
  #retryTimer: NodeJS.Timeout | undefined;
  #retryDelayMs = RETRY_MIN_MS;

  constructor(private readonly options: ChatSocketOptions) {}

  /** Connects anew, in place of the connection there is. */
  start(accessToken: string): void {
    this.stop();
    const { baseUrl, session } = this.options;
    let fallback = accessToken;
    const socket: Socket<ServerEvents> = io(`${baseUrl}/chat`, {
      forceNew: true,
      transports: [SystemWebSocket],
      reconnectionDelay: RECONNECTION_DELAY_MS,
      reconnectionDelayMax: RECONNECTION_DELAY_MAX_MS,
      // Asked again for each connection, so that a later one brings the token of then.
      auth: (send) => {
        send({ token: session.getAccessToken() ?? fallback });
        fallback = "";
      },
    });
    socket.on("event", (event) => sendToRenderer(getMainWindow(), "chat:event", event));
    socket.on("connect", () => {
      this.#retryDelayMs = RETRY_MIN_MS;
    });
    // The socket comes back by itself when the network fails, but not when the server sends it away or refuses it.
    socket.on("disconnect", (reason) => {
      sendToRenderer(getMainWindow(), "chat:event", { type: "connection.lost" });
      if (reason === "io server disconnect") this.#scheduleReconnect(socket);
    });
    socket.on("connect_error", () => {
      if (!socket.active) this.#scheduleReconnect(socket);
    });
    this.#socket = socket;
  }

  /** After a sleep: a connection that has ended meanwhile would look alive for most of a minute. */
  wake(): void {
    this.#socket?.disconnect().connect();
  }

  stop(): void {
    clearTimeout(this.#retryTimer);
    this.#retryTimer = undefined;
    this.#retryDelayMs = RETRY_MIN_MS;
    this.#socket?.disconnect();
    this.#socket = undefined;
  }

  #scheduleReconnect(socket: Socket<ServerEvents>): void {
    if (this.#retryTimer || socket !== this.#socket) return;
    const { session } = this.options;
    this.#retryTimer = setTimeout(async () => {
      this.#retryTimer = undefined;
      const accessToken = await session.refreshAccessToken();
      if (socket !== this.#socket) return;
      if (accessToken) socket.connect();
      // The server is out of reach. The session goes on, so its connection is worth another try.
      else if (session.isAuthenticated) this.#scheduleReconnect(socket);
    }, this.#retryDelayMs);
    this.#retryDelayMs = Math.min(2 * this.#retryDelayMs, RETRY_MAX_MS);
  }
}
