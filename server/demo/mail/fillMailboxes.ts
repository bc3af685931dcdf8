import { clientBusinesses } from "@server/demo/businesses";
import { domainOf } from "@server/demo/clients";
import { MAILBOXES } from "@server/demo/emailAccounts";
import { pdfOf } from "@server/demo/plainPdf";
import { OWNER } from "@server/demo/staff";
import type { Letter } from "@server/mail/letter";
import type { Clock } from "@server/store/clock";
import type { UploadedFile } from "@server/store/files";
import { FROM_CLIENTS, NEWEST, THROWN_AWAY, UNWANTED } from "./letters";
import type { PostOffice } from "./postOffice";

const INBOX = 60;
const UNREAD = 4;
const HOUR_MS = 60 * 60 * 1000;
const DAY_MS = 24 * HOUR_MS;
const FONT = Buffer.from("<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica >>");
const months = new Intl.DateTimeFormat("en-IN", { month: "long", timeZone: "Asia/Kolkata" });

function scanOf(name: string): UploadedFile {
  const page = pdfOf(`BT /F1 16 Tf 60 760 Td (${name}) Tj ET`, "/Font << /F1 5 0 R >>", FONT);
  return { fileName: name, mimeType: "application/pdf", base64Data: page.toString("base64") };
}

/** Opens the mailboxes of the demo firm's owner, the first of them full of what his clients write these weeks. */
export async function fillMailboxes(office: PostOffice, clock: Clock): Promise<void> {
  const [box] = MAILBOXES.map(({ address, password }) => office.open(address, password));
  const owner = { name: OWNER.name, address: OWNER.email };
  const today = Date.parse(`${clock.today()}T00:00:00+05:30`);
  /** An instant so many days ago, at that hour in India. */
  const at = (days: number, hour: number) => new Date(today - days * DAY_MS + hour * HOUR_MS).toISOString();
  const put = (
    { file, ...letter }: Pick<Letter, "from" | "subject" | "date"> & Partial<Letter> & { file?: string },
    labels: string[],
    flags: string[] = [],
  ) =>
    box.write({ to: [OWNER.email], ...letter, attachments: file ? [scanOf(file)] : [] }, { labels, flags });

  for (const [index, text] of THROWN_AWAY.entries()) {
    const from = { name: "Nisha Kulkarni", address: "nisha@iyerqureshi.example" };
    await put({ ...text, from, date: at(5, 10 + index) }, ["\\Trash"], ["\\Seen"]);
  }
  for (const [index, text] of UNWANTED.entries()) {
    const from = { name: "Good Fortune", address: "luck@fortune.example" };
    await put({ ...text, from, date: at(3, index) }, ["\\Junk"]);
  }
  for (let place = INBOX; place > NEWEST.length; place--) {
    const days = Math.ceil((place - NEWEST.length) / 2);
    const hour = place % 2 === 0 ? 10.4 : 15.7;
    const business = clientBusinesses[(place * 7) % clientBusinesses.length];
    const [{ name }] = business.people;
    const address = `${name.split(" ")[0].toLowerCase()}@${domainOf(business)}`;
    const month = months.format(today - (days + 30) * DAY_MS);
    const text = FROM_CLIENTS[place % FROM_CLIENTS.length]({ name, business: business.name, month });
    const inReplyTo = await put(
      { ...text, from: { name, address }, date: at(days, hour) },
      ["\\Inbox", ...(place % 13 === 0 ? ["\\Important"] : [])],
      [...(place > UNREAD ? ["\\Seen"] : []), ...(place % 17 === 0 ? ["\\Flagged"] : [])],
    );
    if (place % 6 > 0) continue;
    const answer = {
      from: owner,
      to: [address],
      subject: `Re: ${text.subject}`,
      text: `Dear ${name},\n\nthank you, we are looking into it. You hear from us tomorrow.\n\nRegards\n${OWNER.name}`,
      inReplyTo,
      date: at(days, hour + 1.5),
    };
    await put(answer, ["\\Sent"], ["\\Seen"]);
  }
  const draft = { from: owner, to: [], subject: "Fees for the new year", text: "Dear clients," };
  await put({ ...draft, date: at(1, 18) }, ["\\Drafts"], ["\\Seen", "\\Draft"]);
  for (const letter of NEWEST) await put({ ...letter, date: clock.now() }, ["\\Inbox"]);
}
