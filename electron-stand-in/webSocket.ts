import { NodeWebSocket } from "socket.io-client";

/** Node has one of its own only since version 22. As Electron's, it says that it comes from the server's own pages. */
export function WebSocket(url: string) {
  const origin = new URL(url).origin.replace(/^ws/, "http");
  return NodeWebSocket.prototype.createSocket(url, undefined, { origin });
}
