import { randomUUID } from "node:crypto";
import { setImmediate, setTimeout as wait } from "node:timers/promises";
import { Refusal } from "@server/store/refusal";
import fastify, { type FastifyInstance, type FastifyReply, type FastifyRequest } from "fastify";
import { filesRoomIn, MOST_FAULTS } from "@/contract/fields";
import { HELD_HEADER } from "@/contract/heldLists";
import { type OperationDefinition, type OperationId, operationRegistry } from "@/contract/registry";
import { hasKey, KEY_HEADER } from "@/contract/repeats";
import {
  fieldErrorsFrom,
  INVALID_PAYLOAD,
  type RpcError,
  type RpcSuccess,
  rpcErr,
  rpcOk,
} from "@/contract/rpc";
import { timeLimitFor } from "@/contract/timeLimit";
import { admit, NotSignedIn } from "./admission";
import type { Answer, Desk } from "./answers";
import { Callers } from "./callers";
import { countValues } from "./countValues";
import { storeToday } from "./dailyLimits";
import { OnceOnly } from "./onceOnly";
import { encodingFor, pack } from "./pack";
import { Queue } from "./queue";
import { KeptReplies } from "./replies";

const KB = 1024;
/** Anybody may send this much: an address, a code, a firm's name. So much also stands beside a file. */
const SMALL_BODY_BYTES = 64 * KB;
/** An import of 2,000 rows. */
const MEMBERS_BODY_BYTES = 8 * KB * KB;
/** A mail with its attachments. */
const FILES_BODY_BYTES = 40 * KB * KB;
/** Far more than any form or import holds, and read in less than a second. */
const MOST_VALUES = 400_000;
/** What somebody asks for beyond that waits, so that others are answered in between. */
const REQUESTS_OF_ONE = 16;
/** What is under way is held in memory. */
const UPLOADS_OF_ONE = 4;
/** From its first byte, and what waits for its turn isn't read. */
const REQUEST_TIMEOUT_MS = 60 * 60 * 1000;
const LAST_CHANGES_MS = 5000;

/** What the server doesn't keep. */
const PASSES_THROUGH = new Set<OperationId>(["emailMessages.send", "secretarial.reportPdf"]);

const TOO_MUCH = "This is more than the server takes at once.";

const DISK_FULL =
  "Nothing was saved: the disk of Kavlo's server is full. Ask whoever looks after it to make room.";

const STATUS: Record<RpcError["code"], number> = {
  // 401 belongs to access tokens alone: each one makes the client fetch a new token.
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
    /** How long the body is. */
    letters: number;
    /** Who sends it. */
    senderId?: string;
  }
}

