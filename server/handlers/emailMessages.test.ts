import { openMailServer } from "@server/demo/mail/openMailServer";
import type { MailFields } from "@server/mail/encodeMail";
import { startTestServer } from "@server/testing";
import { simpleParser } from "mailparser";
import { afterAll, expect, test, vi } from "vitest";
import { GMAIL } from "@/contract/constants/emailAccounts";

const PASSWORD = "abcdefghijklmnop";
const mail = await openMailServer();
/** A mail server that supports folders and flags, but neither labels nor conversations. */
const mailWithoutLabels = await openMailServer({ hasLabels: false });
afterAll(() => Promise.all([mail.close(), mailWithoutLabels.close()]));
const HOSTS_WITHOUT_LABELS = { ...GMAIL, imapHost: "imap.plain.example", smtpHost: "smtp.plain.example" };
const server = await startTestServer({
  accessTokenSeconds: 24 * 3600,
  mailHosts: new Map([
    ...mail.hosts,
    [HOSTS_WITHOUT_LABELS.imapHost, mailWithoutLabels.hosts.get(GMAIL.imapHost)!],
    [HOSTS_WITHOUT_LABELS.smtpHost, mailWithoutLabels.hosts.get(GMAIL.smtpHost)!],
  ]),
});
const asha = await server.openFirm("Rao & Co.", "asha@rao.example");
const { call } = asha;

const MEERA = "meera@silk.example";
const clientMailbox = mail.state.createMailbox(MEERA, PASSWORD);
let mailboxCount = 0;
/** Gives a test its own connected mailbox, with functions to add and list mails. */
async function connectNewMailbox({ mailServer = mail, hosts = GMAIL } = {}) {
  const address = `asha${++mailboxCount}@rao.example`;
  const mailbox = mailServer.state.createMailbox(address, PASSWORD);
  const { id: accountId } = await call("emailAccounts.connect", {
    emailAddress: address,
    password: PASSWORD,
    ...hosts,
  });
  const addMail = (mailInput: Partial<MailFields>, labels = ["\\Inbox"], flags: string[] = []) =>
    mailbox.addMail(
      {
        from: { name: "Meera Pillai", address: MEERA },
        to: [address],
        subject: "Books",
        text: "Here they are.",
        date: "2027-01-04T10:00:00.000Z",
        ...mailInput,
      },
      { labels, flags },
    );
  const listMails = (query: object = {}) => call("emailMessages.list", { accountId, ...query });
  const listSubjects = async (query: object) => (await listMails(query)).items.map(({ subject }) => subject);
  const getFolderCounts = async () => (await call("emailMessages.folderCounts", { accountId })).folders;
  return { accountId, address, addMail, listMails, listSubjects, getFolderCounts };
}

test("a folder's mails are listed in pages, newest first, and its unread mails are counted", async () => {
  const { addMail, listMails, listSubjects, getFolderCounts } = await connectNewMailbox();
  for (let number = 1; number <= 60; number++) {
    await addMail(
      { subject: `Mail ${number}`, text: `Bill ${number}` },
      undefined,
      number > 56 ? [] : ["\\Seen"],
    );
  }
  const { items, hasMore } = await listMails();
  expect([items.length, hasMore]).toEqual([25, true]);
  expect(items[0]).toMatchObject({ subject: "Mail 60", snippet: "Bill 60", isRead: false });
  const last = await listMails({ offset: 50 });
  expect([last.items.map(({ subject }) => subject).at(-1), last.hasMore]).toEqual(["Mail 1", false]);
  expect((await getFolderCounts()).INBOX).toEqual({ total: 60, unread: 4 });
  const read = await call("emailMessages.updateFlags", { id: items[0].id, isRead: true });
  expect(read).toEqual({ ...items[0], isRead: true });
  expect((await getFolderCounts()).INBOX).toEqual({ total: 60, unread: 3 });
  expect(await listSubjects({ search: "bill 12" })).toEqual(["Mail 12"]);
  await addMail({ subject: "Just now" });
  expect(await listSubjects({ limit: 1 })).toEqual(["Just now"]);
  // Archiving a mail from the list "All Mail" also removes it from the inbox.
  await call("emailMessages.archive", { id: (await listMails({ folder: "All Mail" })).items[0].id });
  expect([await listSubjects({ limit: 1 }), await listSubjects({ folder: "All Mail", limit: 1 })]).toEqual([
    ["Mail 60"],
    ["Just now"],
  ]);
});

