import { setTimeout } from "node:timers/promises";
import type { Handler } from "@server/api/defineHandlers";
import { createDemoFirm } from "@server/demo/demoFirm";
import { fillMailboxes } from "@server/demo/mail/fillMailboxes";
import { openMailServer } from "@server/demo/mail/openMailServer";
import { OWNER } from "@server/demo/staff";
import { handlers } from "@server/handlers";
import type { Letter } from "@server/mail/letter";
import { startTestServer } from "@server/testing";
import type { Page } from "playwright";
import { afterAll, expect, test, vi } from "vitest";
import { type RunningApp, startSignedIn } from "./app";
import { findBarriers } from "./findBarriers";

const mail = await openMailServer();
afterAll(() => mail.close());
const server = await startTestServer({ mailHosts: mail.hosts });
createDemoFirm(server.context);
await fillMailboxes(mail.state, server.context.clock);

const DOT = "data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7";
const MEERA = "meera@silk.example";

const button = (page: Page, name: string | RegExp) => page.getByRole("button", { name, exact: true });
const folder = (page: Page, name: string) =>
  page.getByRole("navigation", { name: "Folders" }).getByTitle(name);
const rows = (page: Page) => page.getByRole("listitem");
const openMail = (page: Page, subject: string) =>
  page.getByRole("button", { name: new RegExp(`: ${subject}$`) }).first();
const isAtTop = (part: Element) =>
  part.getBoundingClientRect().top === part.parentElement!.getBoundingClientRect().top;
const openModule = ({ page }: RunningApp) =>
  page.getByRole("navigation", { name: "Apps" }).getByTitle("Email").click();

