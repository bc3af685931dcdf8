/**
 * The messages with which the renderer calls operations in the main process, and the main process calls the API server.
 * The renderer loads this file, so it must not import zod.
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

/** The message for every invalid input. `fieldErrors` has the details. */
export const INVALID_PAYLOAD = "Invalid payload.";

export interface RpcRequest {
  /** The operation's id, such as "clients.list". */
  op: string;
  payload?: unknown;
}

export interface RpcError {
  code: RpcErrorCode;
  /** A sentence that is shown to the user. */
  message: string;
  /** Messages by the path of their field, such as "rows.3.email". Messages about the whole input are under "(root)". */
  fieldErrors?: Record<string, string[]>;
  retryAfterSeconds?: number;
  /** After an edit conflict: the current values of the fields that another user has changed. */
  stored?: Record<string, unknown>;
  requestId: string;
}

export interface RpcSuccess<Data = unknown> {
  ok: true;
  data: Data;
  /** The change was already made by an earlier request, whose answer was lost. */
  wasDone?: true;
  /**
   * `list` is the server's id for this version of a long list. With `isSinceHeld`, `data` has only the changes since
   * the version that the app has cached.
   */
  told?: { list: string; isSinceHeld?: true };
}
export interface RpcFailure {
  ok: false;
  error: RpcError;
}
export type RpcResult<Data = unknown> = RpcSuccess<Data> | RpcFailure;

export const rpcOk = <Data>(data: Data): RpcSuccess<Data> => ({ ok: true, data });
export const rpcErr = (error: RpcError): RpcFailure => ({ ok: false, error });

/** Groups validation messages by the path of their field. */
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
