/** "05/04/2026", or "—" without a valid date. A date without a time is the same day in every time zone. */
export function formatRequestDate(date: string): string {
  const time = new Date(date);
  if (Number.isNaN(time.getTime())) return "—";
  return time.toLocaleDateString("en-GB", { timeZone: date.includes("T") ? undefined : "UTC" });
}

interface DocumentRequestMail {
  clientName: string;
  taskName: string;
  dueDate?: string;
  /** The names of the missing documents. */
  pending: readonly string[];
  staffName: string;
  /** Whether all recipients can use the client portal. The server then adds a button that opens it. */
  hasPortal: boolean;
}

/**
 * Returns the parts of the mail that can become outdated while the user edits it: the list of documents, and how to submit
 * them.
 */
export const createGeneratedMailParts = ({
  pending,
  hasPortal,
}: Pick<DocumentRequestMail, "pending" | "hasPortal">) => [
  (pending.length > 0 ? pending : ["(no pending documents)"])
    .map((name, index) => `${index + 1}. ${name}`)
    .join("\n"),
  hasPortal
    ? "Click the button below to submit these documents directly."
    : "Please reply to this mail with the documents.",
];

/** Updates the generated parts of an edited mail. Parts that the user has changed stay as they are. */
export const replaceGeneratedParts = (
  body: string,
  oldParts: readonly string[],
  newParts: readonly string[],
): string =>
  oldParts.reduce(
    (text, part, index) => text.replace(`\n${part}\n\n`, () => `\n${newParts[index]}\n\n`),
    body,
  );

/** Writes the mail that asks a client for missing documents. */
export function buildDocumentRequestMessage({
  clientName,
  taskName,
  dueDate,
  pending,
  staffName,
  hasPortal,
}: DocumentRequestMail): string {
  const [list, submissionHint] = createGeneratedMailParts({ pending, hasPortal });
  return `Hi ${clientName},
To complete ${taskName}${dueDate ? ` by ${formatRequestDate(dueDate)}` : ""}, we need the following today:
${list}

${submissionHint}

Delays may impact timelines and could attract regulatory late fees (where applicable).

Thanks for the quick action.

Regards,
${staffName}`;
}
