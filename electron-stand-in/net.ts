import http from "node:http";
import https from "node:https";
import type { Net } from "electron";
import { WebSocket } from "./webSocket";

/** Chromium's words for what keeps a request from its server. */
const failures: Record<string, string> = {
  ECONNREFUSED: "net::ERR_CONNECTION_REFUSED",
  ECONNRESET: "net::ERR_CONNECTION_RESET",
  ENOTFOUND: "net::ERR_NAME_NOT_RESOLVED",
  EAI_AGAIN: "net::ERR_INTERNET_DISCONNECTED",
};

export const net = {
  WebSocket,
  async fetch(address: Parameters<typeof fetch>[0], request?: RequestInit): Promise<Response> {
    const headers = new Headers(request?.headers);
    // As Chromium does: Node asks for Brotli over https alone.
    if (/^http:\/\/(127\.0\.0\.1|localhost)\b/.test(String(address)))
      headers.set("accept-encoding", "gzip, deflate, br");
    try {
      return await fetch(address, { ...request, headers });
    } catch (error) {
      const { cause } = error as { cause?: { code?: string } };
      if (!cause) throw error;
      throw new Error(failures[cause.code ?? ""] ?? "net::ERR_FAILED");
    }
  },
  /** Node's own request has the events and calls of Electron's. */
  request(options: http.RequestOptions & { session?: unknown }) {
    const { session: _, ...rest } = options;
    return (rest.protocol === "http:" ? http : https).request(rest);
  },
} satisfies Partial<Record<keyof Net, unknown>>;