test("somebody connects his mailbox, reads what is sent to him, and answers", async () => {
  const asha = await server.openFirm("Rao & Partners", "asha@raopartners.example");
  const meera = mail.state.createMailbox(MEERA, "meerasownmailbox");
  const box = mail.state.createMailbox(asha.email, "abcdefghijklmnop");
  const write = (letter: Partial<Letter>) =>
    box.addMail(
      {
        from: { name: "Meera Pillai", address: MEERA },
        to: [asha.email, "Kiran@silk.example"],
        subject: "Books",
        date: server.context.clock.now(),
        ...letter,
      },
      { labels: ["\\Inbox"] },
    );
  const asked = await write({
    subject: "Logo",
    html: `<p>Is it filed?</p><img src="${DOT}${"A".repeat(4e5)}">`,
  });
  await write({
    subject: "Papers",
    text: "Both.",
    attachments: [
      { fileName: "Deed.txt", mimeType: "text/plain", base64Data: btoa("Signed") },
      { fileName: "Film.mp4", mimeType: "video/mp4", base64Data: "A".repeat(24_000_000) },
    ],
  });
  await write({
    subject: "Tricks",
    html: `<style>p { color: red }</style><script>top.document.title = "Taken"</script><!-- note -->
<custom-tag>Kept <b onclick="top.close()" class="x">bold</b></custom-tag><form>Gone</form>
<svg><a href="file:///etc/hostname"><set attributeName="target" to="_self"/><text y="20">Card</text></a></svg><a href="https://silk.example/" target="_self">Site</a><a href="javascript:top.close()">Trap</a><a href="/x">Near</a>
<img alt="in" src="${DOT}"><img alt="file" src="file:///etc/passwd"><img alt="plain" src="http://silk.example/a.png">
<table BGCOLOR=" red "><tr><td style="color: red">1</td><td style="color: red; background: url(x)">2</td></tr></table>`,
  });

  const app = await startSignedIn(server, asha.email);
  const { page, electron } = app;
  await openModule(app);
  await button(page, "Connect Gmail").click();
  await page.getByLabel("Gmail address").fill(asha.email);
  await page.getByLabel("App Password *").fill("not this one");
  await button(page, "Connect").click();
  await page.getByText("Could not connect Gmail").waitFor();
  expect(await findBarriers(page)).toEqual([]);
  await page.getByLabel("App Password *").fill("abcd efgh ijkl mnop");
  await button(page, "Connect").click();

  // Nothing of a mail runs, loads a file or takes the app elsewhere.
  await openMail(page, "Tricks").click();
  const body = page.frameLocator("iframe");
  await body.getByText("Site").waitFor();
  const shown = () =>
    body
      .locator("img")
      .evaluateAll((all) => (all as HTMLImageElement[]).map((each) => each.naturalWidth > 0));
  await expect.poll(shown).toEqual([true, false, false]);
  expect(await page.title()).not.toBe("Taken");
  const hidden = () => body.locator("html").evaluate((html) => html.scrollHeight - html.clientHeight);
  await expect.poll(hidden).toBe(0);
  const opened = electron.evaluate(
    ({ shell }) =>
      new Promise((resolve) => {
        shell.openExternal = async (url) => resolve(url);
      }),
  );
  await body.getByText("Site").click();
  expect(await opened).toBe("https://silk.example/");
  await body.getByText("Site").waitFor();
  await body.locator("body").press("Control+A");
  await page.keyboard.press("Control+C");

  // Of what is quoted only harmless parts are left, and of what is copied.
  const dialog = page.getByRole("dialog");
  const text = dialog.getByRole("textbox", { name: "Message" });
  await button(page, "Reply").click();
  const quoted = await text.locator("blockquote").innerHTML();
  const link = 'target="_blank" rel="noopener noreferrer"';
  expect(quoted.slice(quoted.indexOf("<br>") + 4).replace(/\s*\n\s*/g, "\n")).toBe(`
Kept <b>bold</b>
<a href="https://silk.example/" ${link}>Site</a><a ${link}>Trap</a><a ${link}>Near</a>
<img alt="in" src="${DOT}"><img alt="file"><img alt="plain">
<table bgcolor="red"><tbody><tr><td style="color: red">1</td><td>2</td></tr></tbody></table>
`);
  await text.press("Control+V");
  await expect.poll(() => text.getByAltText("file").count()).toBe(2);
  expect(await text.locator("[src^=file]").count()).toBe(0);
  await button(page, "Close").click();

  // A link whose target the mail sets anew doesn't lead its frame to a file either.
  await body.getByText("Card").click();
  await expect.poll(() => page.frames()[1].url()).toMatch(/^chrome-error:/);

  // An answer is written above what is quoted, with the logo left out that would make it too long.
  await openMail(page, "Logo").click();
  // It comes after the text.
  await expect.poll(shown).toEqual([true]);
  await button(page, "Reply All").click();
  expect(await text.locator("img").count()).toBe(0);
  expect(await dialog.getByLabel("Cc:").inputValue()).toBe("kiran@silk.example");
  await page.keyboard.type("Yes, ");
  await button(page, "Bold").click();
  await page.keyboard.type("today");
  await button(page, "Insert emoji").click();
  await page.keyboard.press("Escape");
  await button(page, "Insert emoji").click();
  await button(page, "👍").click();
  await page.keyboard.type("!");
  await dialog.getByLabel("Cc:").fill("");
  await button(page, "Send").click();
  await page.getByText("Message sent").waitFor();
  const [answer] = meera.folders[0].mails.values();
  expect(answer.searchText).toContain("re: logo");
  expect(answer.searchText).toContain("yes, today👍!");
  expect(answer.searchText).toContain("is it filed?");
  expect(answer.part.headerText).toContain(`In-Reply-To: ${asked}`);

  // What came with a mail is kept, and goes along with it as far as a mail can take it.
  await openMail(page, "Papers").click();
  await page.getByTitle(/^Deed.txt — /).click();
  await page.getByText("Attachment saved").waitFor();
  await button(page, "Forward").click();
  await dialog.getByText("Not attached: Film.mp4").waitFor();
  // Whoever leaves a file out goes on writing: at "Send" the first Space would send the mail.
  await button(page, "Remove Deed.txt").click();
  await text.and(page.locator(":focus")).waitFor();
  await button(page, "Close").click();
  await button(page, "Forward").click();
  await button(page, "Remove Deed.txt").waitFor();
  await dialog.getByLabel("To:").fill(MEERA);
  await button(page, "Bcc").press("Enter");
  await page.keyboard.type("cfo@elsewhere.example");
  await button(page, "Send").click();
  await expect.poll(() => meera.folders[0].mails.size).toBe(2);
  const passedOn = [...meera.folders[0].mails.values()][1].part.children.map(({ headerText }) => headerText);
  expect(passedOn.join()).toContain("Deed.txt");
}, 60_000);

