import { MAX_MAIL_LENGTH } from "@/contract/constants/emailMessages";
import type { EmailMessage } from "@/contract/emailMessages";
import { sanitizeEmailHtml } from "./sanitizeEmailHtml";

export type ComposeMode = "new" | "reply" | "replyAll" | "forward";

/** Leaves a quarter of the maximum length for the user's own text. */
const MAX_QUOTATION_LENGTH = MAX_MAIL_LENGTH * 0.75;

// The quoted HTML comes from `sanitizeEmailHtml`, so all attributes have double quotes.
const EMBEDDED_PICTURES = /<img(?: [a-z]+="[^"]*")*? src="data:[^"]*"(?: [a-z]+="[^"]*")*>/g;

const HTML_ESCAPES: Record<string, string> = {
  "&": "&amp;",
  "<": "&lt;",
  ">": "&gt;",
  '"': "&quot;",
  "'": "&#39;",
};

const escapeHtml = (text: string): string => text.replace(/[&<>"']/g, (character) => HTML_ESCAPES[character]);

/** Extracts the addresses from a list such as "Asha <asha@rao.example>, ravi@iyer.example". */
const extractAddresses = (value = ""): string[] =>
  value
    .split(",")
    .map((part) => (/<([^>]+)>/.exec(part)?.[1] ?? part).trim().toLowerCase())
    .filter((address) => address !== "");

const LINE_ENDS = /<(?:br\/?|hr|\/(?:p|div|tr|li|h\d|dt|dd|pre|blockquote))>/g;
const TAGS = /<\/?[a-z]+\d?(?: [a-z]+="[^"]*")*>/g;
/** A tag, a character code or an emoji that was cut in half. */
const BROKEN_END = /(?:<[^>]*|&[^;\s]*|[\uD800-\uDBFF])$/;
const CUT_NOTE = "<br/><br/>[The rest of this mail was too long to quote.]";

/**
 * Shortens the sanitized HTML of a quoted mail. It first removes embedded images. If the mail is still too long, it
 * removes the formatting, because the editor would hang for many seconds, and cuts the rest.
 */
export function shortenQuotation(html: string): string {
  if (html.length <= MAX_QUOTATION_LENGTH) return html;
  const withoutPictures = html.replace(EMBEDDED_PICTURES, "");
  if (withoutPictures.length <= MAX_QUOTATION_LENGTH) return withoutPictures;
  const text = withoutPictures
    .replace(/\s+/g, " ")
    .replace(LINE_ENDS, "\n")
    .replaceAll("</td>", " ")
    .replace(TAGS, "")
    .replace(/ *\n */g, "\n")
    .replace(/ {2,}/g, " ")
    .replace(/\n{3,}/g, "\n\n")
    .trim()
    .replaceAll("\n", "<br/>");
  if (text.length <= MAX_QUOTATION_LENGTH) return text;
  return text.slice(0, MAX_QUOTATION_LENGTH).replace(BROKEN_END, "") + CUT_NOTE;
}

function createQuotation({
  bodyHtml,
  bodyText = "",
  sentAt = "",
  fromName,
  fromAddress,
}: EmailMessage): string {
  const body = bodyHtml ? sanitizeEmailHtml(bodyHtml) : escapeHtml(bodyText).replaceAll("\n", "<br/>");
  return `<br/><br/><blockquote style="border-left:2px solid #ccc;padding-left:8px;color:#666">
  On ${escapeHtml(sentAt)}, ${escapeHtml(fromName || fromAddress)} wrote:<br/>
  ${shortenQuotation(body)}
</blockquote>`;
}

const addPrefix = (prefix: string, subject: string) =>
  subject.startsWith(prefix) ? subject : `${prefix} ${subject}`;

/** The initial content of a new mail, a reply or a forwarded mail. */
export function prefill(mode: ComposeMode, source: EmailMessage | undefined, selfAddress: string) {
  const empty = { to: "", cc: "", subject: "", bodyHtml: "" };
  if (mode === "new" || !source) return empty;
  const { subject, fromAddress, replyToAddresses, toAddresses, ccAddresses } = source;
  const bodyHtml = createQuotation(source);
  if (mode === "forward") return { ...empty, subject: addPrefix("Fwd:", subject), bodyHtml };

  let to = replyToAddresses ? extractAddresses(replyToAddresses) : [fromAddress];
  // A reply to the user's own mail goes to its recipients.
  if (fromAddress.toLowerCase() === selfAddress.toLowerCase()) to = extractAddresses(toAddresses);
  const others = new Set([...extractAddresses(toAddresses), ...extractAddresses(ccAddresses)]);
  for (const address of [selfAddress, fromAddress, ...to]) others.delete(address.toLowerCase());
  return {
    ...empty,
    to: to.join(", "),
    cc: mode === "replyAll" ? [...others].join(", ") : "",
    subject: addPrefix("Re:", subject),
    bodyHtml,
  };
}