test.each([
  ["with labels", {}],
  ["with keywords", { mailServer: mailWithoutLabels, hosts: HOSTS_WITHOUT_LABELS }],
])("a mail can be flagged, archived, deleted and restored, %s", async (_, mailServerOptions) => {
  const { addMail, listMails, listSubjects, getFolderCounts } = await connectNewMailbox(mailServerOptions);
  const findId = async (folder: string, at = 0) => (await listMails({ folder })).items[at].id;
  await addMail({ subject: "One" });
  await addMail({ subject: "Two" });
  const flags = { isImportant: true, isFlagged: true };
  expect(await call("emailMessages.updateFlags", { id: await findId("INBOX"), ...flags })).toMatchObject(
    flags,
  );
  expect(await listSubjects({ pseudoFolder: "Important" })).toEqual(["Two"]);
  expect(await listSubjects({ pseudoFolder: "Starred", search: "one" })).toEqual([]);
  expect(await getFolderCounts()).toMatchObject({
    Important: { total: 1, unread: 1 },
    Starred: { total: 1, unread: 1 },
  });
  await call("emailMessages.updateFlags", { id: await findId("INBOX"), isImportant: false });
  expect(await listSubjects({ pseudoFolder: "Important" })).toEqual([]);

  await call("emailMessages.archive", { id: await findId("INBOX") });
  expect([await listSubjects({}), await listSubjects({ folder: "All Mail" })]).toEqual([
    ["One"],
    ["Two", "One"],
  ]);
  const id = await findId("INBOX");
  await expect(call("emailMessages.permanentDelete", { id })).rejects.toThrow("isn't in Trash");
  await call("emailMessages.delete", { id });
  expect([await listSubjects({}), await listSubjects({ folder: "Trash" })]).toEqual([[], ["One"]]);
  await call("emailMessages.restore", { id: await findId("Trash") });
  expect([await listSubjects({}), await listSubjects({ folder: "Trash" })]).toEqual([["One"], []]);
  await call("emailMessages.delete", { id: await findId("INBOX") });
  const deletedId = await findId("Trash");
  await call("emailMessages.permanentDelete", { id: deletedId });
  expect([await listSubjects({ folder: "All Mail" }), await listSubjects({ folder: "Trash" })]).toEqual([
    ["Two"],
    [],
  ]);
  // The same errors occur if another program has moved or deleted the mail.
  for (const attempt of [
    call("emailMessages.thread", { id }),
    call("emailMessages.archive", { id }),
    call("emailMessages.delete", { id }),
    call("emailMessages.restore", { id: deletedId }),
    call("emailMessages.permanentDelete", { id: deletedId }),
  ]) {
    await expect(attempt).rejects.toThrow("isn't in its folder any more");
  }
});

const LOGO = Buffer.from("a logo");
const REPORT = Buffer.from("%PDF-1.7 \xe0\x00".repeat(9000), "latin1");

