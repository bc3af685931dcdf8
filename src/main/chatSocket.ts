import { net } from "electron";
import { io, type Socket, WebSocket } from "socket.io-client";
import type { ChatSocketEvent } from "@/contract/liveEvents";
import { getMainWindow, sendToRenderer } from "./mainWindow";
import type { AuthSession } from "./session";

const RETRY_MIN_MS = 1000;
const RETRY_MAX_MS = 30_000;
const RECONNECTION_DELAY_MS = 1000;
const RECONNECTION_DELAY_MAX_MS = 15_000;

/** Uses Electron's network stack, because Node's sockets ignore the system's proxy and certificates. */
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

/** Forwards the server's live events to the page. */
export class ChatSocketClient {
  #socket: Socket<ServerEvents> | undefined;
  #retryTimer: NodeJS.Timeout | undefined;
  #retryDelayMs = RETRY_MIN_MS;

  constructor(private readonly options: ChatSocketOptions) {}

  start(accessToken: string): void {
    this.stop();
    const { baseUrl, session } = this.options;
    let initialToken = accessToken;
    const socket: Socket<ServerEvents> = io(`${baseUrl}/chat`, {
      forceNew: true,
      transports: [SystemWebSocket],
      reconnectionDelay: RECONNECTION_DELAY_MS,
      reconnectionDelayMax: RECONNECTION_DELAY_MAX_MS,
      // socket.io calls this for each connection, so that a reconnection sends the newest token.
      auth: (send) => {
        send({ token: session.getAccessToken() ?? initialToken });
        initialToken = "";
      },
    });
    socket.on("event", (event) => sendToRenderer(getMainWindow(), "chat:event", event));
    socket.on("connect", () => {
      this.#retryDelayMs = RETRY_MIN_MS;
    });
    // socket.io reconnects by itself, except when the server ends or refuses the connection.
    socket.on("disconnect", (reason) => {
      sendToRenderer(getMainWindow(), "chat:event", { type: "connection.lost" });
      if (reason === "io server disconnect") this.#scheduleReconnect(socket);
    });
    socket.on("connect_error", () => {
      if (!socket.active) this.#scheduleReconnect(socket);
    });
    this.#socket = socket;
  }

  /** Called when the computer wakes up: a connection lost during sleep would look open for most of a minute. */
  reconnect(): void {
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
      // Tries again later: the server can't be reached, but the session hasn't ended.
      else if (session.isAuthenticated) this.#scheduleReconnect(socket);
    }, this.#retryDelayMs);
    this.#retryDelayMs = Math.min(2 * this.#retryDelayMs, RETRY_MAX_MS);
  }
}
