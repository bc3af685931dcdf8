import { serverOnly, table } from "./table";

/** A change that the app sent with an idempotency key, so that the same request isn't carried out twice. */
export interface AnsweredRequest {
  /** The sender's id, a space, and the idempotency key. */
  id: string;
  /** A digest of the request. It shows whether a repeated key belongs to a different request. */
  digest: string;
  at: string;
  /** Absent while the change is running. It stays absent if the server was stopped before the end. */
  answer?: unknown;
  /** The error message if a mail was sent to only some of its recipients. */
  refusal?: string;
}

export const answeredRequestTables = {
  answeredRequests: table(serverOnly<AnsweredRequest>(), { noun: null, order: "at", resource: null }),
};
