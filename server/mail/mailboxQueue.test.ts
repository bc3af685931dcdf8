import { type AddressInfo, createServer } from "node:net";
import { Readable } from "node:stream";
import { openMailServer } from "@server/demo/mail/openMailServer";
import { afterAll, expect, test, vi } from "vitest";
import { GMAIL } from "@/contract/constants/emailAccounts";
import { MailboxQueue } from "./mailboxQueue";

const ADDRESS = "asha@rao.example";
const mailServer = await openMailServer();
afterAll(() => mailServer.close());
const serverMailbox = mailServer.state.createMailbox(ADDRESS, "abcdefghijklmnop");
const createQueue = (password = "abcdefghijklmnop") =>
  new MailboxQueue(ADDRESS, mailServer.hosts.get(GMAIL.imapHost)!, password);

test("after a folder was renamed at the provider, one task fails and the next one finds it", async () => {
  const queue = createQueue();
  const countSpam = () => queue.run((mailbox) => mailbox.reopenFolder("Spam"));
  expect(await countSpam()).toBe(0);
  serverMailbox.folders.find(({ specialUse }) => specialUse === "\\Junk")!.path = "Renamed";
  await expect(countSpam()).rejects.toThrow("Unknown folder");
  expect(await countSpam()).toBe(0);
  queue.cancelAll();
});

test("waiting tasks don't sign in again after they were cancelled", async () => {
  const queue = createQueue();
  const results = [1, 2].map(() => queue.run(async () => "read").catch(String));
  queue.cancelAll();
  expect((await Promise.all(results)).join()).not.toContain("read");
});

test("tasks with low priority run after all others", async () => {
  const queue = createQueue();
  const finishedTasks: string[] = [];
  const runTask = (name: string, isLowPriority = false) =>
    queue.run(async () => finishedTasks.push(name), { isLowPriority });
  await Promise.all([runTask("first"), runTask("counts", true), runTask("mail")]);
  expect(finishedTasks).toEqual(["first", "mail", "counts"]);
  queue.cancelAll();
});

test.each([
  ["a task can take long while the mail server sends data", "list", "read"],
  [
    "a task fails if the mail server only sends short lines to show that it works",
    "noop",
    "Error: The mail server of",
  ],
] as const)("%s", async (_, command, expectedResult) => {
  const queue = createQueue();
  await queue.run(({ client }) => client.noop());
  vi.useFakeTimers({ toFake: ["setInterval", "clearInterval"] });
  const result = queue.run(async ({ client }) => {
    for (let part = 0; part < 4; part++) {
      await client[command]();
      vi.advanceTimersByTime(10_000);
    }
    return "read";
  });
  expect(await result.catch(String)).toContain(expectedResult);
  vi.useRealTimers();
  queue.cancelAll();
});

test("gives up on a mail server whose answer never ends", async () => {
  const createEndlessAnswer = function* () {
    while (true) yield `* OK ${"x".repeat(60_000)}\r\n`;
  };
  const endlessServer = createServer((socket) =>
    Readable.from(createEndlessAnswer())
      .pipe(socket)
      .on("error", () => {}),
  );
  await new Promise<void>((resolve) => endlessServer.listen(0, "127.0.0.1", resolve));
  const { port } = endlessServer.address() as AddressInfo;
  const queue = new MailboxQueue(ADDRESS, { host: "127.0.0.1", port, secure: false, skipStartTls: true }, "");
  await expect(queue.run(async () => {})).rejects.toThrow("can't be reached");
  endlessServer.close();
});

test("a refused password isn't tried again for waiting tasks", async () => {
  const queue = createQueue("refused");
  const signIn = vi.spyOn(mailServer.state, "signIn");
  for (const result of [1, 2].map(() => queue.run(async () => {}))) {
    await expect(result).rejects.toThrow("refused the password");
  }
  expect(signIn).toHaveBeenCalledTimes(1);
});
