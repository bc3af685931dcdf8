import { openMailServer } from "@server/demo/mail/openMailServer";
import type { MailFields } from "@server/mail/encodeMail";
import { startTestServer } from "@server/testing";
import { simpleParser } from "mailparser";
import { afterAll, expect, test, vi } from "vitest";
import { GMAIL } from "@/contract/constants/emailAccounts";

const PASSWORD = "abcdefghijklmnop";
const mail = await openMailServer();
/** Knows folders and flags, but neither labels nor conversations. */
const plain = await openMailServer({ hasLabels: false });
afterAll(() => Promise.all([mail.close(), plain.close()]));
const PLAIN = { ...GMAIL, imapHost: "imap.plain.example", smtpHost: "smtp.plain.example" };
const server = await startTestServer({
  accessTokenSeconds: 24 * 3600,
  mailHosts: new Map([
    ...mail.hosts,
    [PLAIN.imapHost, plain.hosts.get(GMAIL.imapHost)!],
    [PLAIN.smtpHost, plain.hosts.get(GMAIL.smtpHost)!],
  ]),
});
const asha = await server.openFirm("Rao & Co.", "asha@rao.example");
const { call } = asha;

const MEERA = "meera@silk.example";
const clientsBox = mail.state.createMailbox(MEERA, PASSWORD);
let count = 0;
/** A mailbox of its own for a test, with a way to fill it. */
async function openBox({ at = mail, hosts = GMAIL } = {}) {
  const address = `asha${++count}@rao.example`;
  const box = at.state.createMailbox(address, PASSWORD);
  const { id: accountId } = await call("emailAccounts.connect", {
    emailAddress: address,
    password: PASSWORD,
    ...hosts,
  });
  const put = (letter: Partial<MailFields>, labels = ["\\Inbox"], flags: string[] = []) =>
    box.addMail(
      {
        from: { name: "Meera Pillai", address: MEERA },
        to: [address],
        subject: "Books",
        text: "Here they are.",
        date: "2027-01-04T10:00:00.000Z",
        ...letter,
      },
      { labels, flags },
    );
  const list = (query: object = {}) => call("emailMessages.list", { accountId, ...query });
  const subjects = async (query: object) => (await list(query)).items.map(({ subject }) => subject);
  const counts = async () => (await call("emailMessages.folderCounts", { accountId })).folders;
  return { accountId, address, put, list, subjects, counts };
}

test("a folder comes in pages, the newest first, and counts what is unread", async () => {
  const { put, list, subjects, counts } = await openBox();
  for (let number = 1; number <= 60; number++) {
    await put(
      { subject: `Mail ${number}`, text: `Bill ${number}` },
      undefined,
      number > 56 ? [] : ["\\Seen"],
    );
  }
  const { items, hasMore } = await list();
  expect([items.length, hasMore]).toEqual([25, true]);
  expect(items[0]).toMatchObject({ subject: "Mail 60", snippet: "Bill 60", isRead: false });
  const last = await list({ offset: 50 });
  expect([last.items.map(({ subject }) => subject).at(-1), last.hasMore]).toEqual(["Mail 1", false]);
  expect((await counts()).INBOX).toEqual({ total: 60, unread: 4 });
  const read = await call("emailMessages.updateFlags", { id: items[0].id, isRead: true });
  expect(read).toEqual({ ...items[0], isRead: true });
  expect((await counts()).INBOX).toEqual({ total: 60, unread: 3 });
  expect(await subjects({ search: "bill 12" })).toEqual(["Mail 12"]);
  await put({ subject: "Just now" });
  expect(await subjects({ limit: 1 })).toEqual(["Just now"]);
  // Found among all, it leaves the inbox as well.
  await call("emailMessages.archive", { id: (await list({ folder: "All Mail" })).items[0].id });
  expect([await subjects({ limit: 1 }), await subjects({ folder: "All Mail", limit: 1 })]).toEqual([
    ["Mail 60"],
    ["Just now"],
  ]);
});

