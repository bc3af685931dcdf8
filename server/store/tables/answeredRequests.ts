import { own, table } from "./table";

/** A change that somebody's client sent under a key of its own, so that the same again isn't done twice. */
export interface AnsweredRequest {
  /** The member's id and the key. */
  id: string;
  /** What was asked for, told apart without keeping it. */
  digest: string;
  at: string;
  /** None while it runs, and for good when the server was stopped in the middle. */
  answer?: unknown;
  /** Why it was done for some only. */
  refusal?: string;
}

export const answeredRequestTables = {
  answeredRequests: table(own<AnsweredRequest>(), { noun: null, order: "at", resource: null }),
};
