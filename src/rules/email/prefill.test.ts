import { expect, test } from "vitest";
import type { EmailMessage } from "@/contract/emailMessages";
import { type ComposeMode, prefill, shortenQuotation } from "./prefill";

const mail: EmailMessage = {
  id: "1",
  accountId: "1",
  folder: "INBOX",
  uid: 1,
  fromAddress: "Rekha@Aarohan.example",
  toAddresses: "Ravi Iyer <RAVI@iyer.example>, vikram@aarohan.example",
  ccAddresses: "Vikram <VIKRAM@aarohan.example>, Bank <desk@bank.example>",
  subject: "Net worth",
  isRead: true,
  isFlagged: false,
  isImportant: false,
  hasAttachments: false,
};

test.each<[ComposeMode, string, string]>([
  ["reply", "Net worth", "Re: Net worth"],
  ["reply", "Re: Net worth", "Re: Net worth"],
  ["reply", "RE: Net worth", "Re: RE: Net worth"],
  ["replyAll", "Fwd: Net worth", "Re: Fwd: Net worth"],
  ["forward", "Re: Net worth", "Fwd: Re: Net worth"],
  ["forward", "Fwd: Net worth", "Fwd: Net worth"],
])("in a %s, the subject %j becomes %j", (mode, subject, expected) => {
  expect(prefill(mode, { ...mail, subject }, "").subject).toBe(expected);
});

test("a reply to all goes to everyone except its writer, and to each address once", () => {
  expect(prefill("replyAll", mail, "Ravi@iyer.example")).toMatchObject({
    to: "Rekha@Aarohan.example",
    cc: "vikram@aarohan.example, desk@bank.example",
  });
  expect(prefill("reply", mail, "ravi@iyer.example")).toMatchObject({ to: "Rekha@Aarohan.example", cc: "" });
  expect(prefill("forward", mail, "ravi@iyer.example")).toMatchObject({ to: "", cc: "" });
  const elsewhere = { ...mail, replyToAddresses: "Aarohan <desk@aarohan.example>, Vikram@aarohan.example" };
  expect(prefill("replyAll", elsewhere, "ravi@iyer.example")).toMatchObject({
    to: "desk@aarohan.example, vikram@aarohan.example",
    cc: "desk@bank.example",
  });
  // A reply to the user's own mail goes to its recipients.
  expect(prefill("replyAll", mail, "rekha@aarohan.example")).toMatchObject({
    to: "ravi@iyer.example, vikram@aarohan.example",
    cc: "desk@bank.example",
  });
});

test("plain text is quoted with its line breaks and special characters", () => {
  const source = { ...mail, fromName: 'R. "Rekha" Solanki', bodyText: "1 < 2 & 3\nyes" };
  const { bodyHtml } = prefill("reply", source, "");
  expect(bodyHtml).toContain("On , R. &quot;Rekha&quot; Solanki wrote:<br/>");
  expect(bodyHtml).toContain("1 &lt; 2 &amp; 3<br/>yes");
});

test("a long quotation loses its images first, then its formatting, then its end", () => {
  const picture = `<img alt="a" src="data:image/png;base64,${"A".repeat(200_000)}">`;
  expect(shortenQuotation(`<p>Logo</p>${picture}`)).toBe("<p>Logo</p>");
  const row =
    '<table title="1 > 0"><tbody><tr><td>F<b>ees</b></td><td>₹ 5 &amp; up</td></tr></tbody></table>';
  expect(shortenQuotation(`<h1>Bill</h1>${row.repeat(2000)}`).slice(0, 52)).toBe(
    "Bill<br/>Fees ₹ 5 &amp; up<br/>Fees ₹ 5 &amp; up<br/",
  );
  const whole = "A &amp; B<br/><br/>".repeat(15_000);
  expect(shortenQuotation(whole).length).toBeLessThan(151_000);
  for (let end = 0; end < 20; end++) {
    const last = shortenQuotation(`${"x".repeat(end)}${whole}`).slice(-80);
    expect(last).toMatch(/(A|&amp;|B|>) ?<br\/><br\/>\[The rest of this mail/);
  }
});
