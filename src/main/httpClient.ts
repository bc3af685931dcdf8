import { setTimeout as wait } from "node:timers/promises";
import { net } from "electron";
import { IDEMPOTENCY_KEY_HEADER } from "@/contract/idempotency";
import { CACHED_LIST_HEADER } from "@/contract/listChanges";
import type { RpcError, RpcResult, RpcSuccess } from "@/contract/rpc";
import { REQUEST_TIMEOUT_MS, transferTimeLimitMs } from "@/contract/timeLimit";

/** `error` comes from the server, or from HttpClient when there is no valid answer. */
export class HttpClientError extends Error {
  override readonly name = "HttpClientError";

  constructor(
    readonly error: RpcError,
    options?: ErrorOptions,
  ) {
    super(error.message, options);
  }
}

export const createOfflineError = (cause: unknown) =>
  new HttpClientError(
    { code: "offline", message: "Could not reach the server.", requestId: "network-error" },
    { cause },
  );
const UNEXPECTED_ERROR: RpcError = {
  code: "server_error",
  message: "An unexpected error occurred.",
  requestId: "unknown",
};

const RETRY_DELAY_MS = 500;

interface HttpClientOptions {
  baseUrl: string;
  getAccessToken: () => string | null;
  /** Resolves to null when the session has ended. */
  renewAccessToken: (refusedToken: string | null) => Promise<string | null>;
  /** Returns a function that later tells whether the session is still the same. */
  createSessionCheck: () => () => boolean;
}
interface RequestOptions {
  /** Whether the user must be signed in. */
  auth?: boolean;
  /** The request waits for this promise, but keeps the access token from before, in case the user signs out. */
  waitFor?: Promise<unknown>;
  idempotencyKey?: string;
  /** The server's id for the list as the page already has it. The server then sends only what has changed. */
  heldList?: string;
  /** Whether to return a long list's items as `itemLines`, while the server is still sending them. */
  isStreamed?: boolean;
  /** How long the server may take, in addition to the time for the transfer. */
  workingTimeMs?: number;
}

/** With `itemLines`, the list in `data` is empty, and its items follow as lines of JSON. */
export type ServerAnswer<Data = unknown> = RpcSuccess<Data> & {
  itemLines?: AsyncGenerator<string, undefined>;
};

export class HttpClient {
  constructor(private readonly options: HttpClientOptions) {}

  async get<Data>(path: string, options?: RequestOptions): Promise<Data> {
    return (await this.request<Data>("GET", path, undefined, options)).data;
  }

  async post<Data>(path: string, body?: unknown, options?: RequestOptions): Promise<Data> {
    return (await this.request<Data>("POST", path, body, options)).data;
  }

  /**
   * With an idempotency key, the request is sent again after a connection failure: the change may have been made
   * and only the answer lost.
   */
  async request<Data>(
    method: string,
    path: string,
    body?: unknown,
    options: RequestOptions = {},
  ): Promise<ServerAnswer<Data>> {
    const start = Date.now();
    const isSameSession = this.options.createSessionCheck();
    const requestOnce = () => this.#requestOnce<Data>(method, path, body, options);
    return requestOnce().catch(async (error) => {
      const isOffline = error instanceof HttpClientError && error.error.code === "offline";
      // After a timeout the user has waited long enough.
      if (!options.idempotencyKey || !isOffline || Date.now() - start > REQUEST_TIMEOUT_MS / 2) throw error;
      await wait(RETRY_DELAY_MS);
      if (!isSameSession()) throw error;
      return requestOnce();
    });
  }

