import { randomUUID } from "node:crypto";
import { setImmediate, setTimeout as wait } from "node:timers/promises";
import { Refusal } from "@server/store/refusal";
import fastify, { type FastifyInstance, type FastifyReply, type FastifyRequest } from "fastify";
import { MAX_ISSUES, maxFileCharacters } from "@/contract/fields";
import { hasIdempotencyKey, IDEMPOTENCY_KEY_HEADER } from "@/contract/idempotency";
import { CACHED_LIST_HEADER } from "@/contract/listChanges";
import { type OperationDefinition, type OperationId, operationRegistry } from "@/contract/registry";
import {
  fieldErrorsFrom,
  INVALID_PAYLOAD,
  type RpcError,
  type RpcSuccess,
  rpcErr,
  rpcOk,
} from "@/contract/rpc";
import { transferTimeLimitMs } from "@/contract/timeLimit";
import { Authenticator } from "./authentication";
import { authorizeRequest, NotSignedInError } from "./authorizeRequest";
import { chooseEncoding, compressReply } from "./compressReply";
import { countValues } from "./countValues";
import { runWithinStorageLimits } from "./dailyLimits";
import type { Handler, ServerContext } from "./defineHandlers";
import { FairQueue } from "./fairQueue";
import { IdempotentRequests } from "./idempotency";
import { ReplyCache } from "./replyCache";

const KB = 1024;
/** For requests without sign-in, such as one for a sign-in code. An upload may contain this much besides its file. */
const MAX_PUBLIC_BODY_BYTES = 64 * KB;
/** Enough to import 2,000 rows. */
const MAX_SIGNED_IN_BODY_BYTES = 8 * KB * KB;
/** Enough for a mail with its attachments. */
const MAX_UPLOAD_BODY_BYTES = 40 * KB * KB;
/** Far more than any form or import contains. Parsing this many values takes less than a second. */
const MAX_JSON_VALUES = 400_000;
/** Further requests of the same sender wait, so that the server can answer other users in between. */
const MAX_REQUESTS_PER_SENDER = 16;
/** Uploads are held in memory while they are running. */
const MAX_UPLOADS_PER_SENDER = 4;
/** This includes the time that a request waits in a queue, because its body isn't read until then. */
const REQUEST_TIMEOUT_MS = 60 * 60 * 1000;
const SHUTDOWN_CHANGES_TIMEOUT_MS = 5000;

/** The input of these operations isn't stored, so it doesn't count towards the daily storage limits. */
const NOT_STORED_OPERATIONS = new Set<OperationId>(["emailMessages.send", "secretarial.reportPdf"]);

const TOO_LARGE_MESSAGE = "This is too large to send at once. Split it into smaller parts.";

const DISK_FULL_MESSAGE =
  "Nothing was saved, because the disk of Kavlo's server is full. Ask the person who manages the server to free some space.";

const HTTP_STATUS: Record<RpcError["code"], number> = {
  // 401 is only for invalid access tokens, because the app then requests a new token.
  unauthenticated: 400,
  session_expired: 400,
  forbidden: 403,
  validation_failed: 400,
  not_found: 404,
  conflict: 409,
  rate_limited: 429,
  offline: 503,
  server_error: 500,
};

declare module "fastify" {
  interface FastifyRequest {
    /** In characters. */
    bodyLength: number;
    /** The id of the signed-in staff member, or the e-mail address of the client's contact. */
    senderId?: string;
  }
}