/** The API: each operation of the contract on its path, answered by its area. */
export function buildHttp(desk: Desk, answers: Record<OperationId, Answer>): FastifyInstance {
  const http = fastify({
    genReqId: () => randomUUID(),
    forceCloseConnections: true,
    requestTimeout: REQUEST_TIMEOUT_MS,
    frameworkErrors: (error, request, reply) => refuse(request, reply, error),
  });
  const kept = new KeptReplies(desk.clock);
  const once = new OnceOnly(desk);
  const callers = new Callers(desk);
  const requests = new Queue({ ofOne: REQUESTS_OF_ONE });
  const uploads = new Queue({ ofOne: UPLOADS_OF_ONE });
  const turns = new Map<string, Promise<void>>();
  /** One's requests begin one after another, and all others have their turn in between. */
  function turnOf(senderId: string): Promise<void> {
    const turn = turns.get(senderId) ?? Promise.resolve();
    turns.set(
      senderId,
      turn.then(() => setImmediate()),
    );
    return turn;
  }

  /** Changes that are under way. What comes of them is written down before the server ends: mails may have gone out. */
  const changes = new Set<Promise<unknown>>();
  function hold<T>(change: Promise<T>): Promise<T> {
    changes.add(change);
    return change.finally(() => changes.delete(change));
  }
  http.addHook("onClose", async () => {
    if (changes.size > 0) await Promise.race([Promise.allSettled(changes), wait(LAST_CHANGES_MS)]);
  });

  const parseJson = http.getDefaultJsonParser("error", "error");
  http.decorateRequest("letters", 0);
  http.decorateRequest("senderId", undefined);
  http.addContentTypeParser<string>("application/json", { parseAs: "string" }, (request, body, done) => {
    request.letters = body.length;
    if (countValues(body, MOST_VALUES) > MOST_VALUES) done(new Refusal("validation_failed", TOO_MUCH));
    else parseJson(request, body, done);
  });
  http.setNotFoundHandler((request, reply) =>
    refuse(request, reply, new Refusal("not_found", "The server doesn't know this address.")),
  );
  http.setErrorHandler((error, request, reply) => refuse(request, reply, error));

  for (const operation of operationRegistry.values()) {
    const admitted = ({ headers }: FastifyRequest) => admit(desk, callers, answers[operation.id], headers);
    const bodyLimit = bodyLimitOf(operation);
    const isUpload = filesRoomIn(operation.input) > 0;
    const isStored = operation.method !== "GET" && !PASSES_THROUGH.has(operation.id);
    http.route({
      method: operation.method,
      url: operation.path,
      bodyLimit,
      // Before the body is read: what a stranger sends isn't worth the memory.
      onRequest: async (request, reply) => {
        const { repeater } = admitted(request);
        if (!repeater) return;
        request.senderId = repeater.id;
        const { turn, leave } = (isUpload ? uploads : requests).enter(repeater.id);
        reply.raw.once("close", leave);
        await turn;
        if (!isUpload) return;
        // A line that is cut says nothing, and would keep the place.
        const late = setTimeout(() => request.raw.destroy(), timeLimitFor(bodyLimit));
        request.raw.once("close", () => clearTimeout(late));
      },
      handler: async (request, reply) => {
        if (request.senderId) await turnOf(request.senderId);
        // Nobody waits for the answer any more: the server may be closing.
        if (request.raw.socket.destroyed) return reply;
        // Once more: who sends slowly may have been signed out meanwhile, or lost the right.
        const { asker, repeater, run } = admitted(request);
        const change = async (input: unknown): Promise<RpcSuccess> => {
          const key = request.headers[KEY_HEADER];
          if (!repeater || typeof key !== "string" || !hasKey(operation)) return rpcOk(await run(input));
          return once.answer(repeater, { key, op: operation.id, input }, () => run(input));
        };
        const answer = async (): Promise<RpcSuccess> => {
          const input = parse(operation, request);
          if (!repeater || !isStored) return change(input);
          // Three bytes of a file take four letters.
          const bytes = isUpload ? (request.letters * 3) / 4 : request.letters;
          return storeToday(desk, repeater, bytes, () => change(input));
        };
        const isShared = asker && operation.method === "GET";
        const accepted = encodingFor(request.headers["accept-encoding"]);
        const heldList = String(request.headers[HELD_HEADER]);
        const { body, encoding } = await (isShared
          ? kept.replyTo(asker, request.url, { heldList, encoding: accepted }, answer)
          : pack(await hold(answer()), accepted));
        if (encoding) reply.header("content-encoding", encoding);
        return reply.header("content-type", "application/json; charset=utf-8").send(body);
      },
    });
  }
  return http;
}

function bodyLimitOf({ requiresAuth, input }: OperationDefinition): number {
  if (!requiresAuth) return SMALL_BODY_BYTES;
  const files = filesRoomIn(input);
  return files > 0 ? Math.min(files + SMALL_BODY_BYTES, FILES_BODY_BYTES) : MEMBERS_BODY_BYTES;
}

function parse(operation: OperationDefinition, request: FastifyRequest): unknown {
  const given = operation.method === "GET" ? request.query : request.body;
  const result = operation.input.safeParse(given);
  if (result.success) return result.data;
  throw new Refusal("validation_failed", INVALID_PAYLOAD, {
    fieldErrors: fieldErrorsFrom(result.error.issues.slice(0, MOST_FAULTS)),
  });
}

function refuse(request: FastifyRequest, reply: FastifyReply, error: unknown): FastifyReply {
  const { code, message, details } = asRefusal(error);
  if (code === "server_error" && !(error instanceof Refusal)) console.error(request.id, error);
  // Whoever still sends would never read why: the rest of his body is taken, and thrown away.
  reply.removeHeader("connection");
  return reply
    .status(error instanceof NotSignedIn ? 401 : STATUS[code])
    .send(rpcErr({ code, message, ...details, requestId: request.id }));
}

function asRefusal(error: unknown): Refusal {
  if (error instanceof Refusal) return error;
  if (/database or disk is full/.test(String(error))) return new Refusal("server_error", DISK_FULL);
  const status = (error as { statusCode?: number }).statusCode ?? 500;
  if (status === 413) return new Refusal("validation_failed", TOO_MUCH);
  if (status < 500) return new Refusal("validation_failed", "The server couldn't read the request.");
  return new Refusal("server_error", "An unexpected error occurred.");
}
