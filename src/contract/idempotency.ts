// If the answer to a change is lost, the user may try again. The app then sends the same idempotency key, and the
// server doesn't make the change a second time.

export const IDEMPOTENCY_KEY_HEADER = "idempotency-key";

export const ALREADY_DONE_MESSAGE =
  "Your first try did get through, though its answer was lost: it was done as you had written it then. Look at that one first. If you want another one as well, press again.";

const OPERATIONS_WITH_TYPED_TEXT = /\.(addStaff|create|log|record|send)(?![a-z])/;
/** Saving a recurring invoice template also creates an invoice if one is due. */
const OTHER_CREATING_OPERATIONS =
  /\.(convert|generate|import|submit|upload)(?![a-z])|^recurringInvoiceTemplates\.update$/;

/**
 * Whether an operation creates or sends something that the user has typed. A second attempt with corrected text still
 * counts as a repetition of the first.
 */
export const hasTypedText = (operationId: string): boolean => OPERATIONS_WITH_TYPED_TEXT.test(operationId);

/**
 * Whether a change must not simply be repeated if its answer was lost. Something could be created or sent twice, or the
 * server could refuse the `version`, which the first attempt has already raised.
 */
export const isUnsafeToRepeat = (operationId: string, input: unknown): boolean =>
  OPERATIONS_WITH_TYPED_TEXT.test(operationId) ||
  OTHER_CREATING_OPERATIONS.test(operationId) ||
  (typeof input === "object" && input !== null && "version" in input);

/**
 * Operations without an idempotency key. The server would store revealed passwords and PDFs together with the key.
 * Notes are saved as a whole after every pause in typing, each attempt to enter a code must count, and synced changes
 * have ids of their own.
 */
const WITHOUT_IDEMPOTENCY_KEY = /^(sync|vault)\.|^notes\.save$|\.(reveal|reportPdf)/;

/** Whether the server carries out the operation only once per idempotency key. */
export const hasIdempotencyKey = ({ id, method }: { id: string; method: string }): boolean =>
  method !== "GET" && !WITHOUT_IDEMPOTENCY_KEY.test(id);
