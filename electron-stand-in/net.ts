import http from "node:http";
import https from "node:https";
import type { Net } from "electron";
import { WebSocket } from "./webSocket";

/** Chromium's messages for Node's error codes. */
const CHROMIUM_ERRORS: Record<string, string> = {
  ECONNREFUSED: "net::ERR_CONNECTION_REFUSED",
  ECONNRESET: "net::ERR_CONNECTION_RESET",
  ENOTFOUND: "net::ERR_NAME_NOT_RESOLVED",
  EAI_AGAIN: "net::ERR_INTERNET_DISCONNECTED",
};

export const net = {
  WebSocket,
  async fetch(address: Parameters<typeof fetch>[0], request?: RequestInit): Promise<Response> {
    const headers = new Headers(request?.headers);
    // Chromium also accepts Brotli over http from this machine, but Node only over https.
    if (/^http:\/\/(127\.0\.0\.1|localhost)\b/.test(String(address)))
      headers.set("accept-encoding", "gzip, deflate, br");
    try {
      return await fetch(address, { ...request, headers });
    } catch (error) {
      const { cause } = error as { cause?: { code?: string } };
      if (!cause) throw error;
      throw new Error(CHROMIUM_ERRORS[cause.code ?? ""] ?? "net::ERR_FAILED");
    }
  },
  /** Node's requests have the same events and methods as Electron's. */
  request(options: http.RequestOptions & { session?: unknown }) {
    const { session: _, ...rest } = options;
    return (rest.protocol === "http:" ? http : https).request(rest);
  },
} satisfies Partial<Record<keyof Net, unknown>>;