test.each([
  ["with labels", {}],
  ["with keywords", { at: plain, hosts: PLAIN }],
])("a mail is marked, put away and brought back, %s", async (_, where) => {
  const { put, list, subjects, counts } = await openBox(where);
  const idIn = async (folder: string, at = 0) => (await list({ folder })).items[at].id;
  await put({ subject: "One" });
  await put({ subject: "Two" });
  const marks = { isImportant: true, isFlagged: true };
  expect(await call("emailMessages.updateFlags", { id: await idIn("INBOX"), ...marks })).toMatchObject(marks);
  expect(await subjects({ pseudoFolder: "Important" })).toEqual(["Two"]);
  expect(await subjects({ pseudoFolder: "Starred", search: "one" })).toEqual([]);
  expect(await counts()).toMatchObject({
    Important: { total: 1, unread: 1 },
    Starred: { total: 1, unread: 1 },
  });
  await call("emailMessages.updateFlags", { id: await idIn("INBOX"), isImportant: false });
  expect(await subjects({ pseudoFolder: "Important" })).toEqual([]);

  await call("emailMessages.archive", { id: await idIn("INBOX") });
  expect([await subjects({}), await subjects({ folder: "All Mail" })]).toEqual([["One"], ["Two", "One"]]);
  const id = await idIn("INBOX");
  await expect(call("emailMessages.permanentDelete", { id })).rejects.toThrow("isn't in Trash");
  await call("emailMessages.delete", { id });
  expect([await subjects({}), await subjects({ folder: "Trash" })]).toEqual([[], ["One"]]);
  await call("emailMessages.restore", { id: await idIn("Trash") });
  expect([await subjects({}), await subjects({ folder: "Trash" })]).toEqual([["One"], []]);
  await call("emailMessages.delete", { id: await idIn("INBOX") });
  const lost = await idIn("Trash");
  await call("emailMessages.permanentDelete", { id: lost });
  expect([await subjects({ folder: "All Mail" }), await subjects({ folder: "Trash" })]).toEqual([
    ["Two"],
    [],
  ]);
  // As when another program has put it away.
  for (const asked of [
    call("emailMessages.thread", { id }),
    call("emailMessages.archive", { id }),
    call("emailMessages.delete", { id }),
    call("emailMessages.restore", { id: lost }),
    call("emailMessages.permanentDelete", { id: lost }),
  ]) {
    await expect(asked).rejects.toThrow("isn't in its folder any more");
  }
});

const LOGO = Buffer.from("a logo");
const REPORT = Buffer.from("%PDF-1.7 \xe0\x00".repeat(9000), "latin1");

test.each([
  ["by its number", {}],
  ["by what its mails name", { at: plain, hosts: PLAIN }],
])("a conversation is read whole, each mail once, %s", async (_, where) => {
  const { put, list, address } = await openBox(where);
  const html = `<p>வணக்கம் <img src="cid:logo@silk"></p>`;
  const first = await put({
    from: { name: "மீரா பிள்ளை", address: MEERA },
    to: [address, '"Rao, Asha" <asha@rao.example>', "Kiran Das <kiran@silk.example>"],
    subject: "கணக்கு",
    html: html.replace("cid:logo@silk", `data:image/png;base64,${LOGO.toString("base64")}`),
    text: "வணக்கம்",
    attachments: [
      { fileName: "அறிக்கை 2026.pdf", mimeType: "application/pdf", base64Data: REPORT.toString("base64") },
    ],
  });
  await put({ subject: "Something else" });
  await put({ subject: "Re: கணக்கு", inReplyTo: first, date: "2027-01-04T11:00:00.000Z" }, ["\\Sent"]);

  const asked = (await list()).items[1];
  expect(asked).toMatchObject({
    fromName: "மீரா பிள்ளை",
    subject: "கணக்கு",
    snippet: "வணக்கம்",
    hasAttachments: true,
    toAddresses: `${address}, asha@rao.example, Kiran Das <kiran@silk.example>`,
  });
  const { items } = await call("emailMessages.thread", { id: asked.id });
  expect(items.map(({ subject }) => subject)).toEqual(["கணக்கு", "Re: கணக்கு"]);
  const [{ id, bodyHtml, attachments = [] }] = items;
  expect(id).toBe(asked.id);
  expect(bodyHtml).toContain(`<p>வணக்கம் <img src="data:image/png;base64,${LOGO.toString("base64")}"></p>`);
  expect(attachments).toEqual([
    {
      index: expect.any(Number),
      filename: "அறிக்கை 2026.pdf",
      contentType: "application/pdf",
      size: expect.any(Number),
    },
  ]);
  expect(Math.abs(attachments[0].size - REPORT.length)).toBeLessThan(100);
  const file = await call("emailMessages.attachment", { id, index: attachments[0].index });
  expect(Buffer.from(file.base64Data, "base64").equals(REPORT)).toBe(true);
});

