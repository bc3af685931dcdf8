/**
 * The envelope that every operation travels in: from the page to the host, and from the host to the API server.
 * The page reads this file at run time, so it stays free of the validator.
 */

export const RPC_ERROR_CODES = [
  "unauthenticated",
  "session_expired",
  "forbidden",
  "validation_failed",
  "not_found",
  "conflict",
  "rate_limited",
  "offline",
  "server_error",
] as const;
export type RpcErrorCode = (typeof RPC_ERROR_CODES)[number];

/** The message of every input that doesn't fit its operation. What is wrong with it stands beside, by field. */
export const INVALID_PAYLOAD = "Invalid payload.";

export interface RpcRequest {
  /** The operation's id, such as "clients.list". */
  op: string;
  payload?: unknown;
}

export interface RpcError {
  code: RpcErrorCode;
  /** A sentence for the user. */
  message: string;
  /** The messages by the failing field's path ("rows.3.email"), or by "(root)" for the whole input. */
  fieldErrors?: Record<string, string[]>;
  retryAfterSeconds?: number;
  /** What a record holds by now, where an update was made of something else. */
  stored?: Record<string, unknown>;
  requestId: string;
}

export interface RpcSuccess<Data = unknown> {
  ok: true;
  data: Data;
  /** An earlier try had done it, whose answer got lost, so nothing was done now. */
  wasDone?: true;
  /** Of a long list: what the server calls it, and whether it is told by the older one that the reader holds. */
  told?: { list: string; isSinceHeld?: true };
}
export interface RpcFailure {
  ok: false;
  error: RpcError;
}
export type RpcResult<Data = unknown> = RpcSuccess<Data> | RpcFailure;

export const rpcOk = <Data>(data: Data): RpcSuccess<Data> => ({ ok: true, data });
export const rpcErr = (error: RpcError): RpcFailure => ({ ok: false, error });

/** The messages of a failed check, by the path of the field that each concerns. */
export function fieldErrorsFrom(
  issues: readonly { path: readonly PropertyKey[]; message: string }[],
): Record<string, string[]> {
  const fieldErrors: Record<string, string[]> = {};
  for (const { path, message } of issues) {
    const field = path.map(String).join(".") || "(root)";
    fieldErrors[field] = [...(fieldErrors[field] ?? []), message];
  }
  return fieldErrors;
}