test("a full mailbox is read, searched and cleared, and says when it can't be reached", async () => {
  const app = await startSignedIn(server, OWNER.email);
  const { page } = app;
  await openModule(app);
  await expect.poll(() => folder(page, "Inbox").textContent()).toBe("Inbox4");
  await expect.poll(() => rows(page).count()).toBe(25);
  await rows(page).last().scrollIntoViewIfNeeded();
  await expect.poll(() => rows(page).count()).toBe(50);
  await page
    .getByRole("button", { name: /^Unread/ })
    .nth(1)
    .click();
  await expect.poll(() => folder(page, "Inbox").textContent()).toBe("Inbox3");

  // Each letter is a search, and only the last one counts.
  await page.getByLabel("Search mail").pressSequentially("invoicee");
  await page.keyboard.press("Backspace");
  await openMail(page, "Your invoice").waitFor();
  expect(await page.getByRole("alert").count()).toBe(0);
  await page.getByLabel("Search mail").fill("");
  // The keys below would move in the list of what was found.
  await openMail(page, "Salaries of December").waitFor();

  // Tab leaves the list behind, and whoever opens a mail by key is at its buttons.
  const focused = (area: string) => page.getByRole("region", { name: area }).locator(":focus").count();
  await openMail(page, "Your invoice").press("ArrowUp");
  await page.keyboard.press("ArrowDown");
  await page.keyboard.press("Enter");
  await page.getByRole("article", { name: "Shubha Tiwari" }).and(page.locator(":focus")).waitFor();
  await page.keyboard.press("Tab");
  await button(page, "Reply").and(page.locator(":focus")).waitFor();
  await rows(page).nth(3).getByRole("button").last().focus();
  await page.keyboard.press("Tab");
  expect([await focused("Inbox"), await focused("Message")]).toEqual([0, 1]);
  const place = (await rows(page).allTextContents()).findIndex((text) => text.includes("Your invoice"));
  const listed = await rows(page).count();
  const { run, ...admission } = handlers["emailMessages.list"] as Handler & {
    run: (request: unknown, input: unknown) => unknown;
  };
  let read = () => {};
  const isRead = new Promise<void>((resolve) => {
    read = resolve;
  });
  const readLate = (request: unknown, input: unknown) => isRead.then(() => run(request, input));
  handlers["emailMessages.list"] = { ...admission, run: readLate } as Handler;
  await button(page, "Delete").press("Enter");
  await page.getByText("Select a message").waitFor();
  // Also while the mailbox is slow to be read again.
  await expect.poll(() => rows(page).count()).toBe(listed - 1);
  read();
  await expect.poll(() => rows(page).nth(place).locator(":focus").count()).toBe(1);
  await folder(page, "Trash").click();
  await expect.poll(() => rows(page).count()).toBe(4);
  await page.getByLabel("Select Your invoice").click();
  await button(page, "Restore").click();
  await page.getByText("1 message restored").waitFor();
  await expect.poll(() => rows(page).count()).toBe(3);
  await page.getByLabel("Select all").click();
  expect(await findBarriers(page)).toEqual([]);
  await button(page, "Delete forever").click();
  await page.getByText("3 messages deleted forever").waitFor();
  await page.getByText("This folder is empty.").waitFor();

  // Whoever opens an answer sees it, and not the mail above it that it answers.
  await folder(page, "All Mail").click();
  await openMail(page, "Re: .*").click();
  await expect.poll(() => page.getByRole("article").last().evaluate(isAtTop)).toBe(true);

  await button(page, "Compose").click();
  const dialog = page.getByRole("dialog");
  // Typed, and deleted again: nothing would be lost.
  for (const typed of [MEERA, ""]) await dialog.getByLabel("To:").fill(typed);
  await page.keyboard.press("Escape");
  await dialog.waitFor({ state: "detached" });
  await button(page, "Compose").click();
  await dialog.getByLabel("To:").fill(MEERA);
  await dialog.getByRole("textbox", { name: "Message" }).fill("Please call me.");
  vi.spyOn(mail.state.createMailbox(MEERA, ""), "addMailSource").mockImplementationOnce(async () => {
    await setTimeout(300);
    await mail.close();
  });
  await button(page, "Send").press("Enter");
  await page.keyboard.press("Escape");
  await page.getByText("Could not send message").waitFor({ timeout: 15_000 });
  await expect.poll(() => page.locator(":focus").textContent()).toBe("Send");
  expect(await dialog.getByRole("textbox", { name: "Message" }).textContent()).toBe("Please call me.");
  await button(page, "Close").click();
  await folder(page, "Sent").click();
  await button(page, "Try again").waitFor({ timeout: 15_000 });
}, 60_000);
