// An answer may get lost though the change was made. Whoever then presses again sends the same key, and the server
// doesn't do it a second time.

/** The header that brings the key. */
export const KEY_HEADER = "idempotency-key";

export const DONE_BEFORE =
  "Your first try did get through, though its answer was lost: it was done as you had written it then. Look at that one first. If you want another one as well, press again.";

const TYPED = /\.(addStaff|create|log|record|send)(?![a-z])/;
/** A recurring invoice that is due is issued when its template is saved. */
const DERIVED = /\.(convert|generate|import|submit|upload)(?![a-z])|^recurringInvoiceTemplates\.update$/;

/** Whether an operation makes or sends what somebody has typed: with other words it may still be the same one. */
export const makesWhatIsTyped = (op: string): boolean => TYPED.test(op);

/**
 * Whether a change that got no answer stays known until it is pressed again: it does when it makes or sends something,
 * since there would be two of it, or when it says which version it was made on, since it would be taken for somebody
 * else's. Whoever switches on, off and on again means the second one too.
 */
export const isRemembered = (op: string, input: unknown): boolean =>
  TYPED.test(op) || DERIVED.test(op) || (typeof input === "object" && input !== null && "version" in input);

/**
 * What only shows something has no key, since answers are kept with it. Nor have notes, which are saved whole at each pause,
 * or a code that is tried: that counts each time.
 */
const WITHOUT_KEY = /^(sync|vault)\.|^notes\.save$|\.(reveal|reportPdf)/;

/** Whether the server does an operation once under its key: each change does. */
export const hasKey = ({ id, method }: { id: string; method: string }): boolean =>
  method !== "GET" && !WITHOUT_KEY.test(id);