test("of a very long text the beginning is shown, and the whole is a file", async () => {
  const { put, list } = await openBox();
  const text = `Dear Asha,\n${"Sold today: 12 sarees\n".repeat(150_000)}Yours`;
  await put({ text });
  const [{ id }] = (await list()).items;
  const { bodyText = "", attachments = [] } = await call("emailMessages.get", { id });
  expect([bodyText.slice(0, 10), bodyText.length < text.length]).toEqual(["Dear Asha,", true]);
  const [{ index, filename }] = attachments;
  expect(filename).toBe("Message.txt");
  const { base64Data } = await call("emailMessages.attachment", { id, index });
  expect(atob(base64Data).replaceAll("\r", "").trim()).toBe(text);
});

test("a reply arrives as one, and what can't be sent says why", async () => {
  const { accountId, address, subjects } = await openBox();
  const letter = { accountId, to: [MEERA], subject: "Re: Books", bodyHtml: "<p>Thank you</p>" };
  const { messageId } = await call("emailMessages.send", {
    ...letter,
    bcc: [address],
    inReplyTo: "<first@silk.example>",
  });
  expect(await subjects({ folder: "Sent" })).toEqual(["Re: Books"]);
  expect(await subjects({})).toEqual(["Re: Books"]);
  const [arrived] = clientsBox.folders[0].mails.values();
  expect(arrived.part.headerText).not.toContain("Bcc");
  const received = await simpleParser(arrived.part.headerText + arrived.part.body);
  expect(received).toMatchObject({
    messageId,
    inReplyTo: "<first@silk.example>",
    from: { value: [{ name: "Asha Rao", address }] },
  });

  await expect(call("emailMessages.send", { ...letter, to: ["nobody@silk.example"] })).rejects.toThrow(
    "Nobody has this address here",
  );
  await expect(call("emailMessages.send", { ...letter, to: [MEERA, "nobody@silk.example"] })).rejects.toThrow(
    "All other recipients have this mail, but the mail server refused nobody@silk.example",
  );
  const base64Data = Buffer.alloc(17_900_000).toString("base64");
  const attachment = { filename: "scan.pdf", contentType: "application/pdf", base64Data };
  await expect(
    call("emailMessages.send", {
      ...letter,
      attachments: [attachment, { ...attachment, base64Data: base64Data.slice(0, 4_000_000) }],
    }),
  ).rejects.toThrow("Mail servers accept at most 25 MB");
});

test("an invoice is out once one of its addresses has it, though the mail server refused others", async () => {
  const { accountId } = await openBox();
  const { id: billingOrgId } = await call("billingOrgs.create", { legalName: "Rao & Co." });
  const { id: clientId } = await asha.client("Silk House");
  const mailTo = async (to: string[], cc: string[] = []) => {
    const { id } = await call("invoices.create", {
      ...{ documentType: "invoice", billingOrgId, clientId, issueDate: "2027-01-05", dueDate: "2027-01-20" },
      lineItems: [{ description: "Audit", price: 100 }],
    });
    await expect(call("invoices.sendEmail", { id, accountId, to, cc })).rejects.toThrow(
      /refused nobody@silk.example/i,
    );
    return (await call("invoices.get", { id })).status;
  };
  expect(await mailTo(["Nobody@silk.example", MEERA])).toBe("sent");
  expect(await mailTo(["nobody@silk.example"], [MEERA])).toBe("draft");
});

test("a mailbox is its user's alone, and its password never leaves the server", async () => {
  const bina = await server.hire(asha.user, "Admin", "Bina Shah");
  const address = "bina@rao.example";
  mail.state.createMailbox(address, PASSWORD);
  const connect = (password: string) =>
    bina.call("emailAccounts.connect", { emailAddress: address, password, ...GMAIL });
  await expect(connect("wrong")).rejects.toThrow("Connect it with a new app password");
  expect((await bina.call("emailAccounts.list", {})).items).toEqual([]);
  const account = await connect(PASSWORD);
  expect(await connect(PASSWORD)).toMatchObject({ id: account.id });
  expect(JSON.stringify(await bina.call("emailAccounts.list", {}))).not.toMatch(/sealed|password/i);

  const { id: accountId } = account;
  await bina.call("emailMessages.send", { accountId, to: [address], subject: "Mine", bodyHtml: "" });
  const [{ id }] = (await bina.call("emailMessages.list", { accountId })).items;
  for (const asked of [
    call("emailMessages.list", { accountId }),
    call("emailMessages.get", { id }),
    call("emailMessages.send", { accountId, to: [MEERA], subject: "", bodyHtml: "" }),
    call("emailAccounts.delete", { id: accountId }),
  ]) {
    await expect(asked).rejects.toThrow("isn't connected any more");
  }

  await call("team.deactivate", { id: bina.user.id });
  await call("team.reactivate", { id: bina.user.id });
  const again = server.callAs((await server.signIn(bina.email)).accessToken);
  expect((await again("emailAccounts.list", {})).items).toEqual([]);
  const kept = server.context.store.prepare("SELECT * FROM emailAccounts WHERE id = ?").get(accountId);
  expect(JSON.stringify(kept)).not.toContain("sealed");
});

