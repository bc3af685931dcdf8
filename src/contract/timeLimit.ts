const SECOND_MS = 1000;
/** How long a connection may transfer no data before it counts as interrupted. */
export const REQUEST_TIMEOUT_MS = 15 * SECOND_MS;
/**
 * Every connection should transfer this much within `REQUEST_TIMEOUT_MS`. Larger bodies get more time, calculated for 1
 * Mbit/s.
 */
const BYTES_WITHIN_TIMEOUT = 1_000_000;
const BYTES_PER_SECOND = 100_000;

/** The time limit for transferring a request or an answer of this size. */
export const transferTimeLimitMs = (bytes: number): number =>
  REQUEST_TIMEOUT_MS + Math.max(0, Math.ceil((bytes - BYTES_WITHIN_TIMEOUT) / BYTES_PER_SECOND)) * SECOND_MS;

export const PDF_TIME_LIMIT_MS = 60 * SECOND_MS;

/** Enough for the largest attachment that mail providers allow, at 1.5 Mbit/s. */
const ATTACHMENT_TIME_LIMIT_MS = 180 * SECOND_MS;

/** How long the server may work on an answer, in addition to the time for the transfer. */
const MAX_WORKING_TIMES_MS: Record<string, number | undefined> = {
  // Another firm's PDF may have to be finished first.
  "secretarial.reportPdf": 2 * PDF_TIME_LIMIT_MS,
  // If the mail server stops responding, the API server reports it earlier.
  "emailMessages.attachment": ATTACHMENT_TIME_LIMIT_MS,
};
export const maxWorkingTimeMs = (operationId: string): number => MAX_WORKING_TIMES_MS[operationId] ?? 0;
