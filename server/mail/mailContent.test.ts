import { openMailServer } from "@server/demo/mail/openMailServer";
import { expect, test } from "vitest";
import { GMAIL } from "@/contract/constants/emailAccounts";
import { Mailboxes } from "./mailboxes";
import { listMails, parseMailId, readMail } from "./readMails";
import { SmtpSender } from "./smtp";

const encodeBase64 = (text: string) =>
  Buffer.from(text)
    .toString("base64")
    .match(/.{1,76}/g)!
    .join("\n");

const MAILS: [name: string, source: string | Buffer, expected: object][] = [
  [
    "an old charset",
    `Content-Type: text/html; charset=windows-1252
Content-Transfer-Encoding: quoted-printable

<style>p { color: red }</style><p>Caf=E9 =80 5</p>`,
    { snippet: "Café € 5", bodyHtml: expect.stringContaining("<p>Café € 5</p>"), attachments: [] },
  ],
  [
    "text before and after an attached mail",
    `Content-Type: multipart/mixed; boundary=b

--b

Before
--b
Content-Type: message/rfc822

Subject: Inner

Within
--b
Content-Type: text/html

<b>After</b>
--b--`,
    {
      snippet: "Before",
      bodyHtml: expect.stringMatching(/Before.*<b>After<\/b>/s),
      attachments: [{ index: 0, filename: "attachment-0.eml" }],
    },
  ],
  [
    "many text parts that are too long together",
    `Content-Type: multipart/mixed; boundary=b
${["One", "Two", "Three"].map((text) => `\n--b\nContent-Type: text/plain\n\n${text}${" ".repeat(1_200_000)}`).join("")}
--b
Content-Type: text/html

<b>Four</b>
--b--`,
    {
      bodyHtml: expect.stringMatching(/^(?!.*Three).*One.*Two.*<b>Four<\/b>/s),
      attachments: [{ index: 0, filename: "Message.txt" }],
    },
  ],
  [
    "a text that is longer than what lists load",
    `Content-Type: text/html; charset=utf-8
Content-Transfer-Encoding: base64

${encodeBase64(`<p>${"வணக்கம் ".repeat(2000)}</p>`)}`,
    { snippet: "வணக்கம் ".repeat(25), bodyHtml: `<p>${"வணக்கம் ".repeat(2000)}</p>` },
  ],
  [
    "an image that the text shows too often, with a file name that contains a direction mark",
    `Content-Type: multipart/related; boundary=b

--b
Content-Type: text/html

${'<img src="cid:logo">'.repeat(50)}${'<img src="cid:bomb">'.repeat(1000)}
--b
Content-Type: image/png; name="letter=?UTF-8?Q?=E2=80=AE?=fdp.exe"
Content-Id: <bomb>
Content-Transfer-Encoding: base64

${encodeBase64("A".repeat(60_000))}
--b
Content-Type: image/png
Content-Id: <logo>
Content-Transfer-Encoding: base64

TE9HTw==
--b--`,
    {
      bodyHtml:
        '<img src="data:image/png;base64,TE9HTw==">'.repeat(50) + '<img src="attachment:0">'.repeat(1000),
      attachments: [{ index: 0, filename: "letterfdp.exe" }],
    },
  ],
  [
    "more photos than a reply can quote",
    `Content-Type: multipart/related; boundary=b

--b
Content-Type: text/html

<img src="cid:0@phone"><img src="cid:1@phone">Dear <a href="https://silk.example/">Asha</a> or <a href="mailto:me@silk.example">write</a>
${[60_000, 60_000, 150_000]
  .map(
    (size, index) => `--b
Content-Type: image/jpeg
Content-Id: <${index}@phone>
Content-Transfer-Encoding: base64

${encodeBase64("A".repeat(size))}
`,
  )
  .join("")}--b--`,
    {
      snippet: "Dear Asha or write",
      bodyHtml: expect.stringMatching(/<img src="data:image.jpeg;base64,QUFB[^>]*><img src="attachment:1">/),
      hasAttachments: true,
      attachments: [{ index: 1 }, { index: 2 }],
    },
  ],
  [
    "images that can't be quoted: a scan, a photo with a long text, and the first of two images with the same id",
    `Content-Type: multipart/related; boundary=b

--b
Content-Type: text/html

<img src="cid:scan"><img src="cid:photo"><img src="cid:logo">${"<p>Earlier</p>\n".repeat(4000)}
${[
  ["scan", "tiff", 9],
  ["photo", "jpeg", 60_000],
  ["logo", "png", 9],
  ["logo", "png", 9],
]
  .map(
    ([id, kind, size]) => `--b
Content-Type: image/${kind}
Content-Id: <${id}>
Content-Transfer-Encoding: base64

${encodeBase64("A".repeat(Number(size)))}
`,
  )
  .join("")}--b--`,
    {
      bodyHtml: expect.stringMatching(
        /^<img src="attachment:0"><img src="attachment:1"><img src="data:image.png;base64,QUFB/,
      ),
      hasAttachments: true,
      attachments: [{ index: 0 }, { index: 1 }, { index: 2 }],
    },
  ],
  [
    "addresses of images and links in a plain text",
    "\n[cid:image001.png@01DA] Silk House<https://silk.example/> [image: logo of ours.png] [sic] <b>",
    { snippet: "Silk House [sic] <b>" },
  ],
  ["an empty text", "Subject: Empty\n", { subject: "Empty" }],
  [
    "an old charset that isn't named, in headers and text",
    Buffer.from(
      "Subject: Gr\xfc\xdfe\nFrom: J\xf6rg <joerg@haus.example>\n\nSch\xf6ne Gr\xfc\xdfe \x80 5",
      "latin1",
    ),
    { subject: "Grüße", fromName: "Jörg", snippet: "Schöne Grüße € 5", bodyText: "Schöne Grüße € 5\n" },
  ],
  [
    "UTF-8 that isn't named, truncated within a character",
    `Content-Type: text/plain; charset=us-ascii\n\n${"வ".repeat(2000)}`,
    { snippet: "வ".repeat(200) },
  ],
  [
    "an old charset that isn't named, encoded as quoted-printable",
    "Content-Type: text/html\nContent-Transfer-Encoding: quoted-printable\n\nGr=FC=\n=DFe",
    { snippet: "Grüße" },
  ],
  [
    "undisclosed recipients, and a group of recipients",
    "To: undisclosed-recipients:;\nCc: Staff: asha@rao.example, Bina <bina@rao.example>;\nReply-To: desk@rao.example\n",
    {
      toAddresses: "",
      ccAddresses: "asha@rao.example, Bina <bina@rao.example>",
      replyToAddresses: "desk@rao.example",
    },
  ],
  ["an empty mail", "Subject:\n", { subject: "", fromAddress: "", attachments: [] }],
];

test("reads mails of all kinds", async () => {
  const server = await openMailServer();
  const serverMailbox = server.state.createMailbox("asha@rao.example", "password");
  const mailboxes = new Mailboxes(server.hosts, new SmtpSender());
  const getLogin = () => ({ ...GMAIL, emailAddress: "asha@rao.example", password: "password" });
  for (const [name, source, expected] of MAILS) {
    const bytes = Buffer.from(source).toString("latin1");
    await serverMailbox.addMailSource(Buffer.from(`${bytes}\n`.replaceAll("\n", "\r\n"), "latin1"), {
      labels: ["\\Inbox"],
    });
    const mail = await mailboxes.run("id", getLogin, async (mailbox) => {
      const query = { accountId: "id", folder: "INBOX", limit: 1, offset: 0 } as const;
      const [summary] = (await listMails(mailbox, query)).items;
      return { ...summary, ...(await readMail(mailbox, parseMailId(summary.id))), snippet: summary.snippet };
    });
    expect(mail, name).toMatchObject(expected);
  }
  mailboxes.close();
  await server.close();
});