test("a refused mailbox opens by itself after an hour, and isn't tried before", async () => {
  const { address, list } = await openBox();
  mail.state.createMailbox(address, "switched off");
  const signingIn = vi.spyOn(mail.state, "signIn");
  for (const seconds of [0, 3500, 200]) {
    server.advanceClock(seconds);
    await expect(list()).rejects.toThrow("doesn't let");
  }
  expect(signingIn).toHaveBeenCalledTimes(2);
  mail.state.createMailbox(address, PASSWORD);
  server.advanceClock(3600);
  expect((await list()).items).toEqual([]);
});

test("what the firm sends a client comes from the sender's own mailbox, and a refused mail wasn't sent", async () => {
  const { address, subjects } = await openBox();
  const bina = await server.hire(asha.user, "Admin", "Bina Shah");
  const client = await asha.client("Silk House");
  const { id: billingOrgId } = await call("billingOrgs.create", {
    legalName: "Rao & Co.",
    businessEmail: "accounts@rao.example",
  });
  const day = "2027-01-05";
  const { id, documentNumber } = await call("invoices.create", {
    documentType: "invoice",
    clientId: client.id,
    billingOrgId,
    issueDate: day,
    dueDate: day,
    lineItems: [{ description: "Audit", price: 100 }],
  });
  const accountId = (await call("emailAccounts.list", {})).items.find(
    (one) => one.emailAddress === address,
  )!.id;
  const statusOf = async () => (await call("invoices.get", { id })).status;
  const sendAs = (as: typeof call, to: string, from?: string) =>
    as("invoices.sendEmail", { id, to: [to], accountId: from });
  await expect(sendAs(call, "nobody@silk.example", accountId)).rejects.toThrow(
    "Nobody has this address here",
  );
  expect(await statusOf()).toBe("draft");
  await expect(sendAs(bina.call, MEERA, accountId)).rejects.toThrow("isn't connected any more");

  await sendAs(call, MEERA, accountId);
  expect(await statusOf()).toBe("sent");
  expect(await subjects({ folder: "Sent" })).toEqual([documentNumber]);
  const { part } = [...clientsBox.folders[0].mails.values()].at(-1)!;
  expect(part.headerText).toContain(`From: "Rao & Co." <${address}>`);
  expect(part.headerText).toContain("Reply-To: accounts@rao.example");

  await sendAs(bina.call, MEERA);
  expect(server.lastMessage()).toContain('From: "Rao & Co." <no-reply@kavlo.example>');
  expect(server.lastMessage()).toContain("Reply-To: accounts@rao.example");
});

test("a mail server that falls silent or stops is told of in time, and answers again once it is back", async () => {
  const { put, list, subjects, accountId } = await openBox();
  await put({});
  expect(await subjects({})).toEqual(["Books"]);
  const arrived = vi.spyOn(server.context.externalServices.mailboxes, "run");
  vi.useFakeTimers({ toFake: ["setInterval", "clearInterval"] });
  mail.pauseConnections();
  const told: Promise<string>[] = [];
  for (const query of [{}, { search: "b" }, { search: "bo" }]) {
    told.push(list(query).then(String, String));
    await expect.poll(() => arrived.mock.calls.length).toBe(told.length);
  }
  expect(await told[1]).toContain("A newer search has taken the place of this one");
  vi.advanceTimersByTime(12_000);
  expect(await told[0]).toContain("doesn't answer in time");
  expect(await told[2]).toContain("doesn't answer in time");
  vi.useRealTimers();
  expect(await subjects({})).toEqual(["Books"]);

  // It has taken the mail, and can't say so any more.
  vi.spyOn(clientsBox, "addMailSource").mockImplementationOnce(() => mail.close());
  const letter = { accountId, to: [MEERA], subject: "Re: Books", bodyHtml: "" };
  await expect(call("emailMessages.send", letter)).rejects.toThrow('Look into your "Sent" folder');
  await expect(list()).rejects.toThrow("can't be reached");
  await expect(call("emailMessages.send", letter)).rejects.toThrow("can't be reached");
});
