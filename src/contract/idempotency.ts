// If the answer to a change is lost, the user may try again. The app then sends the same idempotency key, and the
// server doesn't make the change a second time.

export const IDEMPOTENCY_KEY_HEADER = "idempotency-key";

export const ALREADY_DONE_MESSAGE =
  "Your first attempt was successful, with the text that you had entered then. Check the result first. To do this a second time with the new text, click again.";

/** These operations create or send something that the user has typed. */
const OPERATIONS_CREATING_FROM_TYPED_TEXT = /\.(addStaff|create|log|record|send)(?![a-z])/;
/** Saving a recurring invoice template also creates an invoice if one is due. */
const OPERATIONS_CREATING_FROM_OTHER_DATA =
  /\.(convert|generate|import|submit|upload)(?![a-z])|^recurringInvoiceTemplates\.update$/;

/** For these operations, a second attempt with corrected text still counts as a repetition of the first. */
export const createsFromTypedText = (operationId: string): boolean =>
  OPERATIONS_CREATING_FROM_TYPED_TEXT.test(operationId);

/**
 * Whether a change whose answer was lost can't simply be sent again. The server could create something twice, or refuse
 * the `version`, which the first attempt has already raised.
 */
export const isUnsafeToRepeat = (operationId: string, input: unknown): boolean =>
  OPERATIONS_CREATING_FROM_TYPED_TEXT.test(operationId) ||
  OPERATIONS_CREATING_FROM_OTHER_DATA.test(operationId) ||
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