/** Creates the API server, which runs the handler of each operation at the operation's path. */
export function createHttpServer(
  context: ServerContext,
  handlers: Record<OperationId, Handler>,
): FastifyInstance {
  const http = fastify({
    genReqId: () => randomUUID(),
    forceCloseConnections: true,
    requestTimeout: REQUEST_TIMEOUT_MS,
    frameworkErrors: (error, request, reply) => sendRefusal(request, reply, error),
  });
  const replyCache = new ReplyCache(context.clock);
  const idempotentRequests = new IdempotentRequests(context);
  const authenticator = new Authenticator(context);
  const requestQueue = new FairQueue({ perRequester: MAX_REQUESTS_PER_SENDER });
  const uploadQueue = new FairQueue({ perRequester: MAX_UPLOADS_PER_SENDER });
  const lastTurns = new Map<string, Promise<void>>();
  /** Starts the requests of one sender one after another, so that requests of others can start in between. */
  function waitForTurn(senderId: string): Promise<void> {
    const previousTurn = lastTurns.get(senderId) ?? Promise.resolve();
    lastTurns.set(
      senderId,
      previousTurn.then(() => setImmediate()),
    );
    return previousTurn;
  }

  /** The server stops only when these have ended and their results are stored, because they may have sent mails. */
  const runningChanges = new Set<Promise<unknown>>();
  function trackChange<T>(change: Promise<T>): Promise<T> {
    runningChanges.add(change);
    return change.finally(() => runningChanges.delete(change));
  }
  http.addHook("onClose", async () => {
    if (runningChanges.size > 0)
      await Promise.race([Promise.allSettled(runningChanges), wait(SHUTDOWN_CHANGES_TIMEOUT_MS)]);
  });

  const parseJson = http.getDefaultJsonParser("error", "error");
  http.decorateRequest("bodyLength", 0);
  http.decorateRequest("senderId", undefined);
  http.addContentTypeParser<string>("application/json", { parseAs: "string" }, (request, body, done) => {
    request.bodyLength = body.length;
    if (countValues(body, MAX_JSON_VALUES) > MAX_JSON_VALUES)
      done(new Refusal("validation_failed", TOO_LARGE_MESSAGE));
    else parseJson(request, body, done);
  });
  http.setNotFoundHandler((request, reply) =>
    sendRefusal(request, reply, new Refusal("not_found", "The server doesn't know this address.")),
  );
  http.setErrorHandler((error, request, reply) => sendRefusal(request, reply, error));

  for (const operation of operationRegistry.values()) {
    const authorize = ({ headers }: FastifyRequest) =>
      authorizeRequest(context, authenticator, handlers[operation.id], headers);
    const bodyLimit = getBodyLimit(operation);
    const isUpload = maxFileCharacters(operation.input) > 0;
    const isStored = operation.method !== "GET" && !NOT_STORED_OPERATIONS.has(operation.id);
    http.route({
      method: operation.method,
      url: operation.path,
      bodyLimit,
      // Checked before the body is read, so that callers without access can't fill the memory.
      onRequest: async (request, reply) => {
        const { sender } = authorize(request);
        if (!sender) return;
        request.senderId = sender.id;
        const { turn, leave } = (isUpload ? uploadQueue : requestQueue).enter(sender.id);
        reply.raw.once("close", leave);
        await turn;
        if (!isUpload) return;
        // A lost connection causes no event, so the upload would block its place in the queue.
        const uploadTimeout = setTimeout(() => request.raw.destroy(), transferTimeLimitMs(bodyLimit));
        request.raw.once("close", () => clearTimeout(uploadTimeout));
      },
      handler: async (request, reply) => {
        if (request.senderId) await waitForTurn(request.senderId);
        // The caller has disconnected, or the server is closing.
        if (request.raw.socket.destroyed) return reply;
        // Checked again, because the caller may have been signed out or lost the right while the body was being
        // received.
        const { staffAccess, sender, run } = authorize(request);
        const runChange = async (input: unknown): Promise<RpcSuccess> => {
          const key = request.headers[IDEMPOTENCY_KEY_HEADER];
          if (!sender || typeof key !== "string" || !hasIdempotencyKey(operation))
            return rpcOk(await run(input));
          return idempotentRequests.runOnce(sender, { key, op: operation.id, input }, () => run(input));
        };
        const runRequest = async (): Promise<RpcSuccess> => {
          const input = parseInput(operation, request);
          if (!sender || !isStored) return runChange(input);
          // Base64 uses four characters for three bytes.
          const bytes = isUpload ? (request.bodyLength * 3) / 4 : request.bodyLength;
          return runWithinStorageLimits(context, sender, bytes, () => runChange(input));
        };
        const isCacheable = staffAccess && operation.method === "GET";
        const preferredEncoding = chooseEncoding(request.headers["accept-encoding"]);
        const previousListId = String(request.headers[CACHED_LIST_HEADER]);
        const { body, encoding } = await (isCacheable
          ? replyCache.getReply(
              staffAccess,
              request.url,
              { previousListId, encoding: preferredEncoding },
              runRequest,
            )
          : compressReply(await trackChange(runRequest()), preferredEncoding));
        if (encoding) reply.header("content-encoding", encoding);
        return reply.header("content-type", "application/json; charset=utf-8").send(body);
      },
    });
  }
  return http;
}

function getBodyLimit({ requiresAuth, input }: OperationDefinition): number {
  if (!requiresAuth) return MAX_PUBLIC_BODY_BYTES;
  const fileCharacters = maxFileCharacters(input);
  return fileCharacters > 0
    ? Math.min(fileCharacters + MAX_PUBLIC_BODY_BYTES, MAX_UPLOAD_BODY_BYTES)
    : MAX_SIGNED_IN_BODY_BYTES;
}

function parseInput(operation: OperationDefinition, request: FastifyRequest): unknown {
  const rawInput = operation.method === "GET" ? request.query : request.body;
  const result = operation.input.safeParse(rawInput);
  if (result.success) return result.data;
  throw new Refusal("validation_failed", INVALID_PAYLOAD, {
    fieldErrors: fieldErrorsFrom(result.error.issues.slice(0, MAX_ISSUES)),
  });
}

function sendRefusal(request: FastifyRequest, reply: FastifyReply, error: unknown): FastifyReply {
  const { code, message, details } = toRefusal(error);
  if (code === "server_error" && !(error instanceof Refusal)) console.error(request.id, error);
  // With this header, the connection would close while the caller is still sending, and the caller would never get the
  // reply. Without it, the rest of the body is received and ignored.
  reply.removeHeader("connection");
  return reply
    .status(error instanceof NotSignedInError ? 401 : HTTP_STATUS[code])
    .send(rpcErr({ code, message, ...details, requestId: request.id }));
}

function toRefusal(error: unknown): Refusal {
  if (error instanceof Refusal) return error;
  if (/database or disk is full/.test(String(error))) return new Refusal("server_error", DISK_FULL_MESSAGE);
  const status = (error as { statusCode?: number }).statusCode ?? 500;
  if (status === 413) return new Refusal("validation_failed", TOO_LARGE_MESSAGE);
  if (status < 500) return new Refusal("validation_failed", "The server couldn't read the request.");
  return new Refusal("server_error", "An unexpected error occurred.");
}
