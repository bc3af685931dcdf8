import { NodeWebSocket } from "socket.io-client";

/**
 * Uses the class from socket.io-client, because Node 20 has none. Like Electron's, it sends an `Origin` header with the
 * server's own address.
 */
export function WebSocket(url: string) {
  const origin = new URL(url).origin.replace(/^ws/, "http");
  return NodeWebSocket.prototype.createSocket(url, undefined, { origin });
}
