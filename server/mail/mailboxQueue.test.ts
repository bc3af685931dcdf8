import { type AddressInfo, createServer } from "node:net";
import { Readable } from "node:stream";
import { openMailServer } from "@server/demo/mail/openMailServer";
import { afterAll, expect, test, vi } from "vitest";
import { GMAIL } from "@/contract/constants/emailAccounts";
import { MailboxQueue } from "./mailboxQueue";

const ADDRESS = "asha@rao.example";
const mail = await openMailServer();
afterAll(() => mail.close());
const box = mail.state.createMailbox(ADDRESS, "abcdefghijklmnop");
const open = (password = "abcdefghijklmnop") =>
  new MailboxQueue(ADDRESS, mail.hosts.get(GMAIL.imapHost)!, password);

test("a folder that got another name at the provider is found again at the next try", async () => {
  const mailbox = open();
  const count = () => mailbox.run((opened) => opened.reopenFolder("Spam"));
  expect(await count()).toBe(0);
  box.folders.find(({ specialUse }) => specialUse === "\\Junk")!.path = "Renamed";
  await expect(count()).rejects.toThrow("Unknown folder");
  expect(await count()).toBe(0);
  mailbox.cancelAll();
});

test("once it is ended, a mailbox isn't signed in to again for what still waits", async () => {
  const mailbox = open();
  const asked = [1, 2].map(() => mailbox.run(async () => "read").catch(String));
  mailbox.cancelAll();
  expect((await Promise.all(asked)).join()).not.toContain("read");
});

test("what somebody looks at comes before what can wait", async () => {
  const mailbox = open();
  const done: string[] = [];
  const ask = (name: string, isLowPriority = false) =>
    mailbox.run(async () => done.push(name), { isLowPriority });
  await Promise.all([ask("first"), ask("counts", true), ask("mail")]);
  expect(done).toEqual(["first", "mail", "counts"]);
  mailbox.cancelAll();
});

test.each([
  ["a mail may take as long as something of it comes in", "list", "read"],
  ["a search ends of which nothing comes but that it goes on", "noop", "Error: The mail server of"],
] as const)("%s", async (_, command, end) => {
  const mailbox = open();
  await mailbox.run(({ client }) => client.noop());
  vi.useFakeTimers({ toFake: ["setInterval", "clearInterval"] });
  const read = mailbox.run(async ({ client }) => {
    for (let part = 0; part < 4; part++) {
      await client[command]();
      vi.advanceTimersByTime(10_000);
    }
    return "read";
  });
  expect(await read.catch(String)).toContain(end);
  vi.useRealTimers();
  mailbox.cancelAll();
});

test("a server that never comes to an end is left", async () => {
  const words = function* () {
    while (true) yield `* OK ${"x".repeat(60_000)}\r\n`;
  };
  const endless = createServer((line) =>
    Readable.from(words())
      .pipe(line)
      .on("error", () => {}),
  );
  await new Promise<void>((resolve) => endless.listen(0, "127.0.0.1", resolve));
  const { port } = endless.address() as AddressInfo;
  const mailbox = new MailboxQueue(
    ADDRESS,
    { host: "127.0.0.1", port, secure: false, skipStartTls: true },
    "",
  );
  await expect(mailbox.run(async () => {})).rejects.toThrow("can't be reached");
  endless.close();
});

test("a refused password isn't tried again for what waits", async () => {
  const mailbox = open("refused");
  const signingIn = vi.spyOn(mail.state, "signIn");
  for (const asked of [1, 2].map(() => mailbox.run(async () => {}))) {
    await expect(asked).rejects.toThrow("doesn't let");
  }
  expect(signingIn).toHaveBeenCalledTimes(1);
});
