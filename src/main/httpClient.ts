import { setTimeout as wait } from "node:timers/promises";
import { net } from "electron";
import { HELD_HEADER } from "@/contract/heldLists";
import { KEY_HEADER } from "@/contract/repeats";
import type { RpcError, RpcResult, RpcSuccess } from "@/contract/rpc";
import { REQUEST_TIMEOUT_MS, timeLimitFor } from "@/contract/timeLimit";

/** A failed operation, with what the server said of it. */
export class HttpClientError extends Error {
  override readonly name = "HttpClientError";

  constructor(
    readonly error: RpcError,
    options?: ErrorOptions,
  ) {
    super(error.message, options);
  }
}

export const unreachable = (cause: unknown) =>
  new HttpClientError(
    { code: "offline", message: "Could not reach the server.", requestId: "network-error" },
    { cause },
  );
const UNEXPECTED: RpcError = {
  code: "server_error",
  message: "An unexpected error occurred.",
  requestId: "unknown",
};

const SECOND_TRY_AFTER_MS = 500;

interface HttpClientOptions {
  baseUrl: string;
  getAccessToken: () => string | null;
  /** A new access token in place of the refused one; null when the session has ended. */
  renewAccessToken: (refused: string | null) => Promise<string | null>;
  /** Tells later whether the same sign-in is still on. */
  watchSession: () => () => boolean;
}
interface RequestOptions {
  /** Whether the operation needs sign-in. */
  auth?: boolean;
  /** What has to be over before it is sent, as whoever asks is signed in now. */
  after?: Promise<unknown>;
  /** The server does once what comes under the same key. */
  key?: string;
  /** What the server called the list that the page holds: it is told what has changed since. */
  heldList?: string;
  /** Whether the items of a long list may follow line by line. */
  inParts?: boolean;
  /** How long the server may work on it, besides what sending takes. */
  workingTime?: number;
}

/** An answer without the items of its long list, which follow. */
export type LongAnswer<Data = unknown> = RpcSuccess<Data> & { lines?: AsyncGenerator<string, undefined> };

/** Sends operations to the API server, each as one request. */
export class HttpClient {
  constructor(private readonly options: HttpClientOptions) {}

  async get<Data>(path: string, options?: RequestOptions): Promise<Data> {
    return (await this.request<Data>("GET", path, undefined, options)).data;
  }

  async post<Data>(path: string, body?: unknown, options?: RequestOptions): Promise<Data> {
    return (await this.request<Data>("POST", path, body, options)).data;
  }

  /** Under a key it asks once more when the line is cut: the change may be made, and only its answer lost. */
  async request<Data>(
    method: string,
    path: string,
    body?: unknown,
    options: RequestOptions = {},
  ): Promise<LongAnswer<Data>> {
    const start = Date.now();
    const isSameSession = this.options.watchSession();
    const ask = () => this.#ask<Data>(method, path, body, options);
    return ask().catch(async (error) => {
      const isCut = error instanceof HttpClientError && error.error.code === "offline";
      // On a silent line the user has waited long enough.
      if (!options.key || !isCut || Date.now() - start > REQUEST_TIMEOUT_MS / 2) throw error;
      await wait(SECOND_TRY_AFTER_MS);
      if (!isSameSession()) throw error;
      return ask();
    });
  }

