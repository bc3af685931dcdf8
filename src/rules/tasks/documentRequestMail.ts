/** "05/04/2026", or "—" where there is no date. A date without a time is that day in every time zone. */
export function formatRequestDate(date: string): string {
  const at = new Date(date);
  if (Number.isNaN(at.getTime())) return "—";
  return at.toLocaleDateString("en-GB", { timeZone: date.includes("T") ? undefined : "UTC" });
}

interface DocumentRequestMail {
  clientName: string;
  taskName: string;
  dueDate?: string;
  /** The names of what hasn't come yet. */
  pending: readonly string[];
  /** Who signs it. */
  staffName: string;
  /** Whether all who read it can hand in documents by themselves: the server then adds a button for it. */
  hasPortal: boolean;
}

/** What of the mail may change while somebody writes it: the list, and how its documents are handed in. */
export const generatedParts = ({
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

/** A mail as somebody has changed it, with the parts as they are by now. One that he has changed himself stays. */
export const replaceGeneratedParts = (
  body: string,
  before: readonly string[],
  now: readonly string[],
): string =>
  before.reduce((text, part, index) => text.replace(`\n${part}\n\n`, () => `\n${now[index]}\n\n`), body);

/** Asks a client for what a task still needs. */
export function buildDocumentRequestMessage({
  clientName,
  taskName,
  dueDate,
  pending,
  staffName,
  hasPortal,
}: DocumentRequestMail): string {
  const [list, handingIn] = generatedParts({ pending, hasPortal });
  return `Hi ${clientName},
To complete ${taskName}${dueDate ? ` by ${formatRequestDate(dueDate)}` : ""}, we need the following today:
${list}

${handingIn}

Delays may impact timelines and could attract regulatory late fees (where applicable).

Thanks for the quick action.

Regards,
${staffName}`;
}
