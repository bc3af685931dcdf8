import { randomUUID } from "node:crypto";
import fastify, { type FastifyInstance, type FastifyReply, type FastifyRequest } from "fastify";
import { type OperationDefinition, operationRegistry } from "@/contract/registry";
import { fieldErrorsFrom, INVALID_PAYLOAD, type RpcError, rpcErr, rpcOk } from "@/contract/rpc";
import type { Answer, Desk } from "./answers";
import { type Caller, callerOf } from "./callers";
import { reachOf } from "./reach";
import { Refusal } from "./refusal";
import { KeptReplies, pack, type Reply } from "./replies";
import { type Right, scopeOf, staffWithin } from "./rights";

/** A mail with its attachments is the largest thing that a client sends. */
const LARGEST_BODY_BYTES = 40 * 1024 * 1024;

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

/** The API: each operation of the contract on its path, answered by its area. */
export function buildHttp(desk: Desk, answers: Record<string, Answer | undefined>): FastifyInstance {
  const http = fastify({
    bodyLimit: LARGEST_BODY_BYTES,
    genReqId: () => randomUUID(),
    forceCloseConnections: true,
  });
  const kept = new KeptReplies(desk.store);

  http.setNotFoundHandler((request, reply) =>
    refuse(request, reply, new Refusal("not_found", "The server doesn't know this address.")),
  );
  http.setErrorHandler((error, request, reply) => refuse(request, reply, error));

  for (const operation of operationRegistry.values()) {
    http.route({
      method: operation.method,
      url: operation.path,
      handler: async (request, reply) => {
        const answer = answers[operation.id];
        if (!answer) throw new Refusal("server_error", "This part of Kavlo isn't built yet.");
        await respond(desk, kept, operation, answer, request, reply);
      },
    });
  }
  return http;
}

async function respond(
  desk: Desk,
  kept: KeptReplies,
  operation: OperationDefinition,
  answer: Answer,
  request: FastifyRequest,
  reply: FastifyReply,
): Promise<void> {
  const succeed = async (output: unknown) => send(reply, await pack(rpcOk(await output)));
  if (answer.right === "nobody") return succeed(answer.run(desk, parse(operation, request)));
  const caller = callerOf(desk, request.headers.authorization);
  if (!caller) {
    reply.status(401).send(failure(request, new Refusal("unauthenticated", "Please sign in.")));
    return;
  }
  if (answer.right === "signedIn") {
    return succeed(answer.run({ ...desk, ...caller }, parse(operation, request)));
  }
  if (answer.right === "platform") {
    if (!("administrator" in caller))
      throw new Refusal("forbidden", "Only a platform administrator may do this.");
    return succeed(answer.run({ ...desk, ...caller }, parse(operation, request)));
  }

  const member = admit(caller, answer.right);
  const firm = member.firm.within(reachOf(member, answer.right));
  const key = `${member.caller.id} ${firm.sightOf("clients")} ${request.url}`;
  const day = desk.clock.today();
  const isKept = operation.method === "GET" && !answer.isLive;
  const known = isKept && kept.find(key, member.firm.id, day);
  if (known) return send(reply, known);
  const input = parse(operation, request);
  const within = () =>
    answer.right === "member"
      ? "all"
      : staffWithin(member.firm, scopeOf(member.rights, answer.right as Right) ?? "own", member.caller.id);
  const output = await answer.run({ ...desk, ...member, firm, within }, input);
  const packed = await pack(rpcOk(output));
  if (isKept && !firm.reading.isPassing) kept.keep(key, packed, day, firm.reading.tables);
  send(reply, packed);
}

/** Lets a member of an active firm in who has the right that the operation asks for. */
function admit(caller: Caller, right: Right | "member") {
  if ("administrator" in caller)
    throw new Refusal("forbidden", "A platform administrator belongs to no firm.");
  if (caller.firmRecord.status !== "active")
    throw new Refusal("forbidden", "Your firm isn't active on Kavlo.");
  if (right !== "member" && !scopeOf(caller.rights, right)) {
    throw new Refusal("forbidden", "You don't have permission to do this.");
  }
  return caller;
}

function parse(operation: OperationDefinition, request: FastifyRequest): unknown {
  const given = operation.method === "GET" ? request.query : request.body;
  const result = operation.input.safeParse(given);
  if (result.success) return result.data;
  throw new Refusal("validation_failed", INVALID_PAYLOAD, {
    fieldErrors: fieldErrorsFrom(result.error.issues),
  });
}

function refuse(request: FastifyRequest, reply: FastifyReply, error: unknown): FastifyReply {
  const refusal = asRefusal(error);
  if (refusal.code === "server_error" && !(error instanceof Refusal)) console.error(request.id, error);
  return reply.status(STATUS[refusal.code]).send(failure(request, refusal));
}

function asRefusal(error: unknown): Refusal {
  if (error instanceof Refusal) return error;
  const status = (error as { statusCode?: number }).statusCode ?? 500;
  if (status === 413) return new Refusal("validation_failed", "This is more than the server takes at once.");
  if (status < 500) return new Refusal("validation_failed", "The server couldn't read the request.");
  return new Refusal("server_error", "An unexpected error occurred.");
}

const failure = (request: FastifyRequest, { code, message, details }: Refusal) =>
  rpcErr({ code, message, ...details, requestId: request.id });

function send(reply: FastifyReply, { body, isCompressed }: Reply): void {
  if (isCompressed) reply.header("content-encoding", "gzip");
  reply.header("content-type", "application/json; charset=utf-8").send(body);
}
