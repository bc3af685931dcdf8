import { MAX_MAIL_LENGTH } from "@/contract/constants/emailMessages";
import type { EmailMessage } from "@/contract/emailMessages";
import { sanitizeEmailHtml } from "./sanitizeEmailHtml";

export type ComposeMode = "new" | "reply" | "replyAll" | "forward";

/** The answer needs its share. */
const LONGEST_QUOTATION = MAX_MAIL_LENGTH * 0.75;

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

const LINE_ENDS = /<(?:br\/?|hr|\/(?:p|div|tr|li|h\d|dt|dd|pre|blockquote))>/g;
const TAGS = /<\/?[a-z]+\d?(?: [a-z]+="[^"]*")*>/g;
/** What a cut may leave behind of a line's end, a sign or an emoji. */
const REMNANT = /(?:<[^>]*|&[^;\s]*|[\uD800-\uDBFF])$/;
const CUT = "<br/><br/>[The rest is left out: it was too long to quote.]";

/**
 * What fits beside the answer of a text that is clean. First its own pictures go. What is still too long is quoted without
 * its layout, over which the editor would hang for many seconds, and only as far as it fits.
 */
export function shortenQuotation(html: string): string {
  if (html.length <= LONGEST_QUOTATION) return html;
  const withoutPictures = html.replace(EMBEDDED_PICTURES, "");
  if (withoutPictures.length <= LONGEST_QUOTATION) return withoutPictures;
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
  if (text.length <= LONGEST_QUOTATION) return text;
  return text.slice(0, LONGEST_QUOTATION).replace(REMNANT, "") + CUT;
}

function quotationOf({ bodyHtml, bodyText = "", sentAt = "", fromName, fromAddress }: EmailMessage): string {
  const body = bodyHtml ? sanitizeEmailHtml(bodyHtml) : escapeHtml(bodyText).replaceAll("\n", "<br/>");
  return `<br/><br/><blockquote style="border-left:2px solid #ccc;padding-left:8px;color:#666">
  On ${escapeHtml(sentAt)}, ${escapeHtml(fromName || fromAddress)} wrote:<br/>
  ${shortenQuotation(body)}
</blockquote>`;
}

const withPrefix = (prefix: string, subject: string) =>
  subject.startsWith(prefix) ? subject : `${prefix} ${subject}`;

/** What stands in a mail before its writer has typed anything. */
export function prefill(mode: ComposeMode, source: EmailMessage | undefined, selfAddress: string) {
  const empty = { to: "", cc: "", subject: "", bodyHtml: "" };
  if (mode === "new" || !source) return empty;
  const { subject, fromAddress, replyToAddresses, toAddresses, ccAddresses } = source;
  const bodyHtml = quotationOf(source);
  if (mode === "forward") return { ...empty, subject: withPrefix("Fwd:", subject), bodyHtml };

  // Who wants his answers elsewhere may not read this mailbox.
  let to = replyToAddresses ? extractAddresses(replyToAddresses) : [fromAddress];
  // Whoever answers his own mail has more to say to those he wrote to.
  if (fromAddress.toLowerCase() === selfAddress.toLowerCase()) to = extractAddresses(toAddresses);
  const others = new Set([...extractAddresses(toAddresses), ...extractAddresses(ccAddresses)]);
  for (const address of [selfAddress, fromAddress, ...to]) others.delete(address.toLowerCase());
  return {
    ...empty,
    to: to.join(", "),
    cc: mode === "replyAll" ? [...others].join(", ") : "",
    subject: withPrefix("Re:", subject),
    bodyHtml,
  };
}
