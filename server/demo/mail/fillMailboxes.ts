import { clientBusinesses } from "@server/demo/businesses";
import { emailDomain } from "@server/demo/clients";
import { OWNER_MAILBOXES } from "@server/demo/emailAccounts";
import { createPdf } from "@server/demo/plainPdf";
import { OWNER } from "@server/demo/staff";
import type { MailFields } from "@server/mail/encodeMail";
import type { Clock } from "@server/store/clock";
import type { UploadedFile } from "@server/store/files";
import type { MailServerState } from "./mailServerState";
import { CLIENT_MAILS, DELETED_MAILS, NEWEST_MAILS, SPAM_MAILS } from "./sampleMails";

const INBOX_MAILS = 60;
const UNREAD_MAILS = 4;
const HOUR_MS = 60 * 60 * 1000;
const DAY_MS = 24 * HOUR_MS;
const FONT = Buffer.from("<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica >>");
const monthFormat = new Intl.DateTimeFormat("en-IN", { month: "long", timeZone: "Asia/Kolkata" });

/** Creates a page that only shows its own file name. */
function createScan(name: string): UploadedFile {
  const page = createPdf(`BT /F1 16 Tf 60 760 Td (${name}) Tj ET`, "/Font << /F1 5 0 R >>", FONT);
  return { fileName: name, mimeType: "application/pdf", base64Data: page.toString("base64") };
}

/** Creates the mailboxes of the demo firm's owner. The first one contains mails of the last month. */
export async function fillMailboxes(state: MailServerState, clock: Clock): Promise<void> {
  const [mailbox] = OWNER_MAILBOXES.map(({ address, password }) => state.createMailbox(address, password));
  const owner = { name: OWNER.name, address: OWNER.email };
  const today = Date.parse(`${clock.today()}T00:00:00+05:30`);
  /** The hour is the time in India, such as 10.5 for half past ten. */
  const timestampDaysAgo = (days: number, hour: number) =>
    new Date(today - days * DAY_MS + hour * HOUR_MS).toISOString();
  const addMail = (
    {
      file,
      ...letter
    }: Pick<MailFields, "from" | "subject" | "date"> & Partial<MailFields> & { file?: string },
    labels: string[],
    flags: string[] = [],
  ) =>
    mailbox.addMail(
      { to: [OWNER.email], ...letter, attachments: file ? [createScan(file)] : [] },
      { labels, flags },
    );

  for (const [index, text] of DELETED_MAILS.entries()) {
    const from = { name: "Nisha Kulkarni", address: "nisha@iyerqureshi.example" };
    await addMail({ ...text, from, date: timestampDaysAgo(5, 10 + index) }, ["\\Trash"], ["\\Seen"]);
  }
  for (const [index, text] of SPAM_MAILS.entries()) {
    const from = { name: "Good Fortune", address: "luck@fortune.example" };
    await addMail({ ...text, from, date: timestampDaysAgo(3, index) }, ["\\Junk"]);
  }
  // The newest mail has position 1.
  for (let position = INBOX_MAILS; position > NEWEST_MAILS.length; position--) {
    const days = Math.ceil((position - NEWEST_MAILS.length) / 2);
    const hour = position % 2 === 0 ? 10.4 : 15.7;
    const business = clientBusinesses[(position * 7) % clientBusinesses.length];
    const [{ name }] = business.people;
    const address = `${name.split(" ")[0].toLowerCase()}@${emailDomain(business)}`;
    const month = monthFormat.format(today - (days + 30) * DAY_MS);
    const text = CLIENT_MAILS[position % CLIENT_MAILS.length]({ name, business: business.name, month });
    const inReplyTo = await addMail(
      { ...text, from: { name, address }, date: timestampDaysAgo(days, hour) },
      ["\\Inbox", ...(position % 13 === 0 ? ["\\Important"] : [])],
      [...(position > UNREAD_MAILS ? ["\\Seen"] : []), ...(position % 17 === 0 ? ["\\Flagged"] : [])],
    );
    if (position % 6 > 0) continue;
    const reply = {
      from: owner,
      to: [address],
      subject: `Re: ${text.subject}`,
      text: `Dear ${name},\n\nthank you, we are looking into it. You hear from us tomorrow.\n\nRegards\n${OWNER.name}`,
      inReplyTo,
      date: timestampDaysAgo(days, hour + 1.5),
    };
    await addMail(reply, ["\\Sent"], ["\\Seen"]);
  }
  const draft = { from: owner, to: [], subject: "Fees for the new year", text: "Dear clients," };
  await addMail({ ...draft, date: timestampDaysAgo(1, 18) }, ["\\Drafts"], ["\\Seen", "\\Draft"]);
  for (const letter of NEWEST_MAILS) await addMail({ ...letter, date: clock.now() }, ["\\Inbox"]);
}
