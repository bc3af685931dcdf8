import type { RpcErrorCode } from "@/contract/rpc";

/** A failed API operation. The message is a sentence for the user. */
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

/** Finds a record in a list that has just been loaded. Another user may have deleted it. */
export function findRecordOrThrow<Item extends { id: string }>(items: readonly Item[], id: string): Item {
  const record = items.find((item) => item.id === id);
  if (!record) throw new ApiError("not_found", "This doesn't exist any more.");
  return record;
}

/** The server's message that names the missing right. Undefined for other errors. */
export const missingRightMessage = (error: unknown): string | undefined =>
  error instanceof ApiError && error.code === "forbidden" ? error.message : undefined;

/** Whether a failed change may still have been made, because only its answer was lost. */
export const mayHaveSucceeded = (error: unknown): boolean =>
  error instanceof ApiError && (error.code === "offline" || error.code === "server_error");