test.each([
  ["by its id", {}],
  ["by the mails' references", { mailServer: mailWithoutLabels, hosts: HOSTS_WITHOUT_LABELS }],
])("a conversation contains each of its mails once, found %s", async (_, mailServerOptions) => {
  const { addMail, listMails, address } = await connectNewMailbox(mailServerOptions);
  const html = `<p>வணக்கம் <img src="cid:logo@silk"></p>`;
  const first = await addMail({
    from: { name: "மீரா பிள்ளை", address: MEERA },
    to: [address, '"Rao, Asha" <asha@rao.example>', "Kiran Das <kiran@silk.example>"],
    subject: "கணக்கு",
    html: html.replace("cid:logo@silk", `data:image/png;base64,${LOGO.toString("base64")}`),
    text: "வணக்கம்",
    attachments: [
      { fileName: "அறிக்கை 2026.pdf", mimeType: "application/pdf", base64Data: REPORT.toString("base64") },
    ],
  });
  await addMail({ subject: "Something else" });
  await addMail({ subject: "Re: கணக்கு", inReplyTo: first, date: "2027-01-04T11:00:00.000Z" }, ["\\Sent"]);

  const htmlMail = (await listMails()).items[1];
  expect(htmlMail).toMatchObject({
    fromName: "மீரா பிள்ளை",
    subject: "கணக்கு",
    snippet: "வணக்கம்",
    hasAttachments: true,
    toAddresses: `${address}, asha@rao.example, Kiran Das <kiran@silk.example>`,
  });
  const { items } = await call("emailMessages.thread", { id: htmlMail.id });
  expect(items.map(({ subject }) => subject)).toEqual(["கணக்கு", "Re: கணக்கு"]);
  const [{ id, bodyHtml, attachments = [] }] = items;
  expect(id).toBe(htmlMail.id);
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

test("a very long text is shown only in part, and attached as a file", async () => {
  const { addMail, listMails } = await connectNewMailbox();
  const text = `Dear Asha,\n${"Sold today: 12 sarees\n".repeat(150_000)}Yours`;
  await addMail({ text });
  const [{ id }] = (await listMails()).items;
  const { bodyText = "", attachments = [] } = await call("emailMessages.get", { id });
  expect([bodyText.slice(0, 10), bodyText.length < text.length]).toEqual(["Dear Asha,", true]);
  const [{ index, filename }] = attachments;
  expect(filename).toBe("Message.txt");
  const { base64Data } = await call("emailMessages.attachment", { id, index });
  expect(atob(base64Data).replaceAll("\r", "").trim()).toBe(text);
});

test("a reply refers to the mail that it answers, and an error explains why a mail can't be sent", async () => {
  const { accountId, address, listSubjects } = await connectNewMailbox();
  const mailInput = { accountId, to: [MEERA], subject: "Re: Books", bodyHtml: "<p>Thank you</p>" };
  const { messageId } = await call("emailMessages.send", {
    ...mailInput,
    bcc: [address],
    inReplyTo: "<first@silk.example>",
  });
  expect(await listSubjects({ folder: "Sent" })).toEqual(["Re: Books"]);
  expect(await listSubjects({})).toEqual(["Re: Books"]);
  const [receivedMail] = clientMailbox.folders[0].mails.values();
  expect(receivedMail.part.headerText).not.toContain("Bcc");
  const received = await simpleParser(receivedMail.part.headerText + receivedMail.part.body);
  expect(received).toMatchObject({
    messageId,
    inReplyTo: "<first@silk.example>",
    from: { value: [{ name: "Asha Rao", address }] },
  });

  await expect(call("emailMessages.send", { ...mailInput, to: ["nobody@silk.example"] })).rejects.toThrow(
    "Nobody has this address here",
  );
  await expect(
    call("emailMessages.send", { ...mailInput, to: [MEERA, "nobody@silk.example"] }),
  ).rejects.toThrow("All other recipients have this mail, but the mail server refused nobody@silk.example");
  const base64Data = Buffer.alloc(17_900_000).toString("base64");
  const attachment = { filename: "scan.pdf", contentType: "application/pdf", base64Data };
  await expect(
    call("emailMessages.send", {
      ...mailInput,
      attachments: [attachment, { ...attachment, base64Data: base64Data.slice(0, 4_000_000) }],
    }),
  ).rejects.toThrow("Mail servers accept at most 25 MB");
});

test("an invoice counts as sent once one of its `to` addresses has it, even if others were refused", async () => {
  const { accountId } = await connectNewMailbox();
  const { id: billingOrgId } = await call("billingOrgs.create", { legalName: "Rao & Co." });
  const { id: clientId } = await asha.client("Silk House");
  const sendInvoice = async (to: string[], cc: string[] = []) => {
    const { id } = await call("invoices.create", {
      ...{ documentType: "invoice", billingOrgId, clientId, issueDate: "2027-01-05", dueDate: "2027-01-20" },
      lineItems: [{ description: "Audit", price: 100 }],
    });
    await expect(call("invoices.sendEmail", { id, accountId, to, cc })).rejects.toThrow(
      /refused nobody@silk.example/i,
    );
    return (await call("invoices.get", { id })).status;
  };
  expect(await sendInvoice(["Nobody@silk.example", MEERA])).toBe("sent");
  expect(await sendInvoice(["nobody@silk.example"], [MEERA])).toBe("draft");
});

test("only its owner can use a mailbox, and the server never sends its password", async () => {
  const bina = await server.hire(asha.user, "Admin", "Bina Shah");
  const address = "bina@rao.example";
  mail.state.createMailbox(address, PASSWORD);
  const connectMailbox = (password: string) =>
    bina.call("emailAccounts.connect", { emailAddress: address, password, ...GMAIL });
  await expect(connectMailbox("wrong")).rejects.toThrow("Connect the mailbox with a new app password");
  expect((await bina.call("emailAccounts.list", {})).items).toEqual([]);
  const account = await connectMailbox(PASSWORD);
  expect(await connectMailbox(PASSWORD)).toMatchObject({ id: account.id });
  expect(JSON.stringify(await bina.call("emailAccounts.list", {}))).not.toMatch(/sealed|password/i);

  const { id: accountId } = account;
  await bina.call("emailMessages.send", { accountId, to: [address], subject: "Mine", bodyHtml: "" });
  const [{ id }] = (await bina.call("emailMessages.list", { accountId })).items;
  for (const attempt of [
    call("emailMessages.list", { accountId }),
    call("emailMessages.get", { id }),
    call("emailMessages.send", { accountId, to: [MEERA], subject: "", bodyHtml: "" }),
    call("emailAccounts.delete", { id: accountId }),
  ]) {
    await expect(attempt).rejects.toThrow("isn't connected any more");
  }

  await call("team.deactivate", { id: bina.user.id });
  await call("team.reactivate", { id: bina.user.id });
  const newCall = server.callAs((await server.signIn(bina.email)).accessToken);
  expect((await newCall("emailAccounts.list", {})).items).toEqual([]);
  const storedAccount = server.context.store
    .prepare("SELECT * FROM emailAccounts WHERE id = ?")
    .get(accountId);
  expect(JSON.stringify(storedAccount)).not.toContain("sealed");
});

test("after a refused password, the mailbox is tried again only after an hour", async () => {
  const { address, listMails } = await connectNewMailbox();
  mail.state.createMailbox(address, "switched off");
  const signInCalls = vi.spyOn(mail.state, "signIn");
  for (const seconds of [0, 3500, 200]) {
    server.advanceClock(seconds);
    await expect(listMails()).rejects.toThrow("refused the password");
  }
  expect(signInCalls).toHaveBeenCalledTimes(2);
  mail.state.createMailbox(address, PASSWORD);
  server.advanceClock(3600);
  expect((await listMails()).items).toEqual([]);
});

test("invoices are sent from the user's own mailbox, and stay drafts if the mail is refused", async () => {
  const { address, listSubjects } = await connectNewMailbox();
  const bina = await server.hire(asha.user, "Admin", "Bina Shah");
  const client = await asha.client("Silk House");
  const { id: billingOrgId } = await call("billingOrgs.create", {
    legalName: "Rao & Co.",
    businessEmail: "accounts@rao.example",
  });
  const issueDate = "2027-01-05";
  const { id, documentNumber } = await call("invoices.create", {
    documentType: "invoice",
    clientId: client.id,
    billingOrgId,
    issueDate: issueDate,
    dueDate: issueDate,
    lineItems: [{ description: "Audit", price: 100 }],
  });
  const accountId = (await call("emailAccounts.list", {})).items.find(
    (one) => one.emailAddress === address,
  )!.id;
  const getInvoiceStatus = async () => (await call("invoices.get", { id })).status;
  const sendAs = (userCall: typeof call, to: string, from?: string) =>
    userCall("invoices.sendEmail", { id, to: [to], accountId: from });
  await expect(sendAs(call, "nobody@silk.example", accountId)).rejects.toThrow(
    "Nobody has this address here",
  );
  expect(await getInvoiceStatus()).toBe("draft");
  await expect(sendAs(bina.call, MEERA, accountId)).rejects.toThrow("isn't connected any more");

  await sendAs(call, MEERA, accountId);
  expect(await getInvoiceStatus()).toBe("sent");
  expect(await listSubjects({ folder: "Sent" })).toEqual([documentNumber]);
  const { part } = [...clientMailbox.folders[0].mails.values()].at(-1)!;
  expect(part.headerText).toContain(`From: "Rao & Co." <${address}>`);
  expect(part.headerText).toContain("Reply-To: accounts@rao.example");

  await sendAs(bina.call, MEERA);
  expect(server.lastMessage()).toContain('From: "Rao & Co." <no-reply@kavlo.example>');
  expect(server.lastMessage()).toContain("Reply-To: accounts@rao.example");
});

test("users get an error if the mail server doesn't answer, and their mails again once it does", async () => {
  const { addMail, listMails, listSubjects, accountId } = await connectNewMailbox();
  await addMail({});
  expect(await listSubjects({})).toEqual(["Books"]);
  const runCalls = vi.spyOn(server.context.externalServices.mailboxes, "run");
  vi.useFakeTimers({ toFake: ["setInterval", "clearInterval"] });
  mail.pauseConnections();
  const results: Promise<string>[] = [];
  for (const query of [{}, { search: "b" }, { search: "bo" }]) {
    results.push(listMails(query).then(String, String));
    await expect.poll(() => runCalls.mock.calls.length).toBe(results.length);
  }
  expect(await results[1]).toContain("you have opened another search");
  vi.advanceTimersByTime(12_000);
  expect(await results[0]).toContain("doesn't answer in time");
  expect(await results[2]).toContain("doesn't answer in time");
  vi.useRealTimers();
  expect(await listSubjects({})).toEqual(["Books"]);

  // The mail server has accepted the mail, but the connection ends before its reply.
  vi.spyOn(clientMailbox, "addMailSource").mockImplementationOnce(() => mail.close());
  const mailInput = { accountId, to: [MEERA], subject: "Re: Books", bodyHtml: "" };
  await expect(call("emailMessages.send", mailInput)).rejects.toThrow('Check your "Sent" folder');
  await expect(listMails()).rejects.toThrow("can't be reached");
  await expect(call("emailMessages.send", mailInput)).rejects.toThrow("can't be reached");
});
