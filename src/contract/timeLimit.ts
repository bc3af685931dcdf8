const SECOND_MS = 1000;
/** So long a line may be silent. */
export const REQUEST_TIMEOUT_MS = 15 * SECOND_MS;
/** So much comes through in time on any line. What goes beyond it takes longer, at 1 Mbit/s in the worst case. */
const IN_TIME_BYTES = 1_000_000;
const BYTES_A_SECOND = 100_000;

/** How long client and server give each other for a request or an answer of so many bytes. */
export const timeLimitFor = (bytes: number): number =>
  REQUEST_TIMEOUT_MS + Math.max(0, Math.ceil((bytes - IN_TIME_BYTES) / BYTES_A_SECOND)) * SECOND_MS;

/** So long the server draws one document. */
export const DRAWING_MS = 60 * SECOND_MS;

/** So long the largest attachment takes that providers let through, at 1.5 Mbit/s. */
const FETCHING_MS = 180 * SECOND_MS;

/** How much longer the server may work on an answer. */
const WORKING_TIMES: Record<string, number | undefined> = {
  // It may have to wait behind another firm's.
  "secretarial.reportPdf": 2 * DRAWING_MS,
  // When the mail server falls silent, the server says so at once.
  "emailMessages.attachment": FETCHING_MS,
};
export const workingTimeFor = (op: string): number => WORKING_TIMES[op] ?? 0;
