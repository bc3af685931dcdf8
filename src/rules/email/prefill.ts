import { LONGEST_MAIL } from "@/contract/choices/emailMessages";
import type { EmailMessage } from "@/contract/emailMessages";
import { sanitizeEmailHtml } from "./sanitizeEmailHtml";

export type ComposeMode = "new" | "reply" | "replyAll" | "forward";

/** The answer needs its share. */
const LONGEST_QUOTATION = LONGEST_MAIL * 0.75;

/** As they are written by the browser, which quotes every value. */
const EMBEDDED_PICTURES = /<img(?: [a-z]+="[^"]*")*? src="data:[^"]*"(?: [a-z]+="[^"]*")*>/g;

const ESCAPED: Record<string, string> = {
  "&": "&amp;",
  "<": "&lt;",
  ">": "&gt;",
  '"': "&quot;",
  "'": "&#39;",
};

const escapeHtml = (text: string): string => text.replace(/[&<>"']/g, (character) => ESCAPED[character]);

/** The bare addresses of a list in which some stand behind a name. */
const extractAddresses = (value = ""): string[] =>
  value
    .split(",")
    .map((part) => (/<([^>]+)>/.exec(part)?.[1] ?? part).trim().toLowerCase())
    .filter((address) => address !== "");

function quotationOf({ bodyHtml, bodyText = "", sentAt = "", fromName, fromAddress }: EmailMessage): string {
  const body = bodyHtml ? sanitizeEmailHtml(bodyHtml) : escapeHtml(bodyText).replaceAll("\n", "<br/>");
  return `<br/><br/><blockquote style="border-left:2px solid #ccc;padding-left:8px;color:#666">
  On ${escapeHtml(sentAt)}, ${escapeHtml(fromName || fromAddress)} wrote:<br/>
  ${body.length > LONGEST_QUOTATION ? body.replace(EMBEDDED_PICTURES, "") : body}
</blockquote>`;
}

const withPrefix = (prefix: string, subject: string) =>
  subject.startsWith(prefix) ? subject : `${prefix} ${subject}`;

/** What stands in a mail before its writer has typed anything. */
export function prefill(mode: ComposeMode, source: EmailMessage | undefined, selfAddress: string) {
  const empty = { to: "", cc: "", subject: "", bodyHtml: "" };
  if (mode === "new" || !source) return empty;
  const { subject, fromAddress, toAddresses, ccAddresses } = source;
  const bodyHtml = quotationOf(source);
  if (mode === "forward") return { ...empty, subject: withPrefix("Fwd:", subject), bodyHtml };

  const others = new Set([...extractAddresses(toAddresses), ...extractAddresses(ccAddresses)]);
  others.delete(selfAddress.toLowerCase());
  others.delete(fromAddress.toLowerCase());
  return {
    ...empty,
    to: fromAddress,
    cc: mode === "replyAll" ? [...others].join(", ") : "",
    subject: withPrefix("Re:", subject),
    bodyHtml,
  };
}
