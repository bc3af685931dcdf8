import { expect, test } from "vitest";
import type { EmailMessage } from "@/contract/emailMessages";
import { type ComposeMode, prefill } from "./prefill";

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

test("an answer to all leaves out its writer and names everybody once", () => {
  expect(prefill("replyAll", mail, "Ravi@iyer.example")).toMatchObject({
    to: "Rekha@Aarohan.example",
    cc: "vikram@aarohan.example, desk@bank.example",
  });
  expect(prefill("reply", mail, "ravi@iyer.example")).toMatchObject({ to: "Rekha@Aarohan.example", cc: "" });
  expect(prefill("forward", mail, "ravi@iyer.example")).toMatchObject({ to: "", cc: "" });
});

test("a plain text is quoted as it reads", () => {
  const source = { ...mail, fromName: 'R. "Rekha" Solanki', bodyText: "1 < 2 & 3\nyes" };
  const { bodyHtml } = prefill("reply", source, "");
  expect(bodyHtml).toContain("On , R. &quot;Rekha&quot; Solanki wrote:<br/>");
  expect(bodyHtml).toContain("1 &lt; 2 &amp; 3<br/>yes");
});