  async #ask<Data>(
    method: string,
    path: string,
    body: unknown,
    { auth = false, after, key, heldList, inParts, workingTime }: RequestOptions,
  ): Promise<LongAnswer<Data>> {
    const { getAccessToken, renewAccessToken, watchSession } = this.options;
    const isSameSession = watchSession();
    const token = auth ? getAccessToken() : null;
    if (after) await after;
    const send = (as: string | null) =>
      this.#send(method, path, body, { token: as, key, heldList, workingTime });
    let response = await send(token);
    if (auth && response.status === 401 && isSameSession()) {
      const renewed = await renewAccessToken(token);
      if (renewed) response = await send(renewed);
    }
    return readAnswer(response, inParts);
  }

  async #send(
    method: string,
    path: string,
    body: unknown,
    {
      token,
      key,
      heldList,
      workingTime = 0,
    }: Pick<RequestOptions, "key" | "heldList" | "workingTime"> & { token: string | null },
  ): Promise<Response> {
    const isRead = method === "GET" || method === "HEAD";
    const headers: Record<string, string> = { "Content-Type": "application/json" };
    if (token) headers.Authorization = `Bearer ${token}`;
    if (key) headers[KEY_HEADER] = key;
    if (heldList) headers[HELD_HEADER] = heldList;
    if (isRead) headers["Cache-Control"] = "no-cache";
    const sent = isRead || body === undefined ? undefined : JSON.stringify(body);
    const exchange = new AbortController();
    // How much has gone nobody tells.
    const longest = workingTime + timeLimitFor(Buffer.byteLength(sent ?? ""));
    const limit = setTimeout(() => exchange.abort(), longest).unref();
    try {
      const response = await net.fetch(this.options.baseUrl + path + (isRead ? toQueryString(body) : ""), {
        method,
        headers,
        body: sent,
        cache: "no-store",
        credentials: "omit",
        signal: exchange.signal,
      });
      return response.body ? patientWith(response, response.body, exchange) : response;
    } catch (cause) {
      throw unreachable(cause);
    } finally {
      clearTimeout(limit);
    }
  }
}

/** The same answer, whose time begins anew with each part: on a bad line a long list takes minutes. */
function patientWith(
  { status, headers }: Response,
  body: ReadableStream,
  exchange: AbortController,
): Response {
  const parts = body.getReader();
  const patient = new ReadableStream({
    async pull(answer) {
      // While nobody asks for the next part, the line may be silent.
      const silence = setTimeout(() => exchange.abort(), REQUEST_TIMEOUT_MS).unref();
      const { done, value } = await parts.read().finally(() => clearTimeout(silence));
      if (done) answer.close();
      else answer.enqueue(value);
    },
    cancel: (reason) => parts.cancel(reason),
  });
  return new Response(patient, { status, headers });
}

/** So the proxy before the server answers while that is being started, or too busy. */
const SERVER_AWAY = new Set([502, 503, 504]);

/** Only an envelope that says so is a success: a gateway's error page may be JSON too. */
async function readAnswer<Data>(response: Response, inParts = false): Promise<LongAnswer<Data>> {
  const lines = inParts ? linesOf(response) : undefined;
  const first = await (lines ? lines.next().then(({ value }) => value) : response.text()).catch((cause) => {
    // It broke off.
    throw unreachable(cause);
  });
  const isLong = lines && first?.endsWith("[");
  const answer = parse<RpcResult<Data>>(isLong ? first + END_OF_LIST : first);
  if (answer?.ok === true) return isLong ? { ...answer, lines } : answer;
  if (answer?.ok === false && answer.error) throw new HttpClientError(answer.error);
  throw SERVER_AWAY.has(response.status) ? unreachable(response.status) : new HttpClientError(UNEXPECTED);
}

function parse<T>(text = ""): T | null {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}

/** The server writes a long list in lines: what comes before its items, so many of them in each, and this. */
const END_OF_LIST = "]}}";

async function* linesOf({ body }: Response): AsyncGenerator<string, undefined> {
  let line = "";
  for await (const text of body!.pipeThrough(new TextDecoderStream())) {
    const [end, ...next] = text.split("\n");
    line += end;
    for (const start of next) {
      yield line;
      line = start;
    }
  }
  if (line !== END_OF_LIST) yield line;
  return undefined;
}

export function toQueryString(body: unknown): string {
  const query = new URLSearchParams();
  for (const [name, value] of Object.entries((typeof body === "object" && body) || {})) {
    if (value !== undefined && value !== null) query.append(name, String(value));
  }
  return query.size > 0 ? `?${query}` : "";
}
