import type { RpcError, RpcErrorCode } from "@/contract/rpc";

/** Thrown to refuse a request. The message is shown to the user unchanged. */
export class Refusal extends Error {
  constructor(
    readonly code: RpcErrorCode,
    message: string,
    readonly details: Pick<RpcError, "fieldErrors" | "retryAfterSeconds" | "stored"> = {},
  ) {
    super(message);
  }
}

/** Refuses the value of a field. The user's form shows the message there. */
export function refuseField(field: string, message: string): never {
  throw new Refusal("validation_failed", message, { fieldErrors: { [field]: [message] } });
}
