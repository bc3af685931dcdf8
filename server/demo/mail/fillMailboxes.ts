import { clientBusinesses } from "@server/demo/businesses";
import { domainOf } from "@server/demo/clients";
import { MAILBOXES } from "@server/demo/emailAccounts";
import { pdfOf } from "@server/demo/plainPdf";
import { OWNER } from "@server/demo/staff";
import { type Letter, writeLetter } from "@server/mail/letter";
import type { Clock } from "@server/store/clock";
import { FROM_CLIENTS, NEWEST, THROWN_AWAY, UNWANTED } from "./letters";
import type { Box, PostOffice } from "./postOffice";

const INBOX = 60;
const UNREAD = 4;
const HOURS_BETWEEN = 11;
const FONT = Buffer.from("<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica >>");
const months = new Intl.DateTimeFormat("en-IN", { month: "long", timeZone: "Asia/Kolkata" });

/** Opens the mailboxes of the demo firm's owner, the first of them full of what his clients write these weeks. */
export async function fillMailboxes(office: PostOffice, clock: Clock): Promise<void> {
  const [box] = MAILBOXES.map(({ address, password }) => office.open(address, password));
  const owner = { name: OWNER.name, address: OWNER.email };

  async function put(
    letter: Pick<Letter, "from" | "subject"> & Partial<Letter> & { file?: string },
    hours: number,
    [labels, flags = []]: [labels: string[], flags?: string[]],
    into: Box = box,
  ): Promise<string> {
    const { file, ...rest } = letter;
    const date = clock.in(-hours * 60 * 60);
    const page = `BT /F1 16 Tf 60 760 Td (${file}) Tj ET`;
    const { bytes, messageId } = await writeLetter({
      to: [OWNER.email],
      ...rest,
      date,
      attachments: file
        ? [
            {
              fileName: file,
              mimeType: "application/pdf",
              base64Data: pdfOf(page, "/Font << /F1 5 0 R >>", FONT).toString("base64"),
            },
          ]
        : undefined,
    });
    await into.put(bytes, { labels, flags, at: new Date(date) });
    return messageId;
  }

  for (const [index, text] of THROWN_AWAY.entries()) {
    await put(
      { ...text, from: { name: "Nisha Kulkarni", address: "nisha@iyerqureshi.example" } },
      90 - index,
      [["\\Trash"], ["\\Seen"]],
    );
  }
  for (const [index, text] of UNWANTED.entries()) {
    await put({ ...text, from: { name: "Good Fortune", address: "luck@fortune.example" } }, 40 - index, [
      ["\\Junk"],
    ]);
  }
  for (let left = INBOX; left > NEWEST.length; left--) {
    const hours = left * HOURS_BETWEEN;
    const business = clientBusinesses[(left * 7) % clientBusinesses.length];
    const [{ name }] = business.people;
    const address = `${name.split(" ")[0].toLowerCase()}@${domainOf(business)}`;
    const month = months.format(new Date(Date.parse(clock.in(-hours * 60 * 60)) - 30 * 24 * 60 * 60 * 1000));
    const letter = {
      ...FROM_CLIENTS[left % FROM_CLIENTS.length]({ name, business: business.name, month }),
      from: { name, address },
    };
    const isImportant = left % 13 === 0;
    const flags = [...(left > UNREAD ? ["\\Seen"] : []), ...(left % 17 === 0 ? ["\\Flagged"] : [])];
    const inReplyTo = await put(letter, hours, [["\\Inbox", ...(isImportant ? ["\\Important"] : [])], flags]);
    if (left % 6 > 0) continue;
    const answer = {
      from: owner,
      to: [address],
      subject: `Re: ${letter.subject}`,
      text: `Dear ${name},\n\nthank you, we are looking into it. You hear from us tomorrow.\n\nRegards\n${OWNER.name}`,
      inReplyTo,
    };
    await put(answer, hours - 2, [["\\Sent"], ["\\Seen"]]);
  }
  await put({ from: owner, to: [], subject: "Fees for the new year", text: "Dear clients," }, 20, [
    ["\\Drafts"],
    ["\\Seen", "\\Draft"],
  ]);
  for (const { hours, ...letter } of [...NEWEST].reverse()) await put(letter, hours, [["\\Inbox"]]);
}
