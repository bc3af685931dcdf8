import { NodeWebSocket } from "socket.io-client";

/** Node has one of its own only since version 22. */
export function WebSocket(url: string) {
  return NodeWebSocket.prototype.createSocket(url, undefined, {});
}
