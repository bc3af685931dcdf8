import type { RpcErrorCode } from "@/contract/rpc";

/** A failed operation of the server. Its message is a sentence for the user. */
export class ApiError extends Error {
  override readonly name = "ApiError";

  constructor(
    readonly code: RpcErrorCode,
    message: string,
    readonly fieldErrors?: Record<string, string[]>,
    readonly retryAfterSeconds?: number,
    readonly stored: Readonly<Record<string, unknown>> = {},
  ) {
    super(message);
  }
}

/** One record of a list that was read anew. Somebody may have deleted it meanwhile. */
export function recordIn<Item extends { id: string }>(items: readonly Item[], id: string): Item {
  const record = items.find((item) => item.id === id);
  if (!record) throw new ApiError("not_found", "This doesn't exist any more.");
  return record;
}

/** What the server says to whoever lacks a right: which one it takes. */
export const missingRight = (error: unknown): string | undefined =>
  error instanceof ApiError && error.code === "forbidden" ? error.message : undefined;

/** Whoever was refused knows that nothing was done. */
export const mayBeMade = (error: unknown): boolean =>
  error instanceof ApiError && (error.code === "offline" || error.code === "server_error");
