import type { RpcError, RpcErrorCode } from "@/contract/rpc";

/** An answer that says no. Its sentence is shown to the user as it is. */
export class Refusal extends Error {
  constructor(
    readonly code: RpcErrorCode,
    message: string,
    readonly details: Pick<RpcError, "fieldErrors" | "retryAfterSeconds" | "stored"> = {},
  ) {
    super(message);
  }
}

/** Refuses what a field holds, and brings the user there. */
export function refuseField(field: string, message: string): never {
  throw new Refusal("validation_failed", message, { fieldErrors: { [field]: [message] } });
}