  async #requestOnce<Data>(
    method: string,
    path: string,
    body: unknown,
    { auth = false, waitFor, idempotencyKey, heldList, isStreamed, workingTimeMs }: RequestOptions,
  ): Promise<ServerAnswer<Data>> {
    const { getAccessToken, renewAccessToken, createSessionCheck } = this.options;
    const isSameSession = createSessionCheck();
    const token = auth ? getAccessToken() : null;
    if (waitFor) await waitFor;
    const send = (accessToken: string | null) =>
      this.#send(method, path, body, { token: accessToken, idempotencyKey, heldList, workingTimeMs });
    let response = await send(token);
    if (auth && response.status === 401 && isSameSession()) {
      const renewed = await renewAccessToken(token);
      if (renewed) response = await send(renewed);
    }
    return readAnswer(response, isStreamed);
  }

  async #send(
    method: string,
    path: string,
    body: unknown,
    {
      token,
      idempotencyKey,
      heldList,
      workingTimeMs = 0,
    }: Pick<RequestOptions, "idempotencyKey" | "heldList" | "workingTimeMs"> & { token: string | null },
  ): Promise<Response> {
    const isRead = method === "GET" || method === "HEAD";
    const headers: Record<string, string> = { "Content-Type": "application/json" };
    if (token) headers.Authorization = `Bearer ${token}`;
    if (idempotencyKey) headers[IDEMPOTENCY_KEY_HEADER] = idempotencyKey;
    if (heldList) headers[CACHED_LIST_HEADER] = heldList;
    if (isRead) headers["Cache-Control"] = "no-cache";
    const bodyText = isRead || body === undefined ? undefined : JSON.stringify(body);
    const abortController = new AbortController();
    // `net.fetch` doesn't report the progress of an upload, so its size determines the time limit.
    const timeLimitMs = workingTimeMs + transferTimeLimitMs(Buffer.byteLength(bodyText ?? ""));
    const timeout = setTimeout(() => abortController.abort(), timeLimitMs).unref();
    try {
      const response = await net.fetch(this.options.baseUrl + path + (isRead ? toQueryString(body) : ""), {
        method,
        headers,
        body: bodyText,
        cache: "no-store",
        credentials: "omit",
        signal: abortController.signal,
      });
      return response.body ? limitTimePerChunk(response, response.body, abortController) : response;
    } catch (cause) {
      throw createOfflineError(cause);
    } finally {
      clearTimeout(timeout);
    }
  }
}

/** Limits the time for each chunk and not for the whole body: on a slow connection a long list takes minutes. */
function limitTimePerChunk(
  { status, headers }: Response,
  body: ReadableStream,
  abortController: AbortController,
): Response {
  const reader = body.getReader();
  const limited = new ReadableStream({
    async pull(answer) {
      // The timeout covers only the reading of a chunk, not the time until the consumer requests the next one.
      const timeout = setTimeout(() => abortController.abort(), REQUEST_TIMEOUT_MS).unref();
      const { done, value } = await reader.read().finally(() => clearTimeout(timeout));
      if (done) answer.close();
      else answer.enqueue(value);
    },
    cancel: (reason) => reader.cancel(reason),
  });
  return new Response(limited, { status, headers });
}

/** The proxy answers with these while the API server is starting or overloaded. */
const PROXY_ERROR_STATUSES = new Set([502, 503, 504]);

/** Only `ok: true` is a success, because the error page of a proxy can be JSON too. */
async function readAnswer<Data>(response: Response, isStreamed = false): Promise<ServerAnswer<Data>> {
  const itemLines = isStreamed ? readLines(response) : undefined;
  const first = await (itemLines ? itemLines.next().then(({ value }) => value) : response.text()).catch(
    (cause) => {
      // The connection failed during the answer.
      throw createOfflineError(cause);
    },
  );
  const isLongList = itemLines && first?.endsWith("[");
  const answer = parseJson<RpcResult<Data>>(isLongList ? first + LAST_LINE : first);
  if (answer?.ok === true) return isLongList ? { ...answer, itemLines } : answer;
  if (answer?.ok === false && answer.error) throw new HttpClientError(answer.error);
  throw PROXY_ERROR_STATUSES.has(response.status)
    ? createOfflineError(response.status)
    : new HttpClientError(UNEXPECTED_ERROR);
}

function parseJson<T>(text = ""): T | null {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}

/**
 * The last line of a long list. The first line is the answer up to the list's "[", and each line between holds
 * some items.
 */
const LAST_LINE = "]}}";

async function* readLines({ body }: Response): AsyncGenerator<string, undefined> {
  let line = "";
  for await (const text of body!.pipeThrough(new TextDecoderStream())) {
    const [end, ...next] = text.split("\n");
    line += end;
    for (const start of next) {
      yield line;
      line = start;
    }
  }
  if (line !== LAST_LINE) yield line;
  return undefined;
}

export function toQueryString(body: unknown): string {
  const query = new URLSearchParams();
  for (const [name, value] of Object.entries((typeof body === "object" && body) || {})) {
    if (value !== undefined && value !== null) query.append(name, String(value));
  }
  return query.size > 0 ? `?${query}` : "";
}
