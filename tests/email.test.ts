import { setTimeout } from "node:timers/promises";
import type { Handler } from "@server/api/defineHandlers";
import { createDemoFirm } from "@server/demo/demoFirm";
import { fillMailboxes } from "@server/demo/mail/fillMailboxes";
import { openMailServer } from "@server/demo/mail/openMailServer";
import { OWNER } from "@server/demo/staff";
import { handlers } from "@server/handlers";
import type { MailFields } from "@server/mail/encodeMail";
import { startTestServer } from "@server/testing";
import type { Page } from "playwright";
import { afterAll, expect, test, vi } from "vitest";
import { type RunningApp, startSignedIn } from "./app";
import { findAccessibilityProblems } from "./findAccessibilityProblems";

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
const messageRows = (page: Page) => page.getByRole("listitem");
const messageButton = (page: Page, subject: string) =>
  page.getByRole("button", { name: new RegExp(`: ${subject}$`) }).first();
const isAtTop = (part: Element) =>
  part.getBoundingClientRect().top === part.parentElement!.getBoundingClientRect().top;
const openModule = ({ page }: RunningApp) =>
  page.getByRole("navigation", { name: "Apps" }).getByTitle("Email").click();

test("a user connects a mailbox, reads messages, and replies", async () => {
  const asha = await server.openFirm("Rao & Partners", "asha@raopartners.example");
  const meera = mail.state.createMailbox(MEERA, "meerasownmailbox");
  const mailbox = mail.state.createMailbox(asha.email, "abcdefghijklmnop");
  const receiveMail = (letter: Partial<MailFields>) =>
    mailbox.addMail(
      {
        from: { name: "Meera Pillai", address: MEERA },
        to: [asha.email, "Kiran@silk.example"],
        subject: "Books",
        date: server.context.clock.now(),
        ...letter,
      },
      { labels: ["\\Inbox"] },
    );
  const questionId = await receiveMail({
    subject: "Logo",
    html: `<p>Is it filed?</p><img src="${DOT}${"A".repeat(4e5)}">`,
  });
  await receiveMail({
    subject: "Papers",
    text: "Both.",
    attachments: [
      { fileName: "Deed.txt", mimeType: "text/plain", base64Data: btoa("Signed") },
      { fileName: "Film.mp4", mimeType: "video/mp4", base64Data: "A".repeat(24_000_000) },
    ],
  });
  await receiveMail({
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
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await page.getByLabel("App Password *").fill("abcd efgh ijkl mnop");
  await button(page, "Connect").click();

  // A message can't run scripts, load local files or open another page in the app.
  await messageButton(page, "Tricks").click();
  const body = page.frameLocator("iframe");
  await body.getByText("Site").waitFor();
  const loadedImages = () =>
    body
      .locator("img")
      .evaluateAll((all) => (all as HTMLImageElement[]).map((image) => image.naturalWidth > 0));
  await expect.poll(loadedImages).toEqual([true, false, false]);
  expect(await page.title()).not.toBe("Taken");
  const hiddenHeight = () => body.locator("html").evaluate((html) => html.scrollHeight - html.clientHeight);
  await expect.poll(hiddenHeight).toBe(0);
  const openedUrl = electron.evaluate(
    ({ shell }) =>
      new Promise((resolve) => {
        shell.openExternal = async (url) => resolve(url);
      }),
  );
  await body.getByText("Site").click();
  expect(await openedUrl).toBe("https://silk.example/");
  await body.getByText("Site").waitFor();
  await body.locator("body").press("Control+A");
  await page.keyboard.press("Control+C");

  // Quoted and pasted text only keeps harmless HTML.
  const dialog = page.getByRole("dialog");
  const messageText = dialog.getByRole("textbox", { name: "Message" });
  await button(page, "Reply").click();
  const quotedHtml = await messageText.locator("blockquote").innerHTML();
  const linkAttributes = 'target="_blank" rel="noopener noreferrer"';
  expect(quotedHtml.slice(quotedHtml.indexOf("<br>") + 4).replace(/\s*\n\s*/g, "\n")).toBe(`
Kept <b>bold</b>
<a href="https://silk.example/" ${linkAttributes}>Site</a><a ${linkAttributes}>Trap</a><a ${linkAttributes}>Near</a>
<img alt="in" src="${DOT}"><img alt="file"><img alt="plain">
<table bgcolor="red"><tbody><tr><td style="color: red">1</td><td>2</td></tr></tbody></table>
`);
  await messageText.press("Control+V");
  await expect.poll(() => messageText.getByAltText("file").count()).toBe(2);
  expect(await messageText.locator("[src^=file]").count()).toBe(0);
  await button(page, "Close").click();

  // A link that changes its own target can't open a local file in the frame either.
  await body.getByText("Card").click();
  await expect.poll(() => page.frames()[1].url()).toMatch(/^chrome-error:/);

  // A reply starts above the quoted text, which lacks the large logo.
  await messageButton(page, "Logo").click();
  // The large image loads after the text.
  await expect.poll(loadedImages).toEqual([true]);
  await button(page, "Reply All").click();
  expect(await messageText.locator("img").count()).toBe(0);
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
  expect(answer.part.headerText).toContain(`In-Reply-To: ${questionId}`);

  // Attachments can be saved. A forward contains them, except for files that are too large.
  await messageButton(page, "Papers").click();
  await page.getByTitle(/^Deed.txt — /).click();
  await page.getByText("Attachment saved").waitFor();
  await button(page, "Forward").click();
  await dialog.getByText("Not attached: Film.mp4").waitFor();
  // Removing a file moves the focus to the text. On "Send", the next Space would send the message.
  await button(page, "Remove Deed.txt").click();
  await messageText.and(page.locator(":focus")).waitFor();
  await button(page, "Close").click();
  await button(page, "Forward").click();
  await button(page, "Remove Deed.txt").waitFor();
  await dialog.getByLabel("To:").fill(MEERA);
  await button(page, "Bcc").press("Enter");
  await page.keyboard.type("cfo@elsewhere.example");
  await button(page, "Send").click();
  await expect.poll(() => meera.folders[0].mails.size).toBe(2);
  const forwardedHeaders = [...meera.folders[0].mails.values()][1].part.children.map(
    ({ headerText }) => headerText,
  );
  expect(forwardedHeaders.join()).toContain("Deed.txt");
}, 60_000);

test("a user searches a full mailbox and empties its trash, and sees an error while it can't be reached", async () => {
  const app = await startSignedIn(server, OWNER.email);
  const { page } = app;
  await openModule(app);
  await expect.poll(() => folder(page, "Inbox").textContent()).toBe("Inbox4");
  await expect.poll(() => messageRows(page).count()).toBe(25);
  await messageRows(page).last().scrollIntoViewIfNeeded();
  await expect.poll(() => messageRows(page).count()).toBe(50);
  await page
    .getByRole("button", { name: /^Unread/ })
    .nth(1)
    .click();
  await expect.poll(() => folder(page, "Inbox").textContent()).toBe("Inbox3");

  // Each typed character starts a search, and only the result of the last one is shown.
  await page.getByLabel("Search mail").pressSequentially("invoicee");
  await page.keyboard.press("Backspace");
  await messageButton(page, "Your invoice").waitFor();
  expect(await page.getByRole("alert").count()).toBe(0);
  await page.getByLabel("Search mail").fill("");
  // Otherwise, the following keys would still move in the search results.
  await messageButton(page, "Salaries of December").waitFor();

  // The Tab key leaves the list. A message that is opened with the keyboard gets the focus.
  const focusedCount = (area: string) => page.getByRole("region", { name: area }).locator(":focus").count();
  await messageButton(page, "Your invoice").press("ArrowUp");
  await page.keyboard.press("ArrowDown");
  await page.keyboard.press("Enter");
  await page.getByRole("article", { name: "Shubha Tiwari" }).and(page.locator(":focus")).waitFor();
  await page.keyboard.press("Tab");
  await button(page, "Reply").and(page.locator(":focus")).waitFor();
  await messageRows(page).nth(3).getByRole("button").last().focus();
  await page.keyboard.press("Tab");
  expect([await focusedCount("Inbox"), await focusedCount("Message")]).toEqual([0, 1]);
  const deletedIndex = (await messageRows(page).allTextContents()).findIndex((text) =>
    text.includes("Your invoice"),
  );
  const rowCount = await messageRows(page).count();
  const { run, ...handlerOptions } = handlers["emailMessages.list"] as Handler & {
    run: (request: unknown, input: unknown) => unknown;
  };
  let release = () => {};
  const isReleased = new Promise<void>((resolve) => {
    release = resolve;
  });
  const runDelayed = (request: unknown, input: unknown) => isReleased.then(() => run(request, input));
  handlers["emailMessages.list"] = { ...handlerOptions, run: runDelayed } as Handler;
  await button(page, "Delete").press("Enter");
  await page.getByText("Select a message").waitFor();
  // The deleted message disappears before the list has been loaded again.
  await expect.poll(() => messageRows(page).count()).toBe(rowCount - 1);
  release();
  await expect.poll(() => messageRows(page).nth(deletedIndex).locator(":focus").count()).toBe(1);
  await folder(page, "Trash").click();
  await expect.poll(() => messageRows(page).count()).toBe(4);
  await page.getByLabel("Select Your invoice").click();
  await button(page, "Restore").click();
  await page.getByText("1 message restored").waitFor();
  await expect.poll(() => messageRows(page).count()).toBe(3);
  await page.getByLabel("Select all").click();
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await button(page, "Delete forever").click();
  await page.getByText("3 messages deleted forever").waitFor();
  await page.getByText("This folder is empty.").waitFor();

  // Opening a reply scrolls to it, past the message that it answers.
  await folder(page, "All Mail").click();
  await messageButton(page, "Re: .*").click();
  await expect.poll(() => page.getByRole("article").last().evaluate(isAtTop)).toBe(true);

  await button(page, "Compose").click();
  const dialog = page.getByRole("dialog");
  // Text that was typed and deleted again doesn't count as unsaved.
  for (const text of [MEERA, ""]) await dialog.getByLabel("To:").fill(text);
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
